/*
 * Sends the tokens of the finished sign-in to the embed and waits for its answer before it closes
 * the pop-up. The constructor does all of this in one go: it reads the session, opens the line,
 * listens and only then posts. An answer leads to succeed(), which starts the timers for closing.
 * A missing token or channel id, or no answer in time, leads to fail().
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { take, timeout } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { EmbedPopupBroadcastChannel, EmbedPopupMessageType } from './embed-popup-broadcast-channel';

/** The time after which the embed counts as gone or out of reach. It answers at once otherwise. */
const ANSWER_TIMEOUT_MS = 5000;
/**
 * Leaves people a moment to read that the sign-in is complete.
 */
const CLOSE_DELAY_MS = 1000;
/** A window that is still there after this time was not allowed to close itself. */
const CLOSE_TIMEOUT_MS = 500;

/** The last page of the pop-up in which somebody signs in for an embed. It hands the session over. */
@Component({
  selector: 'halvio-return-to-embed',
  imports: [AuthIntroComponent, AuthWrapperComponent, ButtonComponent, LoaderComponent],
  template: `
    <halvio-auth-wrapper [error]="error()">
      @if (isReceived()) {
        <div class="view" role="status">
          <halvio-auth-intro heading="Authentication Complete"
            >You can now return to the embedded application.
            @if (autoClosing()) {
              This window will close automatically...
            }
          </halvio-auth-intro>
          @if (!autoClosing()) {
            <div class="action">
              <button class="vyn-button vyn-primary large-button" (click)="closeWindow()">
                Close Window
              </button>
            </div>
          }
        </div>
      } @else {
        <div class="loading"><vyn-loader /></div>
      }
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class ReturnToEmbedPage {
  private readonly window = inject(WindowToken);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly error = signal('');
  protected readonly isReceived = signal(false);
  /**
   * Starts as true and turns false only if the window outlives its attempt to close, which brings
   * up the button.
   */
  protected readonly autoClosing = signal(true);

  constructor() {
    const auth = inject(StytchAuthService);
    const channel = inject(EmbedPopupBroadcastChannel);
    const { embedChannelId } = auth.authContext();
    const sessionToken = auth.sessionToken();
    if (!sessionToken || !embedChannelId) {
      this.fail();
      return;
    }
    channel.init(embedChannelId, this.window.opener as Window | null);
    this.destroyRef.onDestroy(() => channel.destroy());
    // Listens before the tokens are posted, because authReceived$ doesn't repeat an answer for
    // late subscribers. The embed may answer several times, once for each way a message takes;
    // take(1) uses the first. It also ends the stream before the timeout could measure the gap to
    // a next answer and turn a success into a failure.
    channel.authReceived$
      .pipe(take(1), timeout(ANSWER_TIMEOUT_MS), takeUntilDestroyed())
      .subscribe({ next: () => this.succeed(), error: () => this.fail() });
    channel.postMessage({
      type: EmbedPopupMessageType.AuthCompleted,
      sessionToken,
      refreshToken: auth.refreshToken() ?? '',
    });
  }

  protected closeWindow(): void {
    this.window.close();
  }

  private fail(): void {
    this.error.set('Something went wrong, please try again.');
  }

  private succeed(): void {
    this.isReceived.set(true);
    // The window tries to close after 1000 ms. If it is still there at 1000 + 500 = 1500 ms, the
    // text about closing gives way to the button.
    const timers = [
      setTimeout(() => this.closeWindow(), CLOSE_DELAY_MS),
      setTimeout(() => this.autoClosing.set(false), CLOSE_DELAY_MS + CLOSE_TIMEOUT_MS),
    ];
    // Without this, a page that is left early would still close the window.
    this.destroyRef.onDestroy(() => timers.forEach(clearTimeout));
  }
}
