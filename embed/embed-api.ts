import { EmbedEventEmitter, EmbedEventName, EmbedListener } from './embed-event-emitter';
import { EmbedOptions } from './embed-options';
import { HalvioEmbed } from './halvio-embed';

/** The page's `HalvioEmbed`: what a site does with the embed that the script has started. */
export class EmbedApi {
  readonly _events = new EmbedEventEmitter();
  private current: HalvioEmbed | undefined;

  constructor(
    /** Options that the site has set before the script loaded. */
    readonly config: Partial<EmbedOptions> = {},
  ) {}

  get instance(): HalvioEmbed | undefined {
    return this.current;
  }

  _setInstance(instance: HalvioEmbed | undefined): void {
    this.current = instance;
  }

  on<Name extends EmbedEventName>(name: Name, listener: EmbedListener<Name>): void {
    this._events.on(name, listener);
  }

  off<Name extends EmbedEventName>(name: Name, listener: EmbedListener<Name>): void {
    this._events.off(name, listener);
  }

  /** Makes another embed. Only the callbacks in its options hear of it. */
  create(options: EmbedOptions): HalvioEmbed {
    return new HalvioEmbed(options);
  }

  show(): void {
    this.current?.show();
  }

  hide(): void {
    this.current?.hide();
  }

  toggle(): void {
    this.current?.toggle();
  }

  navigateToChannel(channelId: string): void {
    this.current?.navigateToChannel(channelId);
  }

  setTheme(theme: string): void {
    this.current?.setTheme(theme);
  }

  getUnreadCount(): { total: number; mentions: number } {
    return this.current?.getUnreadCount() ?? { total: 0, mentions: 0 };
  }

  destroy(): void {
    this.current?.destroy();
    this.current = undefined;
  }
}
