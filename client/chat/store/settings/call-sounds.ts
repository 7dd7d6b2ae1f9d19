import { SoundType } from '@client/core/sounds/sound-type';
import { CallSoundConfig } from '@common/protocol/chat-records';

/** The sounds that these settings turn on or off. Sounds that aren't listed always play. */
export function callSounds(config: CallSoundConfig): readonly (readonly [SoundType, boolean])[] {
  return [
    [SoundType.CallEnd, config.callEndEnabled],
    [SoundType.CallRinging1, config.callRingtone > 0],
    [SoundType.CameraOff, config.cameraToggleEnabled],
    [SoundType.CameraOn, config.cameraToggleEnabled],
    [SoundType.Mute, config.muteToggleEnabled],
    [SoundType.Unmute, config.muteToggleEnabled],
    [SoundType.RaiseHand, config.raiseHandEnabled],
    [SoundType.CallReaction, config.reactionEnabled],
    [SoundType.ScreenshareStart, config.screenshareToggleEnabled],
    [SoundType.ScreenshareStop, config.screenshareToggleEnabled],
    [SoundType.CallParticipantEnter, config.participantJoinedEnabled],
    [SoundType.CallParticipantLeave, config.participantLeftEnabled],
    [SoundType.OutgoingRingtone, config.outgoingRingtoneEnabled],
  ];
}
