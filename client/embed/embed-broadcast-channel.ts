import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, fromEvent } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import {
  EmbedMessage,
  EmbedMessageOf,
  EmbedMessageType,
  FrameMessage,
  HostMessage,
  isEmbedMessage,
} from '@common/embed/embed-messages';

const FROM_HOST: readonly string[] = [
  EmbedMessageType.Initialize,
  EmbedMessageType.NavigateToChannel,
  EmbedMessageType.SetTheme,
  EmbedMessageType.SetVisibility,
];

/** The frame's end of the messages between an embedded client and the site around it. */
@Service()
export class EmbedBroadcastChannel {
  private readonly window = inject(WindowToken);
  private readonly logger = inject(LoggerService);

  private readonly messages = new Subject<HostMessage>();
  readonly initialize$ = this.of(EmbedMessageType.Initialize);
  readonly navigateToChannel$ = this.of(EmbedMessageType.NavigateToChannel);
  readonly setTheme$ = this.of(EmbedMessageType.SetTheme);

  /** The site's origin. The first message that initializes the frame pins it. */
  private hostOrigin: string | undefined;

  constructor() {
    fromEvent<MessageEvent<unknown>>(this.window, 'message')
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.receive(event));
  }

  postToHost(message: FrameMessage): void {
    const { parent } = this.window;
    if (parent !== this.window) {
      parent.postMessage(message, this.hostOrigin ?? '*');
    }
  }

  private of<Type extends HostMessage['type']>(type: Type) {
    return this.messages.pipe(
      filter((message): message is EmbedMessageOf<Type> & HostMessage => message.type === type),
    );
  }

  private receive({ source, origin, data }: MessageEvent<unknown>): void {
    if (source !== this.window.parent || source === this.window || !isEmbedMessage(data)) {
      return;
    }
    if (this.hostOrigin && origin !== this.hostOrigin) {
      this.logger.warn('[EmbedBroadcastChannel] Rejected message from unauthorized origin:', origin);
    } else if (!isFromHost(data)) {
      this.logger.warn('[EmbedBroadcastChannel] Unknown event type:', data.type);
    } else {
      if (data.type === EmbedMessageType.Initialize && !this.hostOrigin) {
        this.hostOrigin = origin;
        BrowserStorageService.setHostOrigin(origin);
      }
      this.messages.next(data);
    }
  }
}

const isFromHost = (message: EmbedMessage): message is HostMessage => FROM_HOST.includes(message.type);
