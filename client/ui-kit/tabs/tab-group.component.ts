import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  input,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Icon } from '../icons/icon';
import { ListItemComponent } from '../list-item/list-item.component';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';

export interface Tab {
  /** Identifies the tab; also the id of its element. */
  alias: string;
  label: string;
  icon?: Icon;
}

/** A strip of tabs whose highlight slides to the chosen one; the parent decides which one that is. */
@Component({
  selector: 'vyn-tab-group',
  imports: [ListItemComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './tab-group.component.html',
  styleUrl: './tab-group.component.scss',
})
export class TabGroupComponent {
  readonly tabs = input.required<readonly Tab[]>();
  readonly selectedTab = input.required<string>();
  readonly orientation = input<'horizontal' | 'vertical'>('horizontal');
  readonly goTo = output<string>();

  protected readonly isVertical = computed(() => this.orientation() === 'vertical');
  /** The tab that the Tab key reaches; the arrow keys lead to the others. */
  protected readonly reachable = computed(() => {
    const aliases = this.tabs().map((tab) => tab.alias);
    return aliases.includes(this.selectedTab()) ? this.selectedTab() : aliases[0];
  });

  private readonly items = viewChildren<string, ElementRef<HTMLElement>>('tab', { read: ElementRef });
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');
  private readonly measurement = signal(0);

  protected readonly highlight = computed(() => {
    this.measurement();
    const tab = this.items().find((item) => item.nativeElement.id === this.selectedTab())?.nativeElement;
    return (
      tab && { left: tab.offsetLeft, top: tab.offsetTop, width: tab.clientWidth, height: tab.clientHeight }
    );
  });

  constructor() {
    // Any tab that changes its size moves those after it.
    effect((onCleanup) => {
      const observer = new ResizeObserver(() => this.measurement.update((count) => count + 1));
      for (const item of this.items()) {
        observer.observe(item.nativeElement);
      }
      onCleanup(() => observer.disconnect());
    });
    afterRenderEffect(() => {
      const chosen = this.highlight();
      const strip = this.strip().nativeElement;
      if (chosen && strip.scrollWidth > strip.clientWidth) {
        strip.scrollTo({ left: chosen.left - (strip.clientWidth - chosen.width) / 2, behavior: 'smooth' });
      }
    });
  }

  protected onKeydown(event: KeyboardEvent, index: number): void {
    const items = this.items();
    const [previous, next] = this.isVertical() ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight'];
    const target = {
      [previous]: (index - 1 + items.length) % items.length,
      [next]: (index + 1) % items.length,
      Home: 0,
      End: items.length - 1,
    }[event.key];
    if (target !== undefined) {
      items[target]?.nativeElement.focus();
    } else if (event.key === 'Enter' || event.key === ' ') {
      this.goTo.emit(this.tabs()[index]?.alias ?? '');
    } else {
      return;
    }
    event.preventDefault();
  }
}
