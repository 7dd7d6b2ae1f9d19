import { Component, computed, signal } from '@angular/core';

import { Icon, IconComponent } from '@client/ui-kit/icons';
import * as icons from '@client/ui-kit/icons/generated';

/** The whole set by name at 16, 20 and 24 px. */
@Component({
  selector: 'gallery-icons',
  imports: [IconComponent],
  template: `
    <h1>{{ found().length }} icons</h1>
    <input type="search" aria-label="Find an icon" placeholder="Find an icon" (input)="find($event)" />
    <ul>
      @for (entry of found(); track entry.name) {
        <li>
          <vyn-icon class="x-small-icon" [icon]="entry.icon" />
          <vyn-icon class="small-icon" [icon]="entry.icon" />
          <vyn-icon [icon]="entry.icon" />
          {{ entry.name }}
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 20px 20px;
    }

    h1 {
      margin: 0 0 8px;
    }

    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(260px, 1fr));
      margin: 12px 0 0;
      padding: 0;
      list-style: none;
    }

    li {
      display: flex;
      align-items: center;
      gap: 10px;
      height: 36px;
      overflow: hidden;
      font-size: 12px;
      white-space: nowrap;
    }
  `,
})
export class IconsPage {
  private readonly entries = Object.entries<Icon>(icons).map(([name, icon]) => ({ name, icon }));
  private readonly query = signal('');

  protected readonly found = computed(() => {
    const query = this.query().toLowerCase();
    return this.entries.filter(({ name }) => name.toLowerCase().includes(query));
  });

  protected find(event: Event): void {
    this.query.set((event.target as HTMLInputElement).value);
  }
}
