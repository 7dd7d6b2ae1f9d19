import { computed, signal } from '@angular/core';

export interface TaskLine {
  /** The line's number, which is higher for each new line. */
  readonly key: number;
  readonly text: string;
}

let count = 0;
const newLine = (text: string): TaskLine => ({ key: count++, text });
const isFilled = ({ text }: TaskLine) => text.trim() !== '';

/** The lines of a to-do that is being written, one for each task. There is always at least one. */
export class TaskLines {
  private readonly held = signal<readonly TaskLine[]>([newLine('')]);
  readonly all = this.held.asReadonly();
  readonly texts = computed(() => this.held().map(({ text }) => text));
  readonly hasText = computed(() => this.held().some(isFilled));

  constructor(texts: readonly string[] = []) {
    if (texts.length) {
      this.held.set(texts.map(newLine));
    }
  }

  /** Puts a text into a line. A pasted list becomes several lines, and the result tells how many have been added. */
  write(key: number, text: string): number {
    const [first = '', ...more] = text.split(/\r?\n/);
    const added = more.filter((one) => one.trim()).map(newLine);
    this.held.update((lines) =>
      lines.flatMap((line) => (line.key === key ? [{ ...line, text: first }, ...added] : line)),
    );
    return added.length;
  }

  insert(index: number): void {
    this.held.update((lines) => lines.toSpliced(index, 0, newLine('')));
  }

  remove(index: number): void {
    this.held.update((lines) => lines.toSpliced(index, 1));
  }

  /** Removes the lines and gives them, to be saved. */
  take(): readonly TaskLine[] {
    const filled = this.held().filter(isFilled);
    this.held.set([newLine('')]);
    return filled;
  }

  /** Puts lines back that couldn't be saved: before what was typed since, in the order in which they were written. */
  putBack(failed: readonly TaskLine[]): void {
    const last = failed.at(-1)?.key ?? 0;
    this.held.update((lines) => {
      const later = lines.findIndex((line) => line.key > last || !isFilled(line));
      return lines.toSpliced(later < 0 ? lines.length : later, 0, ...failed);
    });
  }
}
