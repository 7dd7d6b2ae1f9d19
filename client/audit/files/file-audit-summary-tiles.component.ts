import { Component, computed, input } from '@angular/core';

import { FileAuditSummary } from '@common/protocol/audit-records';

/** How often a file was seen and downloaded, and by how many people. */
@Component({
  selector: 'halvio-file-audit-summary-tiles',
  template: `
    @for (tile of tiles(); track tile.name) {
      <div>
        <span>{{ tile.name }}</span>
        <strong>{{ tile.value }}</strong>
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: 12px;
      max-width: 640px;
    }

    div {
      display: grid;
      padding: 8px 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
    }

    span {
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }

    strong {
      font: var(--type-title);
      font-variant-numeric: tabular-nums;
    }
  `,
  host: { role: 'group', 'aria-label': 'Summary' },
})
export class FileAuditSummaryTilesComponent {
  readonly summary = input<FileAuditSummary>();
  readonly loading = input(false);

  protected readonly tiles = computed(() => {
    const summary = this.summary();
    const none = this.loading() ? '–' : 0;
    return [
      { name: 'Views', value: summary?.views ?? none },
      { name: 'Downloads', value: summary?.downloads ?? none },
      { name: 'People', value: summary?.people ?? none },
    ];
  });
}
