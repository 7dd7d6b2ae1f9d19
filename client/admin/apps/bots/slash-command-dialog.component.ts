import { Component, inject, signal } from '@angular/core';
import { FormField, form, submit, validate } from '@angular/forms/signals';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { isFieldValidationError, isSlashCommandConflict } from '@client/core/http/http-errors';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { COMMAND_NAME, LONGEST_COMMAND_DESCRIPTION, LONGEST_USAGE_HINT } from '@common/apps/app-rules';
import { SlashCommand } from '@common/protocol/org-records';

import { applyServerFieldErrors } from '../server-field-errors';
import { AppsFacade } from '../state/apps.facade';
import { conflictText } from '../state/slash-command-conflict';
import { isTakenCommand, withCommand } from './bot-commands';

export interface SlashCommandDialogData {
  readonly integrationId: string;
  readonly commands: readonly SlashCommand[];
  /** The command to edit; without it, the dialog adds one. */
  readonly command?: SlashCommand;
}

/** Adds a command to a bot, or changes one. */
@Component({
  selector: 'halvio-slash-command-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  templateUrl: './slash-command-dialog.component.html',
  styleUrl: './slash-command-dialog.component.scss',
})
export class SlashCommandDialogComponent {
  protected readonly data = inject<SlashCommandDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly apps = inject(AppsFacade);

  private readonly values = signal({
    command: this.data.command?.command.replace(/^\//, '') ?? '',
    description: this.data.command?.description ?? '',
    usageHint: this.data.command?.usageHint ?? '',
  });
  // Of several errors the last one shows.
  protected readonly fields = form(this.values, (path) => {
    const { commands, command } = this.data;
    for (const field of [path.command, path.description]) {
      validate(field, ({ value }) => (value().trim() ? undefined : { kind: 'requireNonWs' }));
    }
    validate(path.command, ({ value }) =>
      !value() || COMMAND_NAME.test(value()) ? undefined : { kind: 'pattern' },
    );
    validate(path.command, ({ value }) =>
      isTakenCommand(value(), commands, command) ? { kind: 'duplicate' } : undefined,
    );
    validate(path.description, ({ value }) =>
      value().length > LONGEST_COMMAND_DESCRIPTION ? { kind: 'maxlength' } : undefined,
    );
    validate(path.usageHint, ({ value }) =>
      value().length > LONGEST_USAGE_HINT ? { kind: 'maxlength' } : undefined,
    );
  });
  protected readonly commandErrors = {
    requireNonWs: 'Command is required.',
    pattern: 'Up to 32 lowercase letters, numbers, dashes, or underscores.',
    duplicate: 'This bot already has a command with that name.',
  };
  protected readonly descriptionErrors = {
    requireNonWs: 'Description is required.',
    maxlength: `Description must be ${LONGEST_COMMAND_DESCRIPTION} characters or fewer.`,
  };
  protected readonly hintErrors = {
    maxlength: `Usage hint must be ${LONGEST_USAGE_HINT} characters or fewer.`,
  };

  protected save(): void {
    if (this.fields().valid()) {
      void submit(this.fields, () => this.send());
    }
  }

  protected cancel(): void {
    this.dialog.close(false);
  }

  private async send() {
    const { command, description, usageHint } = this.values();
    const entry: SlashCommand = {
      command: `/${command.trim()}`,
      description: description.trim(),
      usageHint: usageHint.trim(),
      handlerType: 'Integration',
    };
    try {
      await this.apps.updateBotConfig(this.data.integrationId, ({ slashCommands = [] }) => ({
        slashCommands: withCommand(slashCommands, entry, this.data.command?.command),
      }));
    } catch (error) {
      if (isSlashCommandConflict(error)) {
        return applyServerFieldErrors({ command: [`${conflictText(error)}.`] }, this.fieldsByName());
      }
      return isFieldValidationError(error)
        ? applyServerFieldErrors(byLastName(error.error), this.fieldsByName())
        : undefined;
    }
    this.dialog.close(true);
    return undefined;
  }

  private fieldsByName() {
    const { command, description, usageHint } = this.fields;
    return { command, description, usageHint };
  }
}

/** The service names fields by their whole path, as in "configuration.slashCommands[3].command". */
const byLastName = (texts: Readonly<Record<string, readonly string[]>>) =>
  Object.fromEntries(Object.entries(texts).map(([path, list]) => [path.split('.').pop() ?? path, list]));
