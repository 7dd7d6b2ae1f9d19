import { Component, computed, input, linkedSignal, output } from '@angular/core';

import { IconComponent } from '@client/ui-kit/icons';
import { Guest_Fill, Reply_Fill } from '@client/ui-kit/icons';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

/** The pills on top of the composer: who from outside reads along, and whom the message answers. */
@Component({
  selector: 'halvio-composer-status',
  imports: [FadeComponent, IconComponent],
  templateUrl: './composer-status.component.html',
  styleUrl: './composer-status.component.scss',
})
export class ComposerStatusComponent {
  readonly externalMemberCount = input.required<number>();
  readonly replyLabel = input<string>();
  /** Emitted by "Cancel", which also hides the pill. */
  readonly cancelReply = output();

  protected readonly icons = { Guest_Fill, Reply_Fill };
  protected readonly hasGuests = computed(() => this.externalMemberCount() > 0);
  protected readonly showReplyPill = linkedSignal(() => !!this.replyLabel());
  /** The pill keeps its name while it fades. */
  protected readonly lastLabel = linkedSignal<string | undefined, string | undefined>({
    source: this.replyLabel,
    computation: (label, before) => label ?? before?.value,
  });

  protected replyPillAnimationEnd(): void {
    if (this.replyLabel() && !this.showReplyPill()) {
      this.cancelReply.emit();
    }
  }
}
