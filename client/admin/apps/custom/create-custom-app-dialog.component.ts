import { Component, Injector, computed, inject, signal } from '@angular/core';
import { FormField, form, submit, validate } from '@angular/forms/signals';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isFieldValidationError } from '@client/core/http/http-errors';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LONGEST_APP_DESCRIPTION, LONGEST_APP_NAME } from '@common/apps/app-rules';
import { CreatedIntegration } from '@common/protocol/integration-records';

import { TokenDialogs } from '../credentials/token-dialogs';
import { ENDPOINT_ERRORS, EXAMPLE_ENDPOINT, endpointRules } from '../endpoint-rules';
import { applyServerFieldErrors } from '../server-field-errors';
import { AppsFacade } from '../state/apps.facade';

const TYPES = [
  {
    type: 'IncomingWebhook',
    name: 'Incoming Webhook',
    text: 'Post messages from external systems into channels.',
    explanation: 'Create a custom app to post messages into your organization via incoming webhooks.',
    example: 'e.g. Deploy Notifier',
  },
  {
    type: 'Bot',
    name: 'Bot',
    text: 'An interactive app with slash commands and its own endpoint.',
    explanation: 'Create a bot that responds to slash commands and @mentions in channels it belongs to.',
    example: 'e.g. SwapperBot',
  },
] as const;

/** Creates an app of the org's own. It closes with the new app's id, and the app's credentials show above it. */
@Component({
  selector: 'halvio-create-custom-app-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  templateUrl: './create-custom-app-dialog.component.html',
  styleUrl: './create-custom-app-dialog.component.scss',
})
export class CreateCustomAppDialogComponent {
  private readonly apps = inject(AppsFacade);
  private readonly credentials = inject(TokenDialogs);
  private readonly injector = inject(Injector);
  protected readonly canMakeBots = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableBotIntegrations);
  protected readonly action = new ClosingAction();
  protected readonly types = TYPES;

  protected readonly type = signal<(typeof TYPES)[number]['type']>('IncomingWebhook');
  protected readonly chosen = computed(() => TYPES.find(({ type }) => type === this.type()) ?? TYPES[0]);
  private readonly isBot = computed(() => this.type() === 'Bot');

  private readonly values = signal({ name: '', botEndpointUrl: '', description: '' });
  protected readonly fields = signal(this.newForm());
  protected readonly endpointExample = EXAMPLE_ENDPOINT;
  protected readonly endpointErrors = ENDPOINT_ERRORS;
  protected readonly nameErrors = {
    requireNonWs: 'Name is required.',
    maxlength: `Name must be shorter than ${LONGEST_APP_NAME} characters.`,
  };
  protected readonly descriptionErrors = {
    maxlength: `Description must be shorter than ${LONGEST_APP_DESCRIPTION} characters.`,
  };

  protected choose(type: (typeof TYPES)[number]['type']): void {
    if (type === this.type()) {
      return;
    }
    this.type.set(type);
    if (type === 'IncomingWebhook') {
      this.values.update((values) => ({ ...values, botEndpointUrl: '' }));
    }
    const wasNamed = this.fields().name().dirty();
    // Drops the service's errors, which were about the other kind of app.
    this.fields.set(this.newForm());
    if (wasNamed) {
      this.fields().name().markAsDirty();
      this.fields().name().markAsTouched();
    }
  }

  protected create(): void {
    if (this.fields()().valid()) {
      void this.action.run(() => this.send());
    }
  }

  /** Gives the new app's id; nothing if the service refused a field. */
  private async send(): Promise<string | undefined> {
    let created: CreatedIntegration | undefined;
    await submit(this.fields(), async () => {
      try {
        created = await this.request();
        return undefined;
      } catch (error) {
        const { name, botEndpointUrl } = this.fields();
        return isFieldValidationError(error)
          ? applyServerFieldErrors(error.error, { name, botEndpointUrl })
          : undefined;
      }
    });
    if (created) {
      this.credentials.show(created);
    }
    return created?.integrationId;
  }

  private newForm() {
    return form(
      this.values,
      (path) => {
        validate(path.name, ({ value }) => (value().trim() ? undefined : { kind: 'requireNonWs' }));
        validate(path.name, ({ value }) =>
          value().length > LONGEST_APP_NAME ? { kind: 'maxlength' } : undefined,
        );
        endpointRules(path.botEndpointUrl, this.isBot);
        // Bots have no description, so a long one that was typed before doesn't matter for them.
        validate(path.description, ({ value }) =>
          !this.isBot() && value().length > LONGEST_APP_DESCRIPTION ? { kind: 'maxlength' } : undefined,
        );
      },
      { injector: this.injector },
    );
  }

  private request(): Promise<CreatedIntegration> {
    const { name, botEndpointUrl, description } = this.values();
    return this.isBot()
      ? this.apps.createBotIntegration(name.trim().slice(0, LONGEST_APP_NAME), {
          botEndpointUrl: botEndpointUrl.trim(),
        })
      : this.apps.createCustomIntegration({
          type: 'IncomingWebhook',
          name,
          ...(description && { description }),
        });
  }
}
