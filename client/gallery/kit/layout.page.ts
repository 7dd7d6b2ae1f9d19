import { Component, signal } from '@angular/core';

import { AsideComponent } from '@client/ui-kit/aside/aside.component';

/** An aside in a row whose width can change; its owner grants whatever it asks for. */
@Component({
  selector: 'gallery-layout',
  imports: [AsideComponent],
  template: `
    <h1>Layout</h1>
    @for (width of [1000, 700, 500]; track width) {
      <button class="vyn-link" (click)="rowWidth.set(width)">{{ width }} px</button>
    }
    <output>{{ asked().join(', ') }}</output>
    <div class="row" [style.width.px]="rowWidth()">
      <main>The page</main>
      <aside
        id="gallery-aside"
        aria-label="Details"
        anchor="right"
        allowResize
        showResizeCollapseButton
        floatCollapsedContent
        [width]="300"
        [floatAt]="600"
        [autoCollapse]="800"
        [collapseWidth]="40"
        [collapseTemplate]="strip"
        [isCollapsed]="isCollapsed()"
        [isFloating]="isFloating()"
        (isCollapsedChange)="isCollapsed.set($event); note('collapsed', $event)"
        (isFloatingChange)="isFloating.set($event); note('floating', $event)"
      >
        <p>What the aside holds</p>
      </aside>
      <ng-template #strip><p class="strip">Strip</p></ng-template>
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding: 8px 20px;
    }
    .row {
      display: flex;
      height: 320px;
      margin-top: 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-175);
    }
    main {
      flex: 1;
      padding: 20px;
    }
    p {
      padding: 20px;
    }
    .strip {
      padding: 20px 4px;
      font: var(--type-label);
    }
  `,
})
export class LayoutPage {
  protected readonly rowWidth = signal(1000);
  protected readonly isCollapsed = signal(false);
  protected readonly isFloating = signal(false);
  protected readonly asked = signal<readonly string[]>([]);

  protected note(what: string, value: boolean): void {
    this.asked.update((asked) => [...asked, `${value ? '' : 'not '}${what}`]);
  }
}
