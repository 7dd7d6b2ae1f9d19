import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { runningCallSize } from '@client/chat/store/calls/running-call';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Headset_Fill, Headset_Outline } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { CurrentCall } from '../current-call';
import { loadCallDock } from '../dock/load-call-dock';
import { loadCallOptions } from './load-call-options';

/** Starts the call of a conversation, joins it, or leads to what can be done about it. */
@Component({
  selector: 'halvio-channel-call',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    LoadedComponentComponent,
    MatTooltip,
    SwapAnimateComponent,
    SwapDirective,
  ],
  template: `
    <vyn-swap-animate [model]="participantCount() > 0 || isIn()">
      <ng-template vynSwap>
        @if (isIn()) {
          <vyn-loaded-component
            [load]="loadCallOptions"
            [inputs]="{ opensDown: true, participantCount: participantCount() }"
          />
        } @else if (participantCount()) {
          <button
            class="vyn-button vyn-tertiary running-call"
            matTooltip="Join Call"
            [icon]="icons.Headset_Fill"
            [attr.aria-busy]="isStarting() || null"
            (pointerenter)="prepare()"
            (click)="startCall()"
          >
            <span class="visually-hidden">Join Call, people in it: </span>{{ participantCount() }}
          </button>
        } @else {
          <button
            class="vyn-button vyn-tertiary"
            vynName="Call"
            [icon]="icons.Headset_Outline"
            [attr.aria-busy]="isStarting() || null"
            (pointerenter)="prepare()"
            (click)="startCall()"
          ></button>
        }
      </ng-template>
    </vyn-swap-animate>
  `,
  styleUrl: './running-call.scss',
})
export class ChannelCallComponent {
  readonly channel = input.required<InternalChat>();

  private readonly store = inject(HalvioFacade);
  private readonly currentCall = inject(CurrentCall);
  protected readonly loadCallOptions = loadCallOptions;
  protected readonly icons = { Headset_Fill, Headset_Outline };

  /** The number of people in the running call; 0 if there is none. */
  protected readonly participantCount = computed(() =>
    runningCallSize(this.channel(), this.store.callSessionMap()),
  );
  /**
   * Whether the person is in the call of this chat. People who were invited to a call are in it without being there by
   * its chat.
   */
  protected readonly isIn = computed(() => {
    const { id, latestHalvioCall } = this.channel();
    const callId = this.currentCall.callId();
    return this.currentCall.callChannelId() === id || (!!callId && callId === latestHalvioCall?.id);
  });
  /** Whether the call is being started. That shows only while another call goes on until this one is open. */
  protected readonly isStarting = signal(false);

  constructor() {
    effect(() => {
      if (this.participantCount()) {
        untracked(() => this.prepare());
      }
    });
  }

  /** Loads the code of calls before the click, as the other people may be waiting. */
  protected prepare(): void {
    Promise.all([this.currentCall.load(), loadCallDock(), loadCallOptions()]).catch(() => undefined);
  }

  protected async startCall(): Promise<void> {
    const { type, memberships = [] } = this.channel();
    const isAlone = type === ChatTypes.Direct && memberships.length === 1;
    this.isStarting.set(true);
    await this.currentCall.startCall(this.channel(), isAlone);
    this.isStarting.set(false);
  }
}
