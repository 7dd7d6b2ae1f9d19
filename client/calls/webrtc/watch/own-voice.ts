/** How loud the own microphone is, also while nobody else is in the call. */
export class OwnVoice {
  private readonly context = new AudioContext();
  private readonly analyser = new AnalyserNode(this.context, { fftSize: 1024 });
  private readonly samples = new Float32Array(this.analyser.fftSize);
  private source: MediaStreamAudioSourceNode | undefined;

  listen(stream: MediaStream | undefined): void {
    this.source?.disconnect();
    this.source = stream && this.context.createMediaStreamSource(stream);
    this.source?.connect(this.analyser);
  }

  /** From 0 to 1. */
  level(): number {
    this.analyser.getFloatTimeDomainData(this.samples);
    return Math.sqrt(this.samples.reduce((sum, sample) => sum + sample * sample, 0) / this.samples.length);
  }

  close(): void {
    this.listen(undefined);
    void this.context.close();
  }
}
