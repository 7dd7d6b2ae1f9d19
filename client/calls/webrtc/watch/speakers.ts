/** The loudness from which on somebody speaks. Background noise mostly lies below. */
const SPEECH = 0.02;
/** Somebody still counts as speaking during a pause of this length. */
const PAUSE_MS = 700;
/** How much louder than the person in front another one has to be to take their place. */
const LEAD = 1.5;

export interface Voice {
  readonly audioLevel: number;
  readonly isSpeaking: boolean;
}

/** Tells from the voices' levels who speaks and who is in front, without jumping at each cough. */
export class Speakers {
  private readonly lastHeard = new Map<string, number>();
  private readonly loudness = new Map<string, number>();
  private front: string | undefined;

  get dominant(): string | undefined {
    return this.front;
  }

  hear(levels: ReadonlyMap<string, number>, now: number): Map<string, Voice> {
    const voices = new Map<string, Voice>();
    for (const [id, level] of levels) {
      if (level > SPEECH) {
        this.lastHeard.set(id, now);
      }
      this.loudness.set(id, 0.7 * (this.loudness.get(id) ?? 0) + 0.3 * level);
      voices.set(id, {
        // Steps too small to be seen would only keep the screen busy.
        audioLevel: Math.round(level * 50) / 50,
        isSpeaking: now - (this.lastHeard.get(id) ?? -Infinity) < PAUSE_MS,
      });
    }
    this.front = this.inFront(voices);
    return voices;
  }

  forget(id: string): void {
    this.lastHeard.delete(id);
    this.loudness.delete(id);
  }

  private inFront(voices: ReadonlyMap<string, Voice>): string | undefined {
    const loudnessOf = (id: string) => this.loudness.get(id) ?? 0;
    const speaking = [...voices.keys()].filter((id) => voices.get(id)?.isSpeaking);
    const loudest = speaking.reduce<string | undefined>(
      (best, id) => (best === undefined || loudnessOf(id) > loudnessOf(best) ? id : best),
      undefined,
    );
    const current = this.front;
    const holds =
      current !== undefined &&
      speaking.includes(current) &&
      loudnessOf(loudest ?? current) < LEAD * loudnessOf(current);
    return holds ? current : (loudest ?? current);
  }
}
