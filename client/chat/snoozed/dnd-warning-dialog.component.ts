import { Component, inject, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

import { SnoozedRecipient } from './dnd-check.service';
import { DndDecision } from './dnd-decision-cache';

export interface DndWarningData {
  readonly dndUsers: readonly SnoozedRecipient[];
  /** Whether the chat has only two people, so that the recipient needs no name. */
  readonly isSingleDmChannel: boolean;
}

const MAX_USERS_TO_SHOW = 3;

/** Asks whether people who have snoozed should be notified. Dismissing it means not to send at all. */
@Component({
  selector: 'halvio-dnd-warning-dialog',
  imports: [AvatarComponent, DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Notifications snoozed"
      primaryButtonName="Notify anyway"
      secondaryButtonName="Send quietly"
      [customButtonHandlers]="true"
      (primaryButtonClicked)="handleForceNotify()"
      (secondaryButtonClicked)="handleSendNormally()"
    >
      @if (data.isSingleDmChannel) {
        <p>This message is being sent while the recipient has notifications snoozed.</p>
      } @else {
        <p>This message is being sent while the following recipients have notifications snoozed.</p>
        <ul>
          @for (user of shown; track user.userId) {
            <li>
              <vyn-avatar
                size="small"
                [color]="user.avatarColor"
                [loadingUser]="false"
                [name]="user.displayName"
                [src]="user.avatarSrc"
                [srcVersion]="user.avatarSrcVersion"
              />
              <span>{{ user.displayName }}</span>
            </li>
          }
        </ul>
        @if (remainingCount > 0) {
          <p class="more">+{{ remainingCount }} more</p>
        }
      }
    </vyn-dialog>
  `,
  styles: `
    ul {
      display: grid;
      gap: 8px;
      margin: 12px 0 0;
      padding: 0;
      list-style: none;
    }

    li {
      display: flex;
      gap: 8px;
      align-items: center;
      min-width: 0;
    }

    span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .more {
      margin-top: 8px;
      color: var(--color-text-secondary);
      font: var(--type-label);
    }
  `,
})
export class DndWarningDialogComponent {
  protected readonly data = inject<DndWarningData>(MAT_DIALOG_DATA);
  protected readonly shown = this.data.dndUsers.slice(0, MAX_USERS_TO_SHOW);
  protected readonly remainingCount = this.data.dndUsers.length - this.shown.length;

  private readonly frame = viewChild.required(DialogComponent);

  protected handleSendNormally(): void {
    this.frame().complete(DndDecision.SendNormally);
  }

  protected handleForceNotify(): void {
    this.frame().complete(DndDecision.ForceNotify);
  }
}
