import { Component, computed, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Copies } from '@client/core/feedback/copies';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { MessageFormatConverter } from '../../format/message-format-converter';

/** Says that a chat was closed to the person, with what they hadn't sent there yet. */
@Component({
  selector: 'halvio-closed-chat-alert',
  imports: [AlertCardComponent, FadeComponent],
  template: `
    <vyn-fade [isVisible]="animationState() === 'animated'" [verticalOffset]="8">
      <vyn-alert-card
        [heading]="heading()"
        [text]="text() && 'You hadn’t sent this yet:'"
        [action]="text() && (copies.isMarked(text()) ? 'Copied!' : 'Copy')"
        (acted)="copies.copy(text())"
        (closed)="close()"
      >
        @if (text()) {
          <blockquote tabindex="0">{{ text() }}</blockquote>
        }
      </vyn-alert-card>
    </vyn-fade>
  `,
  styles: `
    blockquote {
      box-sizing: border-box;
      width: 100%;
      max-height: 160px;
      margin: 0;
      padding: 8px 12px;
      overflow-y: auto;
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
      font: var(--type-text);
      text-align: left;
      white-space: pre-wrap;
      user-select: text;
    }
  `,
})
export class ClosedChatAlertComponent extends AlertBaseDirective {
  readonly heading = input.required<string>();
  /** As it stood in the composer; empty if there was nothing. */
  readonly unsent = input.required<string>();

  private readonly users = inject(UsersFacade).usersMap;
  protected readonly text = computed(() =>
    MessageFormatConverter.markdownToString(this.unsent(), this.users()),
  );
  protected readonly copies = new Copies();

  constructor() {
    super();
    // The words are for nobody who signs in next.
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.close());
  }
}
