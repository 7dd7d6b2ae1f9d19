import { Service, inject } from '@angular/core';
import { Subject, Subscription, distinctUntilChanged, filter, fromEvent, merge } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';

export const EmbedPopupMessageType = {
  AuthCompleted: 'embed-popup:auth-completed',
  /** The sign-in has failed in the pop-up, which stays open, so that people can try again there. */
  AuthFailed: 'embed-popup:auth-failed',
  AuthReceived: 'embed-popup:auth-received',
} as const;

export interface AuthCompletedMessage {
  readonly type: typeof EmbedPopupMessageType.AuthCompleted;
  readonly sessionToken: string;
  /** Empty if there is none. */
  readonly refreshToken: string;
}

interface AuthFailedMessage {
  readonly type: typeof EmbedPopupMessageType.AuthFailed;
  readonly error: unknown;
}

/** The embed's answer, which says that it has the tokens. */
interface AuthReceivedMessage {
  readonly type: typeof EmbedPopupMessageType.AuthReceived;
}

type EmbedPopupMessage = AuthCompletedMessage | AuthFailedMessage | AuthReceivedMessage;

/**
 * The line between an embed and the pop-up in which its person signs in. Every message goes two ways: browsers
 * separate broadcast channels by the site in the address bar, and a pop-up may have lost its opener.
 */
@Service()
export class EmbedPopupBroadcastChannel {
  private readonly window = inject(WindowToken);
  private readonly logger = inject(LoggerService);

  private channel: BroadcastChannel | undefined;
  /** The window at the other end. */
  private peer: Window | undefined;
  private subscription: Subscription | undefined;

  private readonly messages = new Subject<EmbedPopupMessage>();
  /** Emits once for each sign-in, whichever way its tokens come first. */
  readonly authCompleted$ = this.messages.pipe(
    filter((message) => message.type === EmbedPopupMessageType.AuthCompleted),
    distinctUntilChanged((former, latter) => former.sessionToken === latter.sessionToken),
  );
  readonly authFailed$ = this.messages.pipe(
    filter((message) => message.type === EmbedPopupMessageType.AuthFailed),
  );
  readonly authReceived$ = this.messages.pipe(
    filter((message) => message.type === EmbedPopupMessageType.AuthReceived),
  );

  /** Opens the line of this id. The embed calls it again once it knows the pop-up's window. */
  init(channelId: string, peer?: Window | null): void {
    this.peer = peer ?? undefined;
    const name = `halvio-embed-auth-${channelId}`;
    if (this.channel?.name === name) {
      return;
    }
    this.close();
    this.channel = new BroadcastChannel(name);
    const fromPeer = fromEvent<MessageEvent<unknown>>(this.window, 'message').pipe(
      filter(({ source, origin }) => source === this.peer && origin === this.window.location.origin),
    );
    this.subscription = merge(fromEvent<MessageEvent<unknown>>(this.channel, 'message'), fromPeer).subscribe(
      ({ data }) => this.receive(data as EmbedPopupMessage),
    );
  }

  postMessage(message: EmbedPopupMessage): void {
    this.channel?.postMessage(message);
    this.peer?.postMessage(message, this.window.location.origin);
  }

  destroy(): void {
    this.close();
    this.peer = undefined;
  }

  private receive(message: EmbedPopupMessage): void {
    if (!Object.values<string>(EmbedPopupMessageType).includes(message.type)) {
      this.logger.warn('[EmbedPopupBroadcastChannel] Unknown event type:', message.type);
      return;
    }
    if (message.type === EmbedPopupMessageType.AuthCompleted) {
      this.postMessage({ type: EmbedPopupMessageType.AuthReceived });
    }
    this.messages.next(message);
  }

  private close(): void {
    this.subscription?.unsubscribe();
    this.channel?.close();
    this.channel = undefined;
  }
}
