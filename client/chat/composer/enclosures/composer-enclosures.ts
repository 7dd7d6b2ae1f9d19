import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { Features } from '@client/core/features/features';
import { ShownCommand, shownCommands } from '@client/ui-kit/commands/command-entry';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';

import { EnclosureKind } from './enclosure-kind';
import { ChatDraft } from '../../screen-state/drafts/chat-draft';

export interface ShownEnclosure {
  readonly id: string;
  readonly kind: string;
  readonly name: string;
  readonly isReady: boolean;
  readonly load: LoadComponent;
  readonly inputs: Record<string, unknown>;
}

/** Enclosures that a screen keeps itself, for a text that belongs to no chat and so has no draft. */
export interface OwnEnclosures {
  readonly shown: () => readonly ShownEnclosure[];
  readonly tools: () => readonly ShownCommand[];
  readonly whyDisabled: () => string | undefined;
  readonly remove: (id: string) => void;
}

/**
 * The enclosures of a composer, which go out with its text, and the ways to add some. Create it in a field: it uses
 * `inject`.
 */
export class ComposerEnclosures {
  private readonly injector = inject(Injector);
  private readonly kinds = inject(Features).at('enclosures');

  constructor(
    private readonly draft: Signal<ChatDraft | undefined>,
    private readonly own: () => OwnEnclosures | undefined = () => undefined,
  ) {}

  /** Leaves out enclosures whose feature isn't available: they can neither be shown nor sent. */
  readonly shown = computed((): readonly ShownEnclosure[] => this.own()?.shown() ?? this.inDraft());
  private readonly inDraft = computed((): readonly ShownEnclosure[] =>
    runInInjectionContext(this.injector, () =>
      (this.draft()?.enclosures() ?? []).flatMap(({ id, kind: name, content }) => {
        const kind = this.kinds().find(({ kind }) => kind === name);
        return kind
          ? {
              id,
              kind: name,
              name: kind.nameOf(content),
              isReady: kind.isReady?.(content) ?? true,
              load: kind.load,
              inputs: { content },
            }
          : [];
      }),
    ),
  );
  readonly areReady = computed(() => this.shown().every(({ isReady }) => isReady));

  private readonly draftTools = shownCommands(
    computed(() =>
      this.draft() ? this.kinds().flatMap(({ order, tool }) => (tool ? { ...tool, order } : [])) : [],
    ),
    // Without a draft there are no commands, so nobody asks for it then.
    () => this.draft() as ChatDraft,
  );
  readonly tools = computed(() => this.own()?.tools() ?? this.draftTools());

  /** Why nothing can be attached now. Undefined as long as at least one kind of attachment can be added. */
  readonly whyDisabled = computed(() => {
    const own = this.own();
    if (own) {
      return own.whyDisabled();
    }
    const draft = this.draft();
    const reasons = runInInjectionContext(this.injector, () =>
      this.kinds()
        .filter(({ tool }) => tool)
        .map((kind) => draft && kind.whyDisabled?.(draft)),
    );
    return reasons.every(Boolean) ? reasons[0] : undefined;
  });

  /** Whether some kind takes what is dropped onto the conversation. */
  isTaken({ types }: DataTransfer): boolean {
    return this.kinds().some(({ drop }) => drop && types.includes(drop.type));
  }

  /** The kind that a command such as "/giphy" adds. */
  kindAddedBy(command: string): EnclosureKind | undefined {
    return this.kinds().find((kind) => kind.command?.name === command);
  }

  /** Runs a command that adds an enclosure to the given draft. */
  runCommand(command: string, draft: ChatDraft, text: string): void {
    const run = this.kindAddedBy(command)?.command?.run;
    runInInjectionContext(this.injector, () => run?.(draft, text));
  }

  remove(id: string): void {
    this.own()?.remove(id);
    this.draft()?.removeEnclosure(id);
  }
}
