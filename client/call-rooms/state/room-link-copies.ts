/*
 * Writes a room's join link to the clipboard, then publishes that room's id through a read-only
 * signal until a timer clears it two seconds later.
 */
import { DestroyRef, inject, signal } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallRoom } from '@client/core/records/call-room-records';

import { CallRoomFacade } from './call-room.facade';

const SHOWN_MS = 2000;

/** Copies the links of rooms, and knows for a moment which one it was. Create it in a field. */
export class RoomLinkCopies {
  private readonly rooms = inject(CallRoomFacade);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  private readonly copied = signal<string | undefined>(undefined);
  readonly copiedRoomId = this.copied.asReadonly();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  async copy(room: CallRoom): Promise<void> {
    try {
      await navigator.clipboard.writeText(this.rooms.buildJoinUrl(room));
    } catch (error) {
      this.logger.error('[CallRooms] Failed to copy call room link', error);
      this.feedback.showError('Failed to copy link');
      // Returns before the signal is touched, so a failed copy leaves an earlier room's mark and
      // timer as they were.
      return;
    }
    this.copied.set(room.id);
    // Without this, copying room B one second after room A would let A's timer clear B's mark a
    // second early.
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.copied.set(undefined), SHOWN_MS);
  }
}
