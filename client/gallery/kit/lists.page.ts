import { CdkDrag } from '@angular/cdk/drag-drop';
import { Component, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Bullhorn_Fill, Channel, ChannelPrivate, Search, Todos_Fill } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';
import { DraggableWindowDirective } from '@client/ui-kit/scroll/draggable-window.directive';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';

/** Rows in every state, and what scrolls, watches and floats. */
@Component({
  selector: 'gallery-lists',
  imports: [
    AutoScrollDirective,
    ButtonComponent,
    CdkDrag,
    DraggableWindowDirective,
    InViewportDirective,
    ListItemComponent,
    MatTooltip,
    ScrollIsNearEdgeDirective,
    TooltipIfClippedDirective,
  ],
  templateUrl: './lists.page.html',
  styleUrls: ['../examples.scss', './lists.page.scss'],
  host: { role: 'main' },
})
export class ListsPage {
  protected readonly icons = { Bullhorn_Fill, Channel, ChannelPrivate, Search, Todos_Fill };
  protected readonly longName = 'people-who-look-after-the-release-notes-and-the-announcements';

  protected readonly chosen = signal('channels');
  protected readonly muted = signal(false);
  protected readonly hidden = signal(false);

  protected readonly messages = signal(Array.from({ length: 12 }, (_, index) => `Message ${index + 1}`));
  protected readonly follows = signal(true);
  protected readonly sawEnd = signal(false);
  protected readonly isSmall = signal(false);
  protected readonly edges = signal<Record<'top' | 'bottom', number>>({ top: 0, bottom: 0 });

  protected addMessage(): void {
    this.messages.update((messages) => [...messages, `Message ${messages.length + 1}`]);
  }

  protected count(edge: 'top' | 'bottom'): void {
    this.edges.update((edges) => ({ ...edges, [edge]: edges[edge] + 1 }));
  }
}
