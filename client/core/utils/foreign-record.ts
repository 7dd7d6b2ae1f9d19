/** Reads a record that somebody else has written: a field of the wrong kind counts as missing. */
export class ForeignRecord {
  private readonly fields: Readonly<Record<string, unknown>>;

  constructor(value: unknown) {
    this.fields = typeof value === 'object' && value !== null ? { ...value } : {};
  }

  /** The field as a text without blanks around it; a blank one counts as missing. */
  text(name: string): string | undefined {
    const value = this.fields[name];
    return typeof value === 'string' ? value.trim() || undefined : undefined;
  }

  number(name: string): number | undefined {
    const value = this.fields[name];
    return typeof value === 'number' && Number.isFinite(value) ? value : undefined;
  }

  isTrue(name: string): boolean {
    return this.fields[name] === true;
  }

  has(name: string): boolean {
    return typeof this.fields[name] === 'object' && this.fields[name] !== null;
  }

  record(name: string): ForeignRecord {
    return new ForeignRecord(this.fields[name]);
  }

  records(name: string): readonly ForeignRecord[] {
    const value = this.fields[name];
    return Array.isArray(value) ? value.map((entry) => new ForeignRecord(entry)) : [];
  }
}
