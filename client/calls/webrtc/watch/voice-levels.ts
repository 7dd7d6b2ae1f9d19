interface Voice {
  readonly track: MediaStreamTrack;
  readonly source: MediaStreamAudioSourceNode;
  readonly analyser: AnalyserNode;
}

/**
 * Measures how loud each voice is. The connections could tell as well, but asking them holds up the page for
 * milliseconds each time. Chromium delivers the voice of others only while some element plays it, muted or not.
 */
export class VoiceLevels {
  private readonly context = new AudioContext();
  private readonly voices = new Map<string, Voice>();
  private readonly samples = new Float32Array(4096);

  /** From 0 to 1. */
  read(id: string, track: MediaStreamTrack | undefined): number {
    if (this.voices.get(id)?.track !== track) {
      this.forget(id);
      if (track) {
        this.listen(id, track);
      }
    }
    if (this.context.state === 'suspended' && navigator.userActivation.hasBeenActive) {
      void this.context.resume();
    }
    this.samples.fill(0);
    this.voices.get(id)?.analyser.getFloatTimeDomainData(this.samples);
    const power = this.samples.reduce((sum, sample) => sum + sample * sample, 0) / this.samples.length;
    return Math.sqrt(power);
  }

  forget(id: string): void {
    this.voices.get(id)?.source.disconnect();
    this.voices.delete(id);
  }

  close(): void {
    this.voices.clear();
    void this.context.close();
  }

  private listen(id: string, track: MediaStreamTrack): void {
    const source = this.context.createMediaStreamSource(new MediaStream([track]));
    const analyser = new AnalyserNode(this.context, { fftSize: this.samples.length });
    source.connect(analyser);
    this.voices.set(id, { track, source, analyser });
  }
}
