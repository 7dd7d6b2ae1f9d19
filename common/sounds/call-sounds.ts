/** The sound settings of people who haven't chosen any. */
export const ALL_CALL_SOUNDS = {
  callRingtone: 1,
  callEndEnabled: true,
  cameraToggleEnabled: true,
  muteToggleEnabled: true,
  participantJoinedEnabled: true,
  participantLeftEnabled: true,
  raiseHandEnabled: true,
  reactionEnabled: true,
  screenshareToggleEnabled: true,
  outgoingRingtoneEnabled: true,
  aloneInCallEnabled: true,
};
