import { Component, Injector, computed, inject, input, runInInjectionContext } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';

import { Features } from '@client/core/features/features';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InternalChat } from '@common/protocol/chat-records';

import './panel';
import { ChannelContext } from '../../screen-state/conversation/channel-context';

/** The buttons that open the panels of a conversation. */
@Component({
  selector: 'halvio-panel-buttons',
  imports: [ButtonComponent, ButtonNameDirective, RouterLink, RouterLinkActive],
  template: `
    @for (panel of panels(); track panel.path) {
      @if (context.isPrimary) {
        <a
          class="vyn-button vyn-tertiary vyn-aside-trigger"
          routerLinkActive="selected"
          [ariaCurrentWhenActive]="true"
          [vynName]="panel.name"
          [routerLink]="panel.path"
          [icon]="panel.icon"
          [passiveBadge]="panel.hasNews"
        ></a>
      } @else {
        <button
          class="vyn-button vyn-tertiary"
          [class.selected]="context.activePanel() === panel.path"
          [attr.aria-current]="context.activePanel() === panel.path || null"
          [vynName]="panel.name"
          [icon]="panel.icon"
          [passiveBadge]="panel.hasNews"
          (click)="context.openPanel(panel.path)"
        ></button>
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PanelButtonsComponent {
  readonly channel = input.required<InternalChat>();

  protected readonly context = inject(ChannelContext);
  private readonly injector = inject(Injector);
  private readonly all = inject(Features).at('panels');
  protected readonly panels = computed(() =>
    runInInjectionContext(this.injector, () =>
      this.all().flatMap(({ path, button }) =>
        button && (button.isShown?.(this.channel()) ?? true)
          ? { path, name: button.name, icon: button.icon, hasNews: button.hasNews?.(this.channel()) ?? false }
          : [],
      ),
    ),
  );
}
