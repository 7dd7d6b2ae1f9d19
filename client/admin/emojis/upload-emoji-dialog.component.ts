import { Component, computed, inject, signal } from '@angular/core';
import { FormField, disabled, form, validate } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { dataUrlOf } from '@client/core/utils/web/data-url';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { IconComponent, Image_Fill } from '@client/ui-kit/icons';
import { CustomEmojiRecord } from '@common/protocol/emoji-records';

import { imageProblem } from './emoji-image';
import { keywordsOf, nameProblem } from './emoji-name';

const RULE = 'Lowercase letters, numbers, underscores, and hyphens only (2-50 chars)';

/** Uploads an emoji, or renames the one in the dialog's data. */
@Component({
  selector: 'halvio-upload-emoji-dialog',
  imports: [
    ButtonComponent,
    DialogComponent,
    FocusOnShowDirective,
    FormField,
    IconComponent,
    InputFieldDirective,
  ],
  templateUrl: './upload-emoji-dialog.component.html',
  styleUrl: './upload-emoji-dialog.component.scss',
})
export class UploadEmojiDialogComponent {
  protected readonly emoji = inject<{ emoji?: CustomEmojiRecord } | null>(MAT_DIALOG_DATA)?.emoji;
  private readonly emojis = inject(CustomEmojisFacade);
  private readonly standard = inject(EmojiSearchService);
  protected readonly action = new ClosingAction();
  protected readonly icons = { Image_Fill };

  private readonly values = signal({
    name: this.emoji?.name ?? '',
    keywords: (this.emoji?.keywords ?? []).join(', '),
  });
  protected readonly fields = form(this.values, (path) => {
    disabled(path, () => !this.emojis.canManageEmojis());
    validate(path.name, ({ value }) => {
      const kind = nameProblem(
        value(),
        (name) => this.standard.getEmojiByName(`:${name}:`) !== undefined,
        (name) => name !== this.emoji?.name && this.emojis.packEmojis().some((one) => one.name === name),
      );
      return kind && { kind };
    });
  });
  protected readonly rule = RULE;
  protected readonly nameErrors = {
    pattern: RULE,
    standard: 'Everybody has an emoji of this name already. Please choose another name.',
    taken: 'Your organization has an emoji of this name already. Please choose another name.',
  };

  private chosen: File | undefined;
  protected readonly image = signal<string | undefined>(undefined);
  protected readonly error = signal('');
  protected readonly canSave = computed(
    () =>
      this.emojis.canManageEmojis() &&
      this.fields.name().valid() &&
      (this.emoji !== undefined || this.image() !== undefined),
  );

  /** A file that can't be used leaves the image as it was. */
  protected async choose(file: File | undefined): Promise<void> {
    if (!file) {
      return;
    }
    const problem = imageProblem(file);
    this.error.set(problem ?? '');
    if (problem) {
      return;
    }
    this.chosen = file;
    const image = await dataUrlOf(file).catch(() => undefined);
    // Somebody may have chosen another file meanwhile.
    if (this.chosen !== file) {
      return;
    }
    if (image) {
      this.image.set(image);
    } else {
      this.error.set("The file couldn't be read. Please choose it again.");
    }
  }

  protected remove(): void {
    this.chosen = undefined;
    this.image.set(undefined);
  }

  protected save(): void {
    if (this.canSave()) {
      void this.action.run(() => this.send());
    }
  }

  private async send(): Promise<boolean> {
    this.error.set('');
    const [{ name, keywords }, imageData = ''] = [this.values(), this.image()];
    const fields = { name, keywords: keywordsOf(keywords) };
    const isSaved = this.emoji?.id
      ? await this.emojis.renameEmoji(this.emoji.id, { ...fields, keywords: fields.keywords ?? [] })
      : await this.emojis.uploadEmoji({ ...fields, imageData });
    if (!isSaved) {
      this.error.set(`Failed to ${this.emoji ? 'update' : 'upload'} emoji. Please try again.`);
    }
    return isSaved;
  }
}
