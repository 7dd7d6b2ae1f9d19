import { Component } from '@angular/core';

/** Shows in the place of the entries while they load. */
@Component({
  selector: 'halvio-activity-skeleton',
  template: `
    <span class="visually-hidden">Loading activity</span>
    @for (width of [82, 64, 90, 48, 76, 58]; track $index) {
      <div>
        <i class="place"></i>
        <i class="face"></i>
        <span><i class="name"></i><i [style.width.%]="width"></i></span>
      </div>
    }
  `,
  styles: `
    :host {
      overflow: hidden;
      border-top: 1px solid var(--color-border-primary);
    }

    div {
      display: grid;
      grid-template-columns: 36px 1fr;
      gap: 10px 12px;
      box-sizing: border-box;
      height: 112px;
      padding: 14px 20px;
    }

    .place {
      grid-column: 1 / -1;
      width: 160px;
    }

    .face {
      height: 36px;
      border-radius: 50%;
    }

    .name {
      width: 96px;
      margin: 5px 0 10px;
    }
  `,
  host: { class: 'skeleton', role: 'status' },
})
export class ActivitySkeletonComponent {}
