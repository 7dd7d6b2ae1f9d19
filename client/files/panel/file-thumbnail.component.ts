import { Component, computed, input, signal } from '@angular/core';

import { Icon, IconComponent } from '@client/ui-kit/icons';

/** A small picture of a file, or the icon of its type while there is none. */
@Component({
  selector: 'halvio-file-thumbnail',
  imports: [IconComponent],
  template: `
    @if (picture(); as picture) {
      <img alt="" draggable="false" [src]="picture" (error)="failedSrc.set(picture)" />
    } @else {
      <vyn-icon aria-hidden="true" [icon]="icon()" />
    }
  `,
  styles: `
    :host {
      --vyn-icon-size: 24px;

      display: block;
      width: 24px;
      height: 24px;
    }

    img {
      display: block;
      width: 100%;
      height: 100%;
      border-radius: var(--radius-050);
      outline: 1px solid var(--color-border-muted);
      outline-offset: -1px;
      background: var(--color-background-muted);
      object-fit: cover;
    }
  `,
})
export class FileThumbnailComponent {
  readonly src = input.required<string | null | undefined>();
  readonly icon = input.required<Icon>();

  /** The address that the browser couldn't show. The picture of a new version is tried again. */
  protected readonly failedSrc = signal('');
  protected readonly picture = computed(() => (this.src() === this.failedSrc() ? undefined : this.src()));
}
