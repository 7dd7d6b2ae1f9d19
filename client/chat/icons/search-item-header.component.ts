import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Channel, ChannelPrivate, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatTypes } from '@common/protocol/chat-enums';

import { SpaceIconComponent } from './space-icon.component';
import { HalvioDataState } from '../screen-state/halvio-data-state';

/** Where a message is from, in one line: its space and its chat. */
@Component({
  selector: 'halvio-search-item-header',
  imports: [IconComponent, MatTooltip, SpaceIconComponent, TooltipIfClippedDirective],
  template: `
    @if (channel(); as chat) {
      @if (space(); as space) {
        <halvio-space-icon class="x-small-icon" [space]="space" />
        <span class="name" matTooltip vynTooltipIfClipped [tooltip]="space.name">{{ space.name }}</span>
        <span>·</span>
        @if (channelIcon(); as icon) {
          <vyn-icon [class]="'x-small-icon color-preset-' + chat.channelColor" [icon]="icon" />
        }
        <span class="name" matTooltip vynTooltipIfClipped [tooltip]="chat.name">{{ chat.name }}</span>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 4px;
      min-width: 0;
      color: var(--color-text-secondary);
      font: var(--type-label);
      white-space: nowrap;
    }
    .name {
      overflow: hidden;
      text-overflow: ellipsis;
    }
  `,
})
export class SearchItemHeaderComponent {
  readonly spaceId = input.required<string | null | undefined>();
  readonly channelId = input.required<string | undefined>();

  private readonly data = inject(HalvioDataState);

  protected readonly channel = computed(() => this.data.channelMap().get(this.channelId() ?? ''));
  protected readonly space = computed(
    () =>
      this.data.spaceMap().get(this.spaceId() ?? '') ??
      (this.channel()?.type === ChatTypes.Direct ? this.data.spaces().find(({ id }) => !id) : undefined),
  );
  protected readonly channelIcon = computed(() => {
    const type = this.channel()?.type;
    if (type === ChatTypes.Direct) {
      return undefined;
    }
    return type === ChatTypes.Public ? Channel : ChannelPrivate;
  });
}
