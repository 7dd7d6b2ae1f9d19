import {
  AfterContentInit,
  Component,
  DestroyRef,
  ElementRef,
  OnInit,
  ViewEncapsulation,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';

import { DropdownArrow } from '../icons/generated/DropdownArrow';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { SwapAnimateComponent, SwapDirective } from '../motion/swap-animate.component';

export type IconCalloutColor =
  'blue' | 'green' | 'red' | 'yellow' | 'purple' | 'orange' | 'pink' | 'teal' | 'neutral';

interface ButtonBadge {
  badge: string | number | undefined;
  passiveBadge: boolean | undefined;
  badgeColor: 'Critical' | 'Warning';
}

/**
 * The one button. It decorates a native `button` or `a` of the class "vyn-button"; a variant class
 * ("vyn-primary" and so on), a size class ("small-button") and modifiers ("pill-button") choose its look.
 * Change classes with `[class.…]`: a `[class]` binding hides the static class from Angular's matching.
 */
@Component({
  selector: 'button.vyn-button, a.vyn-button',
  imports: [IconComponent, SwapAnimateComponent, SwapDirective],
  templateUrl: './button.component.html',
  styleUrl: './button.component.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.has-icon]': '!!icon()',
    '[class.content-is-icon]': 'contentIsIcon()',
    '[class.has-text]': 'hasText()',
  },
})
export class ButtonComponent implements OnInit, AfterContentInit {
  /** Read once. "button" by default, so that a button in a form submits only where it says so. */
  readonly type = input<'button' | 'submit' | 'reset'>('button');
  readonly icon = input<Icon | ''>();
  /** Where a button has an `aria-label`, that has to contain the badge as well. */
  readonly badge = input<string | number>();
  readonly badgeColor = input<'Critical' | 'Warning'>('Critical');
  /** Shows a dot while there is no badge. */
  readonly passiveBadge = input<boolean>();
  /** Read once: the icons get the class "color-…". */
  readonly color = input<string>();
  readonly iconPresetColorNumber = input<number>();
  /** Says that the content is an icon, so that the button is square. */
  readonly contentIsIcon = input(false);
  readonly iconCalloutColor = input<IconCalloutColor>();
  readonly iconCalloutSize = input<'medium' | 'large' | 'x-large'>();
  readonly fillTextContent = input(false);
  readonly showDownArrow = input(false);

  protected readonly icons = { DropdownArrow };
  protected readonly hasText = signal(false);

  protected readonly badgeModel = computed<ButtonBadge>(() => ({
    badge: this.badge(),
    passiveBadge: this.passiveBadge(),
    badgeColor: this.badgeColor(),
  }));

  /** Most buttons never have a badge, so what draws and animates it is created with the first one. */
  protected readonly hasHadBadge = linkedSignal<boolean, boolean>({
    source: () => Boolean(this.badge() || this.passiveBadge()),
    computation: (hasBadge, before) => hasBadge || Boolean(before?.value),
  });

  protected readonly iconClasses = computed(() => {
    const preset = this.iconPresetColorNumber();
    const calloutColor = this.iconCalloutColor();
    const calloutSize = this.iconCalloutSize();
    return [
      this.colorClass(),
      preset === undefined ? '' : `color-preset-${preset}`,
      calloutColor ? `icon-callout icon-callout-${calloutColor}` : '',
      calloutSize ? `${calloutSize}-callout` : '',
    ]
      .filter(Boolean)
      .join(' ');
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly colorClass = signal('');

  ngOnInit(): void {
    const color = this.color();
    if (color) {
      this.colorClass.set(`color-${color}`);
    }
    if (this.element instanceof HTMLButtonElement) {
      this.element.type = this.type();
    }
  }

  /** Runs before the host's classes are set, so that the button has its final shape from the first frame. */
  ngAfterContentInit(): void {
    const textBox = this.element.querySelector('.text-content');
    if (!textBox) {
      return;
    }
    const detect = () => this.hasText.set(holdsText(textBox));
    detect();
    const observer = new MutationObserver(detect);
    observer.observe(textBox, { childList: true, subtree: true, characterData: true });
    this.destroyRef.onDestroy(() => observer.disconnect());
  }
}

/** A single icon or avatar doesn't count as text, even if its drawing contains some. */
function holdsText(textBox: Element): boolean {
  const only = textBox.children.length === 1 ? textBox.firstElementChild?.tagName : undefined;
  if (only === 'VYN-AVATAR' || only === 'VYN-ICON') {
    return false;
  }
  return !!textBox.textContent?.trim();
}
