/*
 * Shows the channel's icon as a button and opens a colour grid in an overlay next to it. The
 * signal `isOpen` drives both the overlay and the button's expanded state. Choosing a colour
 * writes it to the two-way `selectedColor` and closes the overlay; storing it is left to the
 * parent. Much of the rest concerns focus: it moves into the grid on opening and returns to the
 * button on closing, except after a click elsewhere.
 */
import { CdkConnectedOverlay, CdkOverlayOrigin, ConnectedPosition } from '@angular/cdk/overlay';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChoiceGridComponent } from '@client/ui-kit/choice-grid/choice-grid.component';
import { Channel, ChannelPrivate } from '@client/ui-kit/icons';
import { PresetColorNames } from '@client/ui-kit/theme/preset-color-names';
import { ChatTypes } from '@common/protocol/chat-enums';

import { COLOR_CHOICES } from './color-choices';

/**
 * Tried in this order: 4 pixels below the button, or above it where there is no room below.
 */
const POSITIONS: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top', offsetY: 4 },
  { originX: 'start', originY: 'top', overlayX: 'start', overlayY: 'bottom', offsetY: -4 },
];

/** The channel's icon as a button that offers its colours. */
@Component({
  selector: 'halvio-channel-icon-color-picker',
  imports: [ButtonComponent, CdkConnectedOverlay, CdkOverlayOrigin, ChoiceGridComponent],
  template: `
    <button
      #button
      class="vyn-button vyn-muted"
      cdkOverlayOrigin
      #origin="cdkOverlayOrigin"
      aria-haspopup="true"
      [attr.aria-label]="'Icon color: ' + colorName()"
      [attr.aria-expanded]="isOpen()"
      [disabled]="!canEdit()"
      [icon]="icon()"
      [iconPresetColorNumber]="selectedColor()"
      (click)="isOpen() ? close() : open()"
    ></button>
    <ng-template
      cdkConnectedOverlay
      [cdkConnectedOverlayOrigin]="origin"
      [cdkConnectedOverlayOpen]="isOpen()"
      [cdkConnectedOverlayPositions]="positions"
      (overlayOutsideClick)="closeFromOutside($event)"
      (detach)="close()"
    >
      <menu
        class="vyn-menu"
        role="group"
        aria-label="Select a color"
        animate.enter="menu-enter"
        (keydown.tab)="close()"
        (keydown.shift.tab)="close()"
      >
        <span class="menu-label">Select a color</span>
        <vyn-choice-grid
          label="Colors"
          [choices]="colors"
          [selected]="selectedColor()"
          (selectedChange)="choose($event)"
        />
      </menu>
    </ng-template>
  `,
  styles: `
    .vyn-menu {
      width: 192px;
    }
    vyn-choice-grid {
      padding: 2px 6px 6px;
    }
  `,
})
export class ChannelIconColorPickerComponent {
  readonly selectedColor = model.required<number>();
  readonly channelType = input.required<ChatTypes>();
  readonly canEdit = input.required<boolean>();

  protected readonly colors = COLOR_CHOICES;
  protected readonly positions = POSITIONS;
  protected readonly isOpen = signal(false);
  /**
   * Types other than public share the private icon.
   */
  protected readonly icon = computed(() =>
    this.channelType() === ChatTypes.Public ? Channel : ChannelPrivate,
  );
  /**
   * The colour number is an index into the names; one beyond the list gives an empty name.
   */
  protected readonly colorName = computed(() => PresetColorNames[this.selectedColor()] ?? '');

  /**
   * Focusing and `contains` need the element itself; without `read` the query would return a
   * component placed on it.
   */
  private readonly button = viewChild.required<string, ElementRef<HTMLElement>>('button', {
    read: ElementRef,
  });
  /**
   * The grid is inside the overlay's template, so this is undefined while the picker is closed.
   */
  private readonly grid = viewChild(ChoiceGridComponent);
  private readonly injector = inject(Injector);

  protected open(): void {
    this.isOpen.set(true);
    // The grid exists only after the next rendering. The injector is passed because a click
    // handler runs outside any injection context.
    afterNextRender(() => this.grid()?.focus(), { injector: this.injector });
  }

  /** The Tab key goes on from the button: the picker itself lies at the end of the page, behind any dialog. */
  protected close(): void {
    // Closing detaches the overlay, which can call this method again. The check makes that second
    // call do nothing, and after a click outside it keeps the button from taking the focus back.
    if (this.isOpen()) {
      this.isOpen.set(false);
      this.button().nativeElement.focus();
    }
  }

  protected choose(color: number): void {
    this.selectedColor.set(color);
    this.close();
  }

  /** The button toggles the picker itself, so a click on it doesn't count as outside. */
  protected closeFromOutside({ target }: MouseEvent): void {
    if (!this.button().nativeElement.contains(target as Node)) {
      // Leaves the focus alone, since the click may have put it on something else.
      this.isOpen.set(false);
    }
  }
}
