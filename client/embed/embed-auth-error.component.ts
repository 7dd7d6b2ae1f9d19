import { Component, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';

import {
  AuthCompletedMessage,
  EmbedPopupBroadcastChannel,
} from '@client/auth/embed-popup/embed-popup-broadcast-channel';
import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { withQuery } from '@client/core/sign-in/return-addresses';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { IconComponent, Mark } from '@client/ui-kit/icons';

import { returnAddress } from './embed-addresses';
import { EmbedAuthService } from './embed-auth.service';

const POPUP_SIZE = 700;

/** Lets a person sign in for an embed. That takes a pop-up, since no sign-in page may show in a frame. */
@Component({
  selector: 'halvio-embed-auth-error',
  imports: [ButtonComponent, IconComponent],
  template: `
    <vyn-icon [icon]="icons.Mark" />
    <h1>Authentication Required</h1>
    <p>You need to be logged in to view this content.</p>
    <p>Click the button below to log in.</p>
    <button class="vyn-button vyn-primary large-button" (click)="openPopup()">Login</button>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      height: 100%;
      padding: 24px;
      background: var(--color-surface-flat);
      text-align: center;
      text-wrap: balance;
    }

    vyn-icon {
      --vyn-icon-size: 48px;
    }

    h1 {
      margin: 20px 0 8px;
    }

    p {
      color: var(--color-text-secondary);
    }

    button {
      min-width: 160px;
      margin-top: 24px;
    }
  `,
})
export class EmbedAuthErrorComponent {
  private readonly window = inject(WindowToken);
  private readonly router = inject(Router);
  private readonly embed = inject(EmbedAuthService);
  private readonly channel = inject(EmbedPopupBroadcastChannel);

  protected readonly icons = { Mark };
  private readonly channelId = crypto.randomUUID();

  constructor() {
    this.channel.init(this.channelId);
    this.channel.authCompleted$.pipe(takeUntilDestroyed()).subscribe((message) => void this.goOn(message));
    const logger = inject(LoggerService);
    this.channel.authFailed$
      .pipe(takeUntilDestroyed())
      .subscribe(({ error }) => logger.error('[EmbedAuthError] Authentication failed:', error));
    inject(DestroyRef).onDestroy(() => this.channel.destroy());
  }

  protected openPopup(): void {
    const { screenX, screenY, outerWidth, outerHeight } = this.window;
    const address = withQuery(new URL('login', this.window.document.baseURI).href, {
      is_embed_popup: true,
      embed_channel_id: this.channelId,
    });
    const left = screenX + (outerWidth - POPUP_SIZE) / 2;
    const top = screenY + (outerHeight - POPUP_SIZE) / 2;
    const popup = this.window.open(
      address,
      'halvio-login',
      `width=${POPUP_SIZE},height=${POPUP_SIZE},left=${left},top=${top},scrollbars=yes,resizable=yes`,
    );
    this.channel.init(this.channelId, popup);
    popup?.focus();
  }

  private async goOn({ sessionToken, refreshToken }: AuthCompletedMessage): Promise<void> {
    await this.embed.injectTokensIntoAuthService(sessionToken, refreshToken || undefined);
    const { queryParamMap } = this.router.parseUrl(this.router.url);
    await this.router.navigateByUrl(returnAddress(queryParamMap.get('returnUrl')));
  }
}
