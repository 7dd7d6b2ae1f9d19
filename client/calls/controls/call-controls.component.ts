import { CdkTrapFocus } from '@angular/cdk/a11y';
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { CdkConnectedOverlay, ConnectedPosition } from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { OrgUser } from '@client/orgs/users/org-user';
import { ClearOfCardsDirective } from '@client/ui-kit/alerts/clear-of-cards.directive';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import {
  Emoji_Fill,
  Group_Fill,
  Hand_Fill,
  MicrophoneDisabled_Fill,
  Microphone_Fill,
  Overflow,
  ShareScreen_Fill,
  UserAdd_Fill,
  VideoCallDisabled_Fill,
  VideoCall_Fill,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { CallParticipant } from '../port/call-port';
import { elementSize } from '../view/element-size';
import { CallParticipantsMenuComponent } from './call-participants-menu.component';
import { CallPerson } from './participant-rows';

const ABOVE: ConnectedPosition[] = [
  { originX: 'center', originY: 'top', overlayX: 'center', overlayY: 'bottom', offsetY: -8 },
  { originX: 'center', originY: 'bottom', overlayX: 'center', overlayY: 'top', offsetY: 8 },
];

/** The buttons below a call. Where not all have room, a menu holds the rarer ones. */
@Component({
  selector: 'halvio-call-controls',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CallParticipantsMenuComponent,
    CdkConnectedOverlay,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    CdkTrapFocus,
    ClearOfCardsDirective,
    ListItemComponent,
    MatTooltip,
    NgTemplateOutlet,
  ],
  templateUrl: './call-controls.component.html',
  styleUrl: './call-controls.component.scss',
})
export class CallControlsComponent {
  readonly isMicrophoneMuted = input(false);
  readonly isCameraOff = input(false);
  readonly isAudioOnly = input(false);
  readonly isScreenSharing = input(false);
  readonly isHandRaised = input(false);
  readonly users = input.required<readonly OrgUser[]>();
  readonly participants = input.required<readonly CallParticipant[]>();
  readonly isCallInitialized = input.required<boolean>();
  readonly canInvite = input(false);
  readonly canMute = input(true);
  readonly canRemoveVisitors = input(false);

  readonly toggleMicrophone = output();
  readonly toggleCamera = output();
  readonly toggleScreenShare = output();
  readonly leaveCall = output();
  /** Emits the user's id. */
  readonly muteUser = output<string>();
  /** Emits the session's id. */
  readonly pinUser = output<string>();
  readonly unpinUser = output<string>();
  /** Emits the emoji's code. */
  readonly sendReaction = output<string>();
  readonly raiseHand = output();
  readonly addPeople = output();
  readonly removeVisitor = output<CallPerson>();

  private readonly emojiPanel = inject(VynEmojiService);
  protected readonly themes = inject(ThemeService);

  protected readonly icons = { Emoji_Fill, Group_Fill, Hand_Fill, Overflow, ShareScreen_Fill, UserAdd_Fill };
  protected readonly positions = ABOVE;

  private readonly bar = viewChild<ElementRef<HTMLElement>>('bar');
  private readonly fullRow = viewChild<ElementRef<HTMLElement>>('fullRow');
  private readonly participantsButton = viewChild<string, ElementRef<HTMLElement>>('participantsButton', {
    read: ElementRef,
  });
  private readonly overflowButton = viewChild<string, ElementRef<HTMLElement>>('overflowButton', {
    read: ElementRef,
  });
  private readonly available = elementSize(this.bar);
  private readonly needed = elementSize(this.fullRow);

  /**
   * Whether the full row of buttons has no room. It stays in the page all the same, so that its width can be measured.
   * Undefined until then.
   */
  protected readonly isCompact = computed(() => {
    const [available, needed] = [this.available(), this.needed()];
    return available && needed && available.width < needed.width;
  });

  protected readonly arePeopleOpen = signal(false);
  protected readonly peopleOrigin = computed(
    () => (this.isCompact() ? this.overflowButton() : this.participantsButton())?.nativeElement,
  );

  protected readonly camera = computed(() => {
    const isOn = !this.isCameraOff() && this.isCallInitialized();
    return { isOn, icon: isOn ? VideoCall_Fill : VideoCallDisabled_Fill };
  });
  protected readonly microphone = computed(() => {
    const isOn = !this.isMicrophoneMuted() && this.isCallInitialized();
    return { isOn, icon: isOn ? Microphone_Fill : MicrophoneDisabled_Fill };
  });

  showParticipantsMenu(): void {
    this.arePeopleOpen.set(true);
  }

  protected closePeople(): void {
    if (this.arePeopleOpen()) {
      this.arePeopleOpen.set(false);
      this.peopleOrigin()?.focus();
    }
  }

  /** The button toggles the list itself, so a click on it doesn't count as outside. */
  protected closePeopleFromOutside({ target }: MouseEvent): void {
    if (!this.peopleOrigin()?.contains(target as Node)) {
      this.arePeopleOpen.set(false);
    }
  }

  /** Opens the emoji panel beside the click, or where the menu was that has offered it. */
  protected pickReaction(event?: MouseEvent): void {
    this.emojiPanel.showPanel(
      undefined,
      event,
      ({ colons }) => {
        this.sendReaction.emit(colons);
        this.emojiPanel.hideEmojiPanel();
      },
      true,
      event ? undefined : this.overflowButton()?.nativeElement.getBoundingClientRect(),
      this.themes.neutralClass(),
    );
  }
}
