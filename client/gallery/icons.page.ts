import { Component, signal } from '@angular/core';

import { Icon, IconComponent } from '@client/ui-kit/icons';
import * as icons from '@client/ui-kit/icons/generated';

const SIZES = ['x-small-icon', 'small-icon', ''];

/** The whole set by name at 16, 20 and 24 px. */
@Component({
  selector: 'gallery-icons',
  imports: [IconComponent],
  template: `
    <h1>Icons</h1>
    <label><input type="checkbox" (change)="dark.set(!dark())" /> Dark</label>
    <ul [class.dark]="dark()">
      @for (entry of entries; track entry.name) {
        <li>
          @for (size of sizes; track size) {
            <vyn-icon [class]="size" [icon]="entry.icon" />
          }
          <span>{{ entry.name }}</span>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 20px;
    }
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(270px, 1fr));
      margin: 0 -20px;
      padding: 20px;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      gap: 12px;
      height: 36px;
    }
    span {
      font-size: 12px;
    }
    .dark {
      color: #e9e8e4;
      background: #2b2b28;
    }
  `,
})
export class IconsPage {
  protected readonly sizes = SIZES;
  protected readonly dark = signal(false);
  protected readonly entries = Object.entries(icons as Record<string, Icon>).map(([name, icon]) => ({
    name,
    icon,
  }));
}
