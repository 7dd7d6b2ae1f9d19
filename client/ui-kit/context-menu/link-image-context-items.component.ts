import { CdkMenuItem } from '@angular/cdk/menu';
import { Component, inject, viewChildren } from '@angular/core';

import { Image_Outline } from '../icons/generated/Image_Outline';
import { Link } from '../icons/generated/Link';
import { ListItemComponent } from '../list-item/list-item.component';
import { joinMenu } from '../menu/join-menu';
import { LinkImageService } from './link-image.service';

/** The entries for a link or an image under the pointer, within a menu. */
@Component({
  selector: 'halvio-link-image-context-items',
  imports: [CdkMenuItem, ListItemComponent],
  template: `
    @if (service.data(); as data) {
      @if (data.linkURL) {
        <li
          cdkMenuItem
          data-pw="ctx-copy-link"
          [icon]="icons.Link"
          (cdkMenuItemTriggered)="service.copyLink()"
        >
          Copy Link
        </li>
      }
      @if (data.srcURL) {
        <li
          cdkMenuItem
          data-pw="ctx-copy-image"
          [icon]="icons.Image_Outline"
          (cdkMenuItemTriggered)="service.copyImage()"
        >
          Copy Image
        </li>
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class LinkImageContextItemsComponent {
  protected readonly service = inject(LinkImageService);
  protected readonly icons = { Image_Outline, Link };

  private readonly items = viewChildren(CdkMenuItem);

  constructor() {
    joinMenu(this.items);
  }
}
