import { Component, computed, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Features } from '@client/core/features/features';
import { Copies } from '@client/core/feedback/copies';
import { DownloadUtils } from '@client/core/files/download-utils';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Save } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';

import '../../composer/enclosures/enclosure-kind';
import { MessageFormatConverter } from '../../format/message-format-converter';
import { MentionNames } from '../../mentions/mention-names';
import { DraftAttachment, attachmentsIn } from '../drafts/draft-attachment';
import { Enclosure } from '../drafts/enclosure';

/** What somebody had begun to write in a chat, as it stood in the composer, and what would have gone out with it. */
export interface Unsent {
  readonly text: string;
  readonly enclosures: readonly Enclosure[];
}

const isWhole = (file: DraftAttachment['file'] | undefined) => file instanceof File;

/** Says that a chat was closed to the person, with what they hadn't sent there yet. */
@Component({
  selector: 'halvio-closed-chat-alert',
  imports: [AlertCardComponent, ButtonNameDirective, ListItemComponent, LoadedComponentComponent],
  template: `
    <vyn-alert-card
      [heading]="heading()"
      [text]="isKept() ? 'You hadn’t sent this yet:' : ''"
      [action]="text() && (copies.isMarked(text()) ? 'Copied!' : 'Copy')"
      (acted)="copies.copy(text())"
      (closed)="close()"
    >
      @if (text()) {
        <blockquote tabindex="0">{{ text() }}</blockquote>
      }
      @if (files().length || others().length) {
        <div class="files" role="group" aria-label="Attached">
          @for (file of files(); track $index) {
            <button vynListItem [icon]="icons.Save" [vynName]="'Save ' + file.name" (click)="save(file)">
              {{ file.name }}
            </button>
          }
          @for (other of others(); track $index) {
            <vyn-loaded-component [inputs]="other.inputs" [load]="other.load" />
          }
        </div>
      }
    </vyn-alert-card>
  `,
  styles: `
    blockquote {
      box-sizing: border-box;
      width: 100%;
      max-height: 160px;
      margin: 0;
      padding: 8px 12px;
      overflow-y: auto;
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
      font: var(--type-text);
      text-align: left;
      white-space: pre-wrap;
      user-select: text;
    }

    .files {
      width: 100%;
      max-height: 144px;
      overflow-y: auto;
    }

    [vynListItem] {
      width: 100%;
      text-align: left;
    }
  `,
  // Hidden below dialogs that cover the page, since it would lie over their buttons. What wasn't sent can wait.
  host: { '[hidden]': 'isKept() && pageCovers().length > 0' },
})
export class ClosedChatAlertComponent extends AlertBaseDirective {
  readonly heading = input.required<string>();
  /** A function, because what an alert gets is logged. */
  readonly unsent = input.required<() => Unsent>();

  private readonly names = inject(MentionNames).current;
  private readonly kinds = inject(Features).at('enclosures');
  protected readonly text = computed(() =>
    MessageFormatConverter.markdownToString(this.unsent()().text, this.names()),
  );
  protected readonly files = computed(() =>
    (attachmentsIn(this.unsent()().enclosures) ?? []).map(({ file }) => file).filter(isWhole),
  );
  /**
   * Enclosures that can't be saved from here: GIFs are still where they came from, and files from before a reload are
   * gone. They are shown, so that the person knows which they were.
   */
  protected readonly others = computed(() =>
    this.unsent()().enclosures.flatMap(({ kind, content }) => {
      const load = this.kinds().find((one) => one.kind === kind)?.load;
      return load && !isWhole((content as Partial<DraftAttachment>).file)
        ? { load, inputs: { content } }
        : [];
    }),
  );
  protected readonly isKept = computed(() => Boolean(this.text() || this.unsent()().enclosures.length));
  protected readonly pageCovers = inject(DialogService).pageCovers;
  protected readonly icons = { Save };
  protected readonly copies = new Copies();

  constructor() {
    super();
    // Nobody who signs in next may read this text.
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.close());
  }

  protected save(file: File): void {
    DownloadUtils.downloadFile(file.name, file);
  }
}
