import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  OnInit,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { RouterLink, RouterLinkActive, UrlTree } from '@angular/router';

import { EventUtils } from '@client/core/utils/event-utils';

import { ButtonComponent } from '../button/button.component';
import { Check_Small } from '../icons/generated/Check_Small';
import { Close_Medium } from '../icons/generated/Close_Medium';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { SwapAnimateComponent, SwapDirective } from '../motion/swap-animate.component';

let count = 0;

/** The one row look: entries of navigation, menus, list boxes and plain lists. */
@Component({
  // Every `li` in the template of a component that imports this is a row.
  selector: 'li, [vynListItem]',
  imports: [
    ButtonComponent,
    IconComponent,
    NgTemplateOutlet,
    RouterLink,
    RouterLinkActive,
    SwapAnimateComponent,
    SwapDirective,
  ],
  templateUrl: './list-item.component.html',
  styleUrl: './list-item.component.scss',
  host: {
    '[class.subdued]': 'subdued()',
    '[class.has-icon]': 'hasIcon()',
    '[class.accented]': 'hasBadge()',
    '[class.disabled]': 'isDisabled()',
    '[attr.aria-disabled]': 'isDisabled() || null',
  },
})
export class ListItemComponent implements OnInit {
  readonly icon = input<Icon | ''>('');
  readonly badge = input<number | string>();
  readonly badgeStyle = input<'Notification' | 'Count'>('Notification');
  /** The name of a colour for the icons; read once. */
  readonly iconColor = input<string>();
  readonly iconPresetColorNumber = input<number>();
  readonly routerLink = input<string | readonly unknown[] | UrlTree>('');
  readonly routerLinkActive = input<string | string[]>('');
  readonly href = input('');
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Same as `disabled`, for rows that are also menu items, which read this attribute. */
  readonly cdkMenuItemDisabled = input(false, { transform: booleanAttribute });
  readonly useCheckbox = input(false, { transform: booleanAttribute });
  readonly iconSize = input<'medium' | 'small'>('medium');
  /** Shows a switch. The owner reacts to clicks on the row and sets `toggleChecked`. */
  readonly includeToggle = input(false, { transform: booleanAttribute });
  readonly toggleChecked = input(false, { transform: booleanAttribute });
  readonly includeHideOnHover = input(false, { transform: booleanAttribute });
  readonly subdued = input(false, { transform: booleanAttribute });

  /** Emitted by the hide button. Stop the event if the row's own click must not follow. */
  readonly hide = output<MouseEvent>();

  protected readonly icons = { Check_Small, Close_Medium };
  /** A row that is a link itself needs none inside. */
  protected readonly isLink = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.localName === 'a';
  protected readonly textId = `vyn-list-item-${count++}`;
  protected readonly preventBubble = EventUtils.preventBubble;

  protected readonly hasIcon = computed(() => this.icon() !== '');
  protected readonly hasBadge = computed(() => !!this.badge() && this.badgeStyle() === 'Notification');
  /** Most rows never have a badge, so what draws and animates it is created with the first one. */
  protected readonly hasHadBadge = linkedSignal<boolean, boolean>({
    source: () => Boolean(this.badge()),
    computation: (hasBadge, before) => hasBadge || Boolean(before?.value),
  });
  protected readonly isDisabled = computed(() => this.disabled() || this.cdkMenuItemDisabled());
  protected readonly opensNewWindow = computed(() => this.href().includes('http'));

  private iconColorClass = '';

  protected readonly colorClass = computed(() => {
    const preset = this.iconPresetColorNumber();
    if (this.isDisabled()) {
      return 'disabled';
    }
    return preset === undefined ? this.iconColorClass : `color-preset-${preset}`;
  });

  ngOnInit(): void {
    const color = this.iconColor();
    if (color) {
      this.iconColorClass = `color-${color}`;
    }
  }
}
