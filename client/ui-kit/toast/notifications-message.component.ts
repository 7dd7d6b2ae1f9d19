import { Component, inject } from '@angular/core';
import { MAT_SNACK_BAR_DATA } from '@angular/material/snack-bar';

import { Check_Large } from '../icons/generated/Check_Large';
import { IconComponent } from '../icons/icon.component';
import { Warning_Fill } from '../icons/generated/Warning_Fill';

export interface ToastData {
  message: string;
  type: 'success' | 'error';
}

/** What a toast shows: a mark and a short text. */
@Component({
  selector: 'vyn-notifications-message',
  imports: [IconComponent],
  template: `
    @if (data.type === 'error') {
      <vyn-icon class="color-R200" [icon]="icons.Warning_Fill" />
    } @else {
      <vyn-icon class="color-G200" [icon]="icons.Check_Large" />
    }
    @if (data.message) {
      <span class="message dense">{{ data.message }}</span>
    }
  `,
  styleUrl: './notifications-message.component.scss',
})
export class NotificationsMessageComponent {
  protected readonly data = inject<ToastData>(MAT_SNACK_BAR_DATA);
  protected readonly icons = { Check_Large, Warning_Fill };
}
