/**
 * What a site's page and the client in its frame tell each other by window messages. Every message is an object
 * with a `type`; the other fields stand beside it.
 */
export const EmbedMessageType = {
  Initialize: 'halvio:initialize',
  SetAuthToken: 'halvio:set-auth-token',
  NavigateToChannel: 'halvio:navigate-to-channel',
  SetTheme: 'halvio:set-theme',
  SetVisibility: 'halvio:set-visibility',
  Ready: 'halvio:ready',
  ChannelSelected: 'halvio:channel-selected',
  UnreadCountsChanged: 'halvio:unread-counts-changed',
  AuthRequired: 'halvio:auth-required',
  RequestMinimize: 'halvio:request-minimize',
  NavigationRequested: 'halvio:navigation-requested',
  Error: 'halvio:error',
  StorageSet: 'halvio:storage-set',
  StorageRemove: 'halvio:storage-remove',
} as const;
export type EmbedMessageType = (typeof EmbedMessageType)[keyof typeof EmbedMessageType];

/** The first answer of the site's page to a frame that is ready. */
export interface InitializeMessage {
  readonly type: 'halvio:initialize';
  readonly theme?: string;
  readonly channelId?: string;
  /** The host script sends "launcher" or "inline". With "full" the frame stays where it is. */
  readonly embedMode?: string;
  readonly orgId?: string;
  readonly allowedOrigin?: string;
  /** All that the site's page keeps for the client, by the client's own full keys. */
  readonly storage?: Readonly<Record<string, string>>;
}

/** What the site's page sends to the frame. */
export type HostMessage =
  | InitializeMessage
  | { readonly type: 'halvio:navigate-to-channel'; readonly channelId: string }
  | { readonly type: 'halvio:set-theme'; readonly theme: string }
  | { readonly type: 'halvio:set-visibility'; readonly visible: boolean };

/** A value of the client's local storage, which the site's page keeps in its own. */
export type StorageMessage =
  | { readonly type: 'halvio:storage-set'; readonly key: string; readonly value: string }
  | { readonly type: 'halvio:storage-remove'; readonly key: string };

/** What the frame sends to the site's page. */
export type FrameMessage =
  | StorageMessage
  | { readonly type: 'halvio:ready'; readonly version: string }
  | {
      readonly type: 'halvio:channel-selected';
      readonly channelId: string;
      readonly channelName: string;
      readonly spaceId?: string;
      readonly spaceName?: string;
    }
  | { readonly type: 'halvio:unread-counts-changed'; readonly total?: number; readonly mentions?: number }
  | { readonly type: 'halvio:auth-required'; readonly reason: string }
  | { readonly type: 'halvio:request-minimize' }
  | { readonly type: 'halvio:navigation-requested' }
  | { readonly type: 'halvio:error'; readonly code: string; readonly message: string };

export type EmbedMessage = HostMessage | FrameMessage;
export type EmbedMessageOf<Type extends EmbedMessage['type']> = Extract<
  EmbedMessage,
  { readonly type: Type }
>;

/** Other scripts of a page send window messages as well; only these are ours. */
export function isEmbedMessage(data: unknown): data is EmbedMessage {
  const type = (data as { type?: unknown } | null | undefined)?.type;
  return typeof type === 'string' && type.startsWith('halvio:');
}
