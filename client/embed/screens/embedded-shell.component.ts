import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { ActivatedRoute, Router, RouterOutlet } from '@angular/router';

import { MessageSkeletonComponent } from '@client/chat/conversation/list/message-skeleton.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { LoggerService } from '@client/core/logging/logger.service';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { LeftBarComponent } from '@client/shell/left-bar/left-bar.component';
import { ZeroStateComponent } from '@client/shell/zero-state.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { Chevron_Left, IconComponent, Mark, TitleBar_Minimize } from '@client/ui-kit/icons';
import { EmbedMessageType } from '@common/embed/embed-messages';

import { FULL } from '../embed-addresses';
import { EmbedBroadcastChannel } from '../embed-broadcast-channel';
import { reportUnreadCounts } from './host-reports';

/**
 * The whole client in a frame: the channels, and beside them the chosen conversation. A narrow frame shows only one
 * of the two.
 */
@Component({
  selector: 'halvio-embedded-shell',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    EmojiPanelHostComponent,
    IconComponent,
    LeftBarComponent,
    MessageSkeletonComponent,
    RouterOutlet,
    ZeroStateComponent,
  ],
  templateUrl: './embedded-shell.component.html',
  styleUrl: './embedded-shell.component.scss',
  host: { '[class.in-chat]': 'isInChat()' },
})
export class EmbeddedShellComponent {
  protected readonly data = inject(HalvioDataState);
  private readonly channel = inject(EmbedBroadcastChannel);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly logger = inject(LoggerService);
  private readonly firstScreen = inject(FirstScreen);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly customEmojis = inject(CustomEmojisFacade).emojiMartCustom;
  protected readonly icons = { Chevron_Left, Mark, TitleBar_Minimize };

  protected readonly isInChat = computed(() => this.data.currentChannelId() !== undefined);
  /** False until it is clear which conversation opens first. */
  private readonly hasStarted = signal(false);
  protected readonly showZeroState = computed(() => this.hasStarted() && !this.isInChat());

  constructor() {
    reportUnreadCounts();
    const start = effect(() => {
      if (!this.data.hasLoadedChannels()) {
        this.logger.debug('[EmbeddedShell] Channels not loaded yet');
      } else if (!this.data.loadingChannels()) {
        const initialId = this.data.initialChannel()?.id;
        untracked(() => this.openFirstChannel(initialId));
        // From here on people choose themselves, also to see the list alone.
        if (initialId) {
          start.destroy();
        }
      }
    });
  }

  /** In a narrow frame. The way back goes with the conversation, so the focus moves to the row that had led there. */
  protected async showList(): Promise<void> {
    const row = `[data-chat-id="${CSS.escape(this.data.currentChannelId() ?? '')}"] a`;
    await this.router.navigateByUrl(FULL);
    afterNextRender(() => this.element.querySelector<HTMLElement>(row)?.focus(), { injector: this.injector });
  }

  protected requestMinimize(): void {
    this.channel.postToHost({ type: EmbedMessageType.RequestMinimize });
  }

  private openFirstChannel(initialId: string | undefined): void {
    if (this.route.firstChild) {
      this.hasStarted.set(true);
    } else if (initialId) {
      this.logger.debug(`[EmbeddedShell] Navigating to initial channel: ${initialId}`);
      void this.router
        .navigate([initialId], { relativeTo: this.route, replaceUrl: true })
        .finally(() => this.hasStarted.set(true));
    } else {
      this.logger.debug('[EmbeddedShell] No initial channel, showing zero state');
      this.hasStarted.set(true);
      this.firstScreen.drawn();
    }
  }
}
