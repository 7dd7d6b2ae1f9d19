import { Component, ViewEncapsulation, computed, inject, input, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import type { Icon } from './icon';

/** Draws one icon of the set in the colour of the text around it; `icons.scss` sizes and colours it. */
@Component({
  selector: 'vyn-icon',
  template: '<span aria-hidden="true" [innerHTML]="markup()"></span>',
  encapsulation: ViewEncapsulation.None,
})
export class IconComponent {
  readonly icon = input<Icon | '' | undefined>('');

  private readonly sanitizer = inject(DomSanitizer);
  private readonly given = signal<Icon | ''>('');

  protected readonly markup = computed(() =>
    this.sanitizer.bypassSecurityTrustHtml(this.icon() || this.given()),
  );

  /** Sets the icon of a component that is created in code, without bound inputs. */
  setIcon(icon: Icon): void {
    this.given.set(icon);
  }
}
