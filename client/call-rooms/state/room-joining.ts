import { Service, inject } from '@angular/core';

import { CurrentCall } from '@client/calls/current-call';
import { CallRoomJoinError } from '@client/calls/state/call-room-join-error';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

import { isConfirmed } from './is-confirmed';
import { callRoomJoinErrorMessages } from './room-texts';

/** Leads into the call of a room, and asks before that ends another call. */
@Service()
export class RoomJoining {
  private readonly calls = inject(CurrentCall);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  /** The question that is open. Everybody who asks meanwhile gets its answer. */
  private question: Promise<boolean> | undefined;

  /** Tells whether the person may go on: there is no other call, or they want to leave it. */
  async confirmLeaveCurrentCall(roomId: string, name?: string | null): Promise<boolean> {
    if (!this.calls.isThere() || this.calls.callRoomId() === roomId) {
      return true;
    }
    this.question ??= this.ask(name?.trim()).finally(() => (this.question = undefined));
    return this.question;
  }

  /** Never rejects: a toast tells why it didn't work. */
  async enter(roomId: string): Promise<void> {
    try {
      await this.calls.joinCallRoom(roomId);
    } catch (error) {
      const reason = error instanceof CallRoomJoinError ? error.reason : 'Unknown';
      this.logger.error('[CallRooms] Failed to join call room', error);
      this.feedback.showError(callRoomJoinErrorMessages[reason]);
    }
  }

  private ask(name: string | undefined): Promise<boolean> {
    return isConfirmed(this.feedback, {
      title: 'Leave your current call?',
      message: `You’re already in a call. Joining ${name ? `“${name}”` : 'this call room'} will disconnect you from it.`,
      primaryButton: 'Leave and Join',
    });
  }
}
