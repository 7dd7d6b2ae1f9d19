import { Component, computed, inject, input } from '@angular/core';

import { RunningUploads } from '../uploads/running-uploads';

/** The overall progress of a conversation's uploads, in one line. */
@Component({
  selector: 'halvio-progress-bar',
  template: `
    <span class="name">{{ text() }}</span>
    @if (percent() !== undefined) {
      <span>{{ percent() }}%</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 4px;
      min-width: 0;
      color: var(--color-text-secondary);
      font: var(--type-label);
      font-variant-numeric: tabular-nums;
      line-height: 20px;
    }

    .name {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class ProgressBarComponent {
  readonly chatId = input.required<string>();

  private readonly running = inject(RunningUploads);
  private readonly uploads = computed(() => this.running.of(this.chatId()));
  private readonly isProcessing = computed(() => {
    const [first] = this.uploads();
    return first?.progress === 100 && first.previewStatus === 'Processing';
  });

  protected readonly text = computed(() => {
    const [first, ...others] = this.uploads();
    const files = others.length === 1 ? '1 more file' : `${others.length} more files`;
    const name = `${first?.displayName}${others.length > 0 ? ` and ${files}` : ''}`;
    return this.isProcessing() ? `Processing ${name}...` : `Uploading ${name}`;
  });
  protected readonly percent = computed(() =>
    this.isProcessing() ? undefined : this.uploads()[0]?.progress,
  );
}
