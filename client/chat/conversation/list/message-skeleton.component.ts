import { Component } from '@angular/core';

/** Widths of a name and of the lines of a text, in percent. */
const TEXTS = [[62], [78, 44], [36], [70, 82, 25], [54], [74, 30], [48], [66, 58]] as const;

/** Stands where messages will be while they load; most are there before anybody sees it. */
@Component({
  selector: 'halvio-message-skeleton',
  template: `
    <span class="visually-hidden">Loading messages</span>
    @for (lines of texts; track $index) {
      <div class="message">
        <i class="face"></i>
        <div class="column">
          <i class="name"></i>
          @for (width of lines; track $index) {
            <i [style.width.%]="width"></i>
          }
        </div>
      </div>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      justify-content: flex-end;
      gap: 24px;
      overflow: hidden;
    }

    .message {
      display: flex;
      flex: none;
      gap: 12px;
    }

    .column {
      flex: 1;
      max-width: 760px;
    }

    i {
      margin: 10px 0;
    }

    .face {
      width: 36px;
      height: 36px;
      margin: 0;
      border-radius: 50%;
    }

    .name {
      width: 96px;
      margin-top: 5px;
    }
  `,
  host: { class: 'skeleton', role: 'status' },
})
export class MessageSkeletonComponent {
  protected readonly texts = TEXTS;
}
