import { Component, computed, input } from '@angular/core';

import { FileUtils } from '@client/core/files/file-utils';
import { IconComponent, Link } from '@client/ui-kit/icons';

import { LibraryAttachment } from '../library-store/library-drag';

/** A file of the org's library that goes out with the text as a linked copy. */
@Component({
  selector: 'halvio-library-file-preview',
  imports: [IconComponent],
  template: `
    <vyn-icon [icon]="icons.Link" />
    <div>
      <strong dir="auto">{{ content().fileName }}</strong>
      <span>{{ detail() }}</span>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 10px;
      align-items: center;
      box-sizing: border-box;
      max-width: 256px;
      height: 64px;
      padding: 0 14px 0 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
    }

    div {
      display: grid;
      min-width: 0;
    }

    strong,
    span {
      overflow: hidden;
      font: var(--type-second-line);
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    strong {
      font-weight: 600;
    }

    span {
      color: var(--color-text-secondary);
      font: var(--type-label);
    }
  `,
})
export class LibraryFilePreviewComponent {
  readonly content = input.required<LibraryAttachment>();

  protected readonly icons = { Link };
  protected readonly detail = computed(
    () => `Linked copy · ${FileUtils.formatFileSize(this.content().fileSize)}`,
  );
}
