/*
 * Turns the status of a library entry into one of three views: a notice that access is missing, a
 * notice that the file was deleted, or the path of the file in the library. The path is a button
 * if library actions are available at that moment, and plain bold text if not. A click passes the
 * last folder of the entry to those actions.
 */
import { Component, computed, inject, input } from '@angular/core';

import { Delete_Outline, IconComponent, Link, Lock_Outline } from '@client/ui-kit/icons';
import { LibraryFileEntry } from '@common/protocol/library-records';

import { lastFolderId, libraryPathLabel } from '../library-store/library-entries';
import { LinkedCopyActions } from '../library-store/linked-copy-actions';

/** Says where a file of the org's library lies, or why it can't be seen. */
@Component({
  selector: 'halvio-linked-copy',
  imports: [IconComponent],
  template: `
    @switch (entry().status) {
      @case ('NoAccess') {
        <p><vyn-icon [icon]="icons.Lock_Outline" /> You don't have access to this file</p>
      }
      @case ('Deleted') {
        <p><vyn-icon [icon]="icons.Delete_Outline" /> This file was deleted</p>
      }
      @default {
        <vyn-icon class="x-small-icon" [icon]="icons.Link" />
        <span class="cdk-visually-hidden">Linked to</span>
        @if (actions()) {
          <button type="button" (click)="openInLibrary()">{{ path() }}</button>
        } @else {
          <strong>{{ path() }}</strong>
        }
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 4px;
      align-items: center;
      height: 22px;
      color: var(--color-text-secondary);
      font: var(--type-label);
    }

    :host:has(p) {
      height: auto;
    }

    p {
      display: flex;
      gap: 12px;
      align-items: center;
      box-sizing: border-box;
      width: 256px;
      max-width: 100%;
      height: 64px;
      margin: 0;
      padding: 0 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
    }

    button,
    strong {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    button:hover {
      text-decoration: underline;
    }
  `,
})
export class LinkedCopyComponent {
  /**
   * A status other than `NoAccess` and `Deleted` falls to the default case and shows the path.
   */
  readonly entry = input.required<LibraryFileEntry>();

  protected readonly icons = { Delete_Outline, Link, Lock_Outline };
  protected readonly actions = inject(LinkedCopyActions).actions;
  /**
   * Read only in the default case of the template, so no label is worked out for an entry that is
   * deleted or out of reach.
   */
  protected readonly path = computed(() => libraryPathLabel(this.entry()));

  /**
   * The actions are read again at the time of the click, and nothing happens if there are none by
   * then.
   */
  protected openInLibrary(): void {
    this.actions()?.openInLibrary(lastFolderId(this.entry()));
  }
}
