export type EmbedMode = 'launcher' | 'inline';

/** Distances from the edges of the window, as CSS lengths. */
export interface EmbedPosition {
  readonly top?: string;
  readonly right?: string;
  readonly bottom?: string;
  readonly left?: string;
}

/** The functions by which a site hears of its embed. */
export interface EmbedCallbacks {
  readonly onReady?: () => void;
  readonly onError?: (code: string, message: string) => void;
  readonly onUnreadCountChange?: (total: number, mentions: number) => void;
  readonly onChannelSelected?: (channelId: string, channelName: string) => void;
  readonly onMinimize?: () => void;
  readonly onAuthRequired?: (reason: string) => void;
}

export interface EmbedOptions extends EmbedCallbacks {
  /** The element that the embed is put into. */
  readonly target: Element;
  /** A button that opens a floating panel, or a frame that fills the target. */
  readonly mode?: EmbedMode;
  readonly theme?: string;
  readonly channelId?: string;
  /** Width and height are CSS lengths. */
  readonly width?: string;
  readonly height?: string;
  readonly zIndex?: number;
  readonly position?: EmbedPosition;
}
