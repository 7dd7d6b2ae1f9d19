import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { Component, ElementRef, computed, inject, input, output, signal, viewChild } from '@angular/core';

import { Image_Outline, Plus, Reset, Subtract } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { FileControlsComponent } from '../pdf/file-controls.component';
import { keepPlace } from '../pdf/keep-place';
import { Zoom } from '../pdf/zoom';
import { DragToScrollDirective } from './drag-to-scroll.directive';

const DOUBLE_CLICK_SCALE = 1.5;

/** Shows an image fitted to the available space, with zoom, panning and a context menu. */
@Component({
  selector: 'halvio-image-viewer',
  imports: [
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    DragToScrollDirective,
    FileControlsComponent,
    ListItemComponent,
    MenuFocusDirective,
  ],
  templateUrl: './image-viewer.component.html',
  styleUrl: './image-viewer.component.scss',
})
export class ImageViewerComponent {
  readonly src = input.required<string>();
  readonly fileId = input.required<string>();
  readonly name = input.required<string>();
  /** Emits when the browser can't read the image. */
  readonly broken = output();

  protected readonly files = inject(HalvioFilesFacade);
  protected readonly zoom = new Zoom();
  protected readonly icons = { Image_Outline, Plus, Reset, Subtract };

  private readonly viewport = viewChild.required<ElementRef<HTMLElement>>('viewport');
  /** The width at which the whole image fits; undefined until the image is loaded. */
  private readonly fittingWidth = signal<number | undefined>(undefined);
  protected readonly width = computed(() => Math.floor((this.fittingWidth() ?? 0) * this.zoom.scale()));

  constructor() {
    keepPlace(() => this.viewport().nativeElement, this.zoom.scale);
  }

  protected fit({ naturalWidth, naturalHeight }: HTMLImageElement): void {
    const { clientWidth, clientHeight } = this.viewport().nativeElement;
    // Vector images may have no natural size.
    const [width, height] = [naturalWidth || 1, naturalHeight || 1];
    this.fittingWidth.set(width * Math.min(clientWidth / width, clientHeight / height));
  }

  protected jumpZoom(): void {
    this.zoom.set(this.zoom.scale() === 1 ? DOUBLE_CLICK_SCALE : 1);
  }
}
