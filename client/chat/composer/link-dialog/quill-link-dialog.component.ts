import { Component, computed, inject, signal } from '@angular/core';
import { FormField, form, required, validate } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { linkAddress } from './link-address';

export interface LinkDialogData {
  /** The address of an existing link; missing for a new one. */
  readonly url?: string;
  readonly displayText: string;
}

/** Both fields as they were typed. */
export interface LinkDialogResult {
  readonly url: string;
  readonly displayText: string;
}

/** Adds a link to the message, or changes one that is there. */
@Component({
  selector: 'halvio-quill-link-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  templateUrl: './quill-link-dialog.component.html',
  styles: `
    form {
      display: grid;
      gap: 16px;
    }
  `,
})
export class QuillLinkDialogComponent {
  private readonly data = inject<LinkDialogData>(MAT_DIALOG_DATA);
  protected readonly isExisting = !!this.data.url;
  private readonly values = signal({ displayText: this.data.displayText, url: this.data.url ?? '' });

  protected readonly link = form(this.values, (path) => {
    required(path.url);
    validate(path.url, ({ value }) =>
      value() && !FormValidators.validateWebsite(value()) ? { kind: 'invalidWebsite' } : null,
    );
  });

  private readonly address = computed(() => linkAddress(this.values().url));
  protected readonly canGoThere = computed(() => /^https?:/i.test(this.address()) && this.link().valid());

  protected result(): LinkDialogResult {
    return this.values();
  }

  /** Opens what the finished link will open. */
  protected goToLink(): void {
    window.open(this.address(), '_blank', 'noopener,noreferrer');
  }
}
