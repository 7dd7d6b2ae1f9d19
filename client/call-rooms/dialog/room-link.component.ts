import { Component, computed, inject, input } from '@angular/core';

import { Copies } from '@client/core/feedback/copies';
import { CallRoom } from '@client/core/records/call-room-records';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

import { CallRoomFacade } from '../state/call-room.facade';

/** The link of a room, with a button that copies it. */
@Component({
  selector: 'halvio-room-link',
  imports: [ButtonComponent],
  template: `
    <code>{{ link() }}</code>
    <button class="vyn-button vyn-secondary small-button" (click)="links.copy(link())">
      <span aria-live="polite">{{ links.isMarked(link()) ? 'Copied!' : 'Copy' }}</span>
    </button>
  `,
  styles: `
    :host {
      display: flex;
      gap: 8px;
      align-items: center;
      padding: 8px 8px 8px 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
    }

    code {
      flex: 1;
      min-width: 0;
      font: var(--type-code);
      overflow-wrap: anywhere;
    }

    button {
      flex: none;
    }
  `,
})
export class RoomLinkComponent {
  readonly room = input.required<CallRoom>();

  private readonly rooms = inject(CallRoomFacade);
  protected readonly link = computed(() => this.rooms.buildJoinUrl(this.room()));
  protected readonly links = new Copies('Failed to copy link');
}
