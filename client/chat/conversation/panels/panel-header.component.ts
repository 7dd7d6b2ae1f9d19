import { Component, ElementRef, afterNextRender, inject, input, viewChild } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Large, Icon, IconComponent } from '@client/ui-kit/icons';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ViewState } from '../../screen-state/conversation/view-state';

/** The top of a panel beside a conversation, with the way out. Buttons inside it stand behind the name. */
@Component({
  selector: 'halvio-panel-header',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent],
  template: `
    <vyn-icon
      class="icon-callout large-callout icon-callout-neutral color-preset-{{
        view.currentChannel()?.channelColor ?? 0
      }}"
      [icon]="icon()"
    />
    <div class="title">
      <h2 #title tabindex="-1">{{ name() }}</h2>
      <ng-content />
    </div>
    <button
      class="vyn-button vyn-tertiary"
      vynName="Close"
      [icon]="icons.Close_Large"
      (click)="context.closeSidebar()"
    ></button>
  `,
  styles: `
    :host {
      --vyn-icon-size: 20px;

      display: flex;
      flex: none;
      align-items: center;
      gap: 12px;
      min-height: 65px;
      padding: 0 12px 0 16px;
      border-bottom: 1px solid var(--color-border-primary);
    }

    // In a narrow panel the buttons stand under the heading.
    .title {
      flex: 1;
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      min-width: 0;
    }

    h2 {
      flex: 1 0 auto;
      padding-right: 16px;
      font: var(--type-title);
    }
  `,
})
export class PanelHeaderComponent {
  readonly name = input.required<string>();
  readonly icon = input.required<Icon>();

  protected readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  protected readonly icons = { Close_Large };
  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  constructor() {
    // The focus comes here, since the button that opened the panel is far away for the keyboard.
    afterNextRender(() => this.title().nativeElement.focus({ preventScroll: true }));
  }
}
