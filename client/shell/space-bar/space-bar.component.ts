import { CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition } from '@angular/cdk/overlay';
import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { asideHolder } from '@client/ui-kit/aside/aside-holder';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Overflow } from '@client/ui-kit/icons';

import { KeepScrollDirective } from '../left-bar/keep-scroll.directive';
import { SpaceMenuComponent } from './space-menu.component';

/** A button counts as hidden if less than this part of it is in view. */
const VISIBLE_PART = 0.7;
const ABOVE: ConnectedPosition[] = [
  { originX: 'center', originY: 'top', overlayX: 'center', overlayY: 'bottom', offsetY: -8 },
];

/** The person's spaces as a strip of buttons, and a menu for everything about them. */
@Component({
  selector: 'halvio-space-bar',
  imports: [
    ButtonComponent,
    CdkMenuTrigger,
    KeepScrollDirective,
    MatTooltip,
    SpaceIconComponent,
    SpaceMenuComponent,
  ],
  templateUrl: './space-bar.component.html',
  styleUrl: './space-bar.component.scss',
})
export class SpaceBarComponent {
  protected readonly data = inject(HalvioDataState);
  protected readonly holdAside = asideHolder();
  protected readonly icons = { Overflow };
  protected readonly above = ABOVE;

  private readonly strip = viewChild<ElementRef<HTMLElement>>('strip');
  private readonly buttons = viewChildren<string, ElementRef<HTMLElement>>('space', { read: ElementRef });

  private readonly hiddenIds = signal<ReadonlySet<string>>(new Set());
  /** The unread messages in spaces that are scrolled out of view. */
  protected readonly hiddenUnreads = computed(() => {
    const hidden = this.data.spaces().filter(({ id }) => this.hiddenIds().has(id ?? ''));
    return {
      mentions: hidden.reduce((sum, { mentionCount }) => sum + mentionCount, 0),
      messages: hidden.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
    };
  });

  constructor() {
    effect((onCleanup) => {
      const root = this.strip()?.nativeElement;
      const buttons = this.buttons();
      if (root) {
        const observer = new IntersectionObserver((entries) => this.noteHidden(entries), {
          root,
          threshold: VISIBLE_PART,
        });
        this.hiddenIds.set(new Set());
        buttons.forEach(({ nativeElement }) => observer.observe(nativeElement));
        onCleanup(() => observer.disconnect());
      }
    });
    effect((onCleanup) => {
      const id = this.data.currentSpaceId();
      const button = this.buttons().find(
        ({ nativeElement }) => nativeElement.id === (id ?? ''),
      )?.nativeElement;
      if (button) {
        // Runs at once, and again when a collapsed bar opens, since the current space may have changed in between.
        const observer = new ResizeObserver(() =>
          button.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'center' }),
        );
        observer.observe(button);
        onCleanup(() => observer.disconnect());
      }
    });
  }

  protected labelOf({ name, mentionCount, unreadCount }: ViewSpace): string {
    if (mentionCount) {
      return `${name}, ${mentionCount} new mention${mentionCount === 1 ? '' : 's'}`;
    }
    return unreadCount ? `${name}, unread` : name;
  }

  private noteHidden(entries: readonly IntersectionObserverEntry[]): void {
    this.hiddenIds.update((ids) => {
      const hidden = new Set(ids);
      for (const { target, intersectionRatio } of entries) {
        if (intersectionRatio >= VISIBLE_PART) {
          hidden.delete(target.id);
        } else {
          hidden.add(target.id);
        }
      }
      return hidden;
    });
  }
}
