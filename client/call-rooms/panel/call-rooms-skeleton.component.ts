import { Component } from '@angular/core';

/** Shows in the place of the rooms while they load. */
@Component({
  selector: 'halvio-call-rooms-skeleton',
  template: `
    <span class="visually-hidden">Loading call rooms</span>
    @for (width of [60, 44, 72, 52]; track $index) {
      <div>
        <i class="chip"></i>
        <span><i [style.width.%]="width"></i><i class="second"></i></span>
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 4px;
      padding: 16px;
    }

    div {
      display: grid;
      grid-template-columns: 36px 1fr;
      gap: 12px;
      align-items: center;
      height: 56px;
    }

    .chip {
      height: 36px;
      border-radius: var(--radius-100);
    }

    .second {
      width: 96px;
      margin-top: 10px;
    }
  `,
  host: { class: 'skeleton', role: 'status' },
})
export class CallRoomsSkeletonComponent {}
