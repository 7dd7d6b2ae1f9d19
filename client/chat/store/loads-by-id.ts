/** Loads of single things, each once at a time: whoever asks for one that is under way shares it. */
export class LoadsById {
  private readonly underWay = new Map<string, Promise<void>>();

  /** `onChange` hears which are under way. */
  constructor(private readonly onChange: (ids: readonly string[]) => void = () => undefined) {}

  run(id: string, load: () => Promise<void>): Promise<void> {
    const known = this.underWay.get(id);
    if (known) {
      return known;
    }
    const started = load().finally(() => {
      if (this.underWay.get(id) === started) {
        this.underWay.delete(id);
        this.tell();
      }
    });
    this.underWay.set(id, started);
    this.tell();
    return started;
  }

  /** Who asks from now on waits for no former load. */
  forget(): void {
    this.underWay.clear();
    this.tell();
  }

  private tell(): void {
    this.onChange([...this.underWay.keys()]);
  }
}
