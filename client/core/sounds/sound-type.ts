import { TextOf, textEnum } from '@common/protocol/text-enum';

export const SoundType = textEnum(
  'NewMessage',
  'NoSound',
  'CallEnd',
  'CallRinging1',
  'CameraOff',
  'CameraOn',
  'Mute',
  'Unmute',
  'RaiseHand',
  'CallReaction',
  'ScreenshareStart',
  'ScreenshareStop',
  'CallParticipantEnter',
  'CallParticipantLeave',
  'AloneInCall',
  'OutgoingRingtone',
  'CallVisitorKnock',
);
export type SoundType = TextOf<typeof SoundType>;

/** Paths below the client's assets. */
export const SOUND_FILES: Readonly<Record<SoundType, string>> = {
  NewMessage: 'sounds/new-message.wav',
  NoSound: 'sounds/1-second-of-silence.wav',
  CallEnd: 'sounds/calls/call-end.wav',
  CallRinging1: 'sounds/calls/call-ringing.wav',
  CameraOff: 'sounds/calls/camera-off.wav',
  CameraOn: 'sounds/calls/camera-on.wav',
  Mute: 'sounds/calls/mute.wav',
  Unmute: 'sounds/calls/unmute.wav',
  RaiseHand: 'sounds/calls/raise-hand.wav',
  CallReaction: 'sounds/calls/reaction.wav',
  ScreenshareStart: 'sounds/calls/screenshare-start.wav',
  ScreenshareStop: 'sounds/calls/screenshare-stop.wav',
  CallParticipantEnter: 'sounds/calls/user-join.wav',
  CallParticipantLeave: 'sounds/calls/user-leave.wav',
  AloneInCall: 'sounds/calls/alone-in-call.wav',
  OutgoingRingtone: 'sounds/calls/outgoing-ringtone.wav',
  CallVisitorKnock: 'sounds/calls/raise-hand.wav',
};
