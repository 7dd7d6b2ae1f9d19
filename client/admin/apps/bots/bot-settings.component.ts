import {
  Component,
  DestroyRef,
  OnInit,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { FormField, form, submit } from '@angular/forms/signals';

import { UnsentForms } from '@client/core/forms/unsent-forms';
import { isFieldValidationError, isSlashCommandConflict } from '@client/core/http/http-errors';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { Integration } from '@common/protocol/org-records';
import { getBotConfiguration } from '@common/protocol/record-questions';

import { ENDPOINT_ERRORS, EXAMPLE_ENDPOINT, endpointRules } from '../endpoint-rules';
import { applyServerFieldErrors } from '../server-field-errors';
import { AppsFacade } from '../state/apps.facade';
import { conflictText } from '../state/slash-command-conflict';
import { SlashCommandsEditorComponent } from './slash-commands-editor.component';

/** The address at which the service calls a bot, and the commands that the bot answers. */
@Component({
  selector: 'halvio-bot-settings',
  imports: [ButtonComponent, FormField, InputFieldDirective, SlashCommandsEditorComponent],
  template: `
    <h3>Configuration</h3>
    <form (submit)="$event.preventDefault(); save()">
      <div class="field">
        <input
          type="text"
          label="Endpoint URL"
          description="Halvio sends this bot's slash commands and @mentions to this URL."
          autocomplete="off"
          [placeholder]="example"
          [customErrorMessages]="errors"
          [formField]="fields.botEndpointUrl"
        />
      </div>
      <button
        type="submit"
        class="vyn-button vyn-secondary"
        [attr.aria-busy]="isSaving() || null"
        [attr.aria-disabled]="!canSave() || null"
      >
        {{ isSaving() ? 'Saving...' : 'Save' }}
      </button>
    </form>
    <halvio-slash-commands-editor [integration]="integration()" />
  `,
  styles: `
    @use '../../../orgs/admin/admin-page' as *;

    :host {
      @include card;

      display: block;
      padding: 16px;
    }

    h3 {
      margin: 0 0 12px;
      font: var(--type-name);
    }

    form {
      display: flex;
      gap: 8px;
      // The button stands beside the field, also while an error stands below it.
      align-items: flex-start;
      margin-bottom: 24px;
    }

    .field {
      flex: 1;
      min-width: 0;
    }

    button {
      margin-top: 42px;
    }

    // The description has more than one line in a window this narrow.
    @media (width < 640px) {
      form {
        flex-wrap: wrap;
      }

      .field {
        flex-basis: 100%;
      }

      button {
        margin: 0;
      }
    }
  `,
})
export class BotSettingsComponent implements OnInit {
  readonly integration = input.required<Integration>();

  private readonly apps = inject(AppsFacade);
  private readonly notifications = inject(NotificationService);
  private readonly forms = inject(UnsentForms);
  private readonly lifetime = inject(DestroyRef);
  protected readonly example = EXAMPLE_ENDPOINT;
  protected readonly errors = ENDPOINT_ERRORS;

  private readonly stored = computed(() => getBotConfiguration(this.integration())?.botEndpointUrl ?? '');
  private readonly values = signal({ botEndpointUrl: '' });
  protected readonly fields = form(this.values, (path) => endpointRules(path.botEndpointUrl));
  protected readonly isSaving = computed(() => this.fields().submitting());
  protected readonly canSave = computed(
    () => this.values().botEndpointUrl.trim() !== this.stored() && this.fields().valid() && !this.isSaving(),
  );

  constructor() {
    effect(() => {
      const { botEndpointUrl } = this.fields;
      const stored = this.stored();
      if (!botEndpointUrl().dirty()) {
        untracked(() => botEndpointUrl().value.set(stored));
      }
    });
  }

  ngOnInit(): void {
    const unsent = this.forms.of<string>(`bot-endpoint-${this.integration().id}`);
    const { botEndpointUrl } = this.fields;
    if (unsent.values !== undefined) {
      botEndpointUrl().value.set(unsent.values);
      botEndpointUrl().markAsDirty();
    }
    this.lifetime.onDestroy(
      () => (unsent.values = botEndpointUrl().dirty() ? this.values().botEndpointUrl : undefined),
    );
  }

  protected save(): void {
    if (this.canSave()) {
      void submit(this.fields, () => this.send());
    }
  }

  private async send() {
    const { botEndpointUrl } = this.fields;
    const typed = this.values().botEndpointUrl;
    try {
      await this.apps.updateBotConfig(this.integration().id, () => ({ botEndpointUrl: typed.trim() }));
    } catch (error) {
      if (isSlashCommandConflict(error)) {
        const reason = `${conflictText(error)}. Resolve the command conflict and try again.`;
        this.notifications.showError('Failed to update endpoint', reason);
      }
      return isFieldValidationError(error)
        ? applyServerFieldErrors(error.error, { botEndpointUrl })
        : undefined;
    }
    // Leaves the field alone if somebody has typed on meanwhile.
    if (this.values().botEndpointUrl === typed) {
      botEndpointUrl().reset();
    }
    return undefined;
  }
}
