import { DestroyRef, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';

import type { LinkClickDetail } from '../../format/editor/link-node';
import { ComposerText } from '../composer-text';
import type { ComposerEditor } from '../editor/composer-editor';
import { linkAddress } from '../link-dialog/link-address';
import type { LinkDialogResult } from '../link-dialog/quill-link-dialog.component';
import type { ToolUse } from './composer-toolbar.component';

/**
 * What the tools do with a text, also those that were used before its editor was there. Create it in a field:
 * it uses `inject`.
 */
export class ComposerTools {
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly dialogs = inject(LoadedDialogs);
  private readonly lifetime = inject(DestroyRef);

  constructor(private readonly text: ComposerText) {}

  use({ tool, rectangle }: ToolUse): void {
    this.text.whenReady((editor) => {
      if (tool.format) {
        editor.toggleFormat(tool.format);
      } else if (tool.key === 'emoji') {
        this.toggleEmojiFlyout(editor, rectangle);
      } else if (tool.key === 'mention') {
        editor.insertTrigger('@');
      } else if (tool.key === 'commands') {
        editor.insertTrigger('/');
      } else if (tool.key === 'link') {
        void this.openLinkDialog(editor);
      } else if (tool.key === 'table') {
        editor.insertTable();
      }
    });
  }

  chooseHeading(level: number): void {
    this.text.whenReady((editor) => editor.setHeading(level));
  }

  async openLinkDialog(editor: ComposerEditor, existing?: LinkClickDetail): Promise<void> {
    const data = existing
      ? { url: existing.url, displayText: existing.displayText }
      : { displayText: editor.selectedText() };
    const result = await this.dialogs.ask<LinkDialogResult>(
      () =>
        importAgain(() => import('../link-dialog/quill-link-dialog.component')).then(
          (m) => m.QuillLinkDialogComponent,
        ),
      { data },
    );
    const url = result && linkAddress(result.url);
    if (!url || this.lifetime.destroyed) {
      return;
    }
    const link = { url, displayText: result.displayText.trim() || url };
    if (existing) {
      editor.replaceExistingLink(existing, link);
    } else {
      editor.insertLink(link);
    }
  }

  private toggleEmojiFlyout(editor: ComposerEditor, trigger: DOMRect): void {
    if (this.emojiPanel.panelIsShown()) {
      this.emojiPanel.hideEmojiPanel();
      return;
    }
    const insert = (emoji: Parameters<ComposerEditor['insertEmoji']>[0]) => {
      this.emojiPanel.hideEmojiPanel();
      if (!this.lifetime.destroyed) {
        editor.insertEmoji(emoji);
      }
    };
    this.emojiPanel.showPanel(undefined, undefined, insert, true, trigger);
  }
}
