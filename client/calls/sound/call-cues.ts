import { Service, inject } from '@angular/core';

import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';

const PAUSE_MS = 300;

/** The short sounds of a call. Several people who come or react at once are heard as one. */
@Service()
export class CallCues {
  private readonly sounds = inject(SoundNotificationService);
  private readonly playedAt = new Map<SoundType, number>();

  play(sound: SoundType): void {
    const now = Date.now();
    if (now - (this.playedAt.get(sound) ?? -Infinity) >= PAUSE_MS) {
      this.playedAt.set(sound, now);
      this.sounds.play(sound);
    }
  }
}
