import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, ElementRef, afterRenderEffect, computed, inject, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Chevron_Right, Folder_Fill, IconComponent, Lock_Fill } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { describeAccessSummary } from '../access/access-phrases';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { crumbTarget, foldedCount } from './breadcrumbs';
import { DropTargetDirective } from './drop-target.directive';

/** The way from the root to the current folder. The folders that have no room go into a menu. */
@Component({
  selector: 'halvio-library-breadcrumbs',
  imports: [
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    DropTargetDirective,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './library-breadcrumbs.component.html',
  styleUrl: './library-breadcrumbs.component.scss',
})
export class LibraryBreadcrumbsComponent {
  protected readonly library = inject(OrgLibraryFacade);
  protected readonly icons = { Chevron_Right, Folder_Fill, Lock_Fill };

  protected readonly trail = computed(() =>
    [
      { id: null, name: 'Org Library' },
      ...this.library.currentPath(),
      // The name may still be on its way, but the way back is there.
      { id: this.library.currentFolderId(), name: this.library.currentFolder()?.name ?? '' },
    ].map((crumb, index, trail) => ({ ...crumb, target: crumbTarget(trail, index) })),
  );
  private readonly wantedFolds = signal(0);
  /** How many crumbs after the root are in the menu. */
  protected readonly folds = computed(() =>
    Math.min(this.wantedFolds(), Math.max(0, this.trail().length - 2)),
  );
  protected readonly folded = computed(() => this.trail().slice(1, 1 + this.folds()));
  protected readonly lockTooltip = computed(() =>
    describeAccessSummary(this.library.currentFolder()?.accessSummary),
  );

  private readonly shown = viewChild.required<ElementRef<HTMLElement>>('shown');
  /** Has every crumb at its natural width, so that measuring doesn't change what is shown. */
  private readonly measure = viewChild.required<ElementRef<HTMLElement>>('measure');

  constructor() {
    afterRenderEffect((onCleanup) => {
      const [shown, measure] = [this.shown().nativeElement, this.measure().nativeElement];
      const observer = new ResizeObserver(() => this.fit(shown, measure));
      observer.observe(shown);
      observer.observe(measure);
      onCleanup(() => observer.disconnect());
    });
  }

  private fit(shown: HTMLElement, measure: HTMLElement): void {
    const [separator = 0, more = 0, ...crumbs] = [...measure.children].map(
      (child) => child.getBoundingClientRect().width,
    );
    this.wantedFolds.set(foldedCount({ crumbs, more, separator }, shown.clientWidth));
  }
}
