/*
 * Shows a message's files as rows of tiles below a label button, with projected content such as
 * GIFs above them. The layout functions divide the files into rows and fix each tile's size, and
 * the template only passes the results on to the download components. Whether the section is
 * folded is up to the parent: a click merely emits, and nothing changes until `collapsed` does.
 * While folded, the content stays rendered but inert, so it can't take focus.
 */
import { Component, computed, input, output } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { DropdownArrow, IconComponent } from '@client/ui-kit/icons';
import { MessageAttachment } from '@common/protocol/chat-records';

import { filesLabel, inOrder, rowsOf, shownIdOf, tileSizeOf } from './attachment-layout';
import { FileDownloadComponent } from './file-download.component';

/** The files of a message or announcement, below a label that folds them up. */
@Component({
  selector: 'halvio-attachment-section',
  imports: [FileDownloadComponent, IconComponent],
  template: `
    <button type="button" class="label" [attr.aria-expanded]="!collapsed()" (click)="toggleCollapse.emit()">
      <span dir="auto">{{ label() }}</span>
      <vyn-icon class="x-small-icon" [icon]="icons.DropdownArrow" />
    </button>
    <div class="fold" [attr.inert]="collapsed() ? '' : null">
      <div class="rows">
        <ng-content />
        @for (row of rows(); track $index) {
          <ul>
            @for (tile of row; track tile.key) {
              <li [style.width.px]="tile.size.width">
                <halvio-file-download
                  [attachment]="tile.attachment"
                  [channel]="channel()"
                  [displayMode]="tile.mode"
                  [isAnnouncementFile]="isAnnouncementFile()"
                  [messageId]="messageId()"
                  [siblings]="inOrder()"
                  [size]="tile.size"
                />
              </li>
            }
          </ul>
        }
      </div>
    </div>
  `,
  styleUrl: './attachment-section.component.scss',
  host: { '[class.collapsed]': 'collapsed()' },
})
export class AttachmentSectionComponent {
  /**
   * The order doesn't matter, since rows and siblings are sorted by `displayOrder`.
   */
  readonly attachments = input.required<readonly MessageAttachment[]>();
  /** How many GIFs its content shows. */
  readonly gifCount = input(0);
  readonly channel = input<ChatReference>();
  readonly messageId = input<string>();
  readonly isAnnouncementFile = input(false);
  readonly collapsed = input(false);
  readonly toggleCollapse = output();

  protected readonly icons = { DropdownArrow };

  /**
   * GIFs count as files here: two files and one GIF give "3 files", while a single file without
   * GIFs shows its name.
   */
  protected readonly label = computed(() => filesLabel(this.attachments(), this.gifCount()));
  /**
   * Each tile gets the files of the whole message as siblings, not just those of its row.
   */
  protected readonly inOrder = computed(() => inOrder(this.attachments()));
  /**
   * Sizes depend on the row as well as the file. Two pictures of 300 × 100 and 120 × 200 share a
   * row, so both tiles become 240 × 200: the largest sides, capped at 240.
   */
  protected readonly rows = computed(() =>
    rowsOf(this.attachments()).map((row) =>
      row.attachments.map((attachment) => ({
        attachment,
        key: shownIdOf(attachment),
        mode: row.mode,
        size: tileSizeOf(attachment, row),
      })),
    ),
  );
}
