import { EventHub } from '../realtime/event-hub';

/** The flags for everybody. Features without pages are off, which hides the links to them. */
const INITIAL: Readonly<Record<string, boolean>> = {
  'enable-connected-halvio': true,
  'enable-search': true,
  'enable-guest-users': true,
  'enable-convert-guest-users': true,
  'enable-calls': true,
  'enable-call-rooms': true,
  'enable-call-visitors': true,
  'enable-call-invites': true,
  'enable-todos': true,
  'enable-user-groups': true,
  'enable-additional-themes': true,
  'enable-markdown-tables-and-headings': true,
  'enable-activity': true,
  'enable-file-library': true,
  'needs-re-install': false,
  'enable-perf-logging': false,
  'enable-call-stats-logging': true,
  'disable-native-spellcheck': false,
  'enable-integrations': true,
  'enable-custom-integrations': true,
  'enable-bot-integrations': true,
  'enable-connected-apps': true,
  'enable-emoji-packs': true,
  'enable-custom-emojis': true,
};

declare module '../core/context' {
  interface ServiceContext {
    readonly flags: FeatureFlags;
  }
}

/** One flag as the client kit reads it. */
interface EvaluatedFlag {
  readonly value: boolean;
  readonly version: number;
  readonly variation: number;
}

/** Switches features on and off, also in clients that are open. */
export class FeatureFlags {
  private flags: Readonly<Record<string, EvaluatedFlag>> = Object.fromEntries(
    Object.entries(INITIAL).map(([key, value]) => [key, evaluated(value, 1)]),
  );

  constructor(private readonly events: EventHub) {}

  all(): Readonly<Record<string, EvaluatedFlag>> {
    return this.flags;
  }

  set(key: string, value: boolean): void {
    const flag = evaluated(value, (this.flags[key]?.version ?? 0) + 1);
    this.flags = { ...this.flags, [key]: flag };
    this.events.publish({}, { type: 'FeatureFlagsChanged' });
  }
}

const evaluated = (value: boolean, version: number): EvaluatedFlag => ({
  value,
  version,
  variation: value ? 0 : 1,
});
