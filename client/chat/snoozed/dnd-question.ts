import { Service, inject } from '@angular/core';

import { Senders } from '@client/core/http/senders';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { DndCheckService, SnoozedRecipient } from './dnd-check.service';
import { DndDecision, DndDecisionCache } from './dnd-decision-cache';
import { DndWarningData, DndWarningDialogComponent } from './dnd-warning-dialog.component';
import { ForceNotificationPermissionService } from './force-notification-permission.service';

/** Asks people before they write to somebody who has snoozed, if they may disturb them at all. */
@Service()
export class DndQuestion {
  private readonly check = inject(DndCheckService);
  private readonly permission = inject(ForceNotificationPermissionService);
  private readonly decisions = inject(DndDecisionCache);
  private readonly dialogs = inject(DialogService);
  private readonly senders = inject(Senders);

  /**
   * Calls `send` with whether to notify people who have snoozed: at once when there is nothing to ask, otherwise after
   * the person has decided, and never when they dismiss the question. A new thread is asked about in its `chat`, the
   * channel.
   */
  resolveDndDecision(
    text: string,
    chat: InternalChat,
    isNewThread: boolean,
    send: (isForced: boolean) => void,
  ): void {
    const members = chat.memberships ?? [];
    const type = isNewThread ? ChatTypes.Thread : chat.type;
    const snoozed = this.check.checkDndUsers(text, chat, members, type);
    if (snoozed.length === 0 || !this.permission.canForceNotify(members)) {
      send(false);
      return;
    }
    const decided = this.decisions.getDecision(chat.id, snoozed);
    if (decided) {
      send(decided === DndDecision.ForceNotify);
    } else {
      this.showDndWarningDialog(snoozed, chat, send);
    }
  }

  private showDndWarningDialog(
    dndUsers: readonly SnoozedRecipient[],
    chat: InternalChat,
    send: (isForced: boolean) => void,
  ): void {
    const people = (chat.memberships ?? []).filter(({ user }) => user.isActive !== false);
    const data: DndWarningData = {
      dndUsers,
      isSingleDmChannel: chat.type === ChatTypes.Direct && people.length === 2,
    };
    const sender = this.senders.current();
    void this.dialogs.open<unknown, DndDecision>(DndWarningDialogComponent, { data }, (decision) => {
      // If somebody else is signed in by now, the text stays in the draft of its author.
      if (this.senders.isSignedIn(sender)) {
        this.decisions.setDecision(chat.id, dndUsers, decision);
        send(decision === DndDecision.ForceNotify);
      }
    });
  }
}
