import { Call, CallParticipant } from '../port/call-port';
import type { CallSettingsSource } from '../settings/call-choices';

/**
 * What the main window calls in the call's own one, for objects that can't be sent: the pictures of the call play in
 * both. They come from another page, so `instanceof` doesn't know them.
 */
export interface CallWindow {
  acceptParticipants(call: Call, participants: readonly CallParticipant[]): void;
  acceptScreenShareData(
    primarySharer: CallParticipant | undefined,
    otherSharers: readonly CallParticipant[],
  ): void;
  acceptActiveSpeaker(speaker: CallParticipant | undefined): void;
  acceptSettings(settings: CallSettingsSource): void;
  showError(message: string): void;
}

/** The call's own window tells its opener with this that it goes. */
export const POP_OUT_CLOSED = { type: 'popout-closed' };
