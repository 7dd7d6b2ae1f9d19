import {
  Component,
  DOCUMENT,
  ElementRef,
  afterRenderEffect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';

import { ButtonNameDirective } from '../button/button-name.directive';
import { ButtonComponent } from '../button/button.component';
import { Close_Large } from '../icons/generated/Close_Large';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';

/** The head of a panel at the right of the window. The panel's own buttons stand before the one that closes it. */
@Component({
  selector: 'vyn-panel-header',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent],
  template: `
    <div class="title">
      <h2 #title tabindex="-1">{{ name() }}</h2>
      <vyn-icon
        aria-hidden="true"
        [class]="'icon-callout large-callout icon-callout-' + tint()"
        [icon]="icon()"
      />
    </div>
    <ng-content />
    <span class="divider"></span>
    <button
      class="vyn-button vyn-tertiary"
      [vynName]="'Close ' + name()"
      [icon]="icons.Close_Large"
      (click)="closed.emit()"
    ></button>
  `,
  styles: `
    :host {
      --vyn-icon-size: 20px;

      display: flex;
      flex: none;
      gap: 4px;
      align-items: center;
      min-height: 65px;
      padding: 0 12px 0 16px;
      border-bottom: 1px solid var(--color-border-primary);
    }

    // Where the icon has no room before the name, it wraps to a second line, which doesn't show.
    .title {
      display: flex;
      flex: 1;
      flex-flow: row-reverse wrap;
      column-gap: 12px;
      justify-content: flex-end;
      min-width: 0;
      height: 40px;
      overflow: hidden;
    }

    h2 {
      overflow: hidden;
      line-height: 40px;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .divider {
      width: 1px;
      height: 20px;
      margin: 0 4px;
      background: var(--color-border-primary);
    }

    // There is nothing to divide without buttons of the panel.
    .title + .divider {
      display: none;
    }
  `,
})
export class PanelHeaderComponent {
  readonly name = input.required<string>();
  readonly icon = input.required<Icon>();
  readonly tint = input<'blue' | 'green'>('blue');
  /** What had the focus when a key opened the panel. A new record leads the focus here again. */
  readonly openedFrom = input<{ readonly focused: Element | null }>();
  readonly closed = output();

  protected readonly icons = { Close_Large };
  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  constructor() {
    const document = inject(DOCUMENT);
    // What opens the panel is far away for the keyboard. A panel that is open from the start takes no focus.
    afterRenderEffect(() => {
      const [{ activeElement }, openedFrom] = [document, this.openedFrom()];
      if (activeElement?.matches('.vyn-aside-trigger') || activeElement === openedFrom?.focused) {
        this.title().nativeElement.focus({ preventScroll: true });
      }
    });
  }
}
