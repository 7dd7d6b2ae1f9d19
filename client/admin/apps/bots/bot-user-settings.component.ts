import { NgComponentOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField, form, validate } from '@angular/forms/signals';

import { Autosave } from '@client/core/forms/autosave';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { PictureEdit } from '@client/ui-kit/cropper/picture-edit';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LONGEST_APP_NAME } from '@common/apps/app-rules';
import { Integration } from '@common/protocol/org-records';

import { AppsFacade } from '../state/apps.facade';
import { AvatarColorPickerComponent } from './avatar-color-picker.component';

const PAUSE_IN_TYPING_MS = 800;

/** The name, photo and colour under which an app posts. */
@Component({
  selector: 'halvio-bot-user-settings',
  imports: [
    AvatarColorPickerComponent,
    ButtonComponent,
    FormField,
    IdentityAvatarComponent,
    InputFieldDirective,
    NgComponentOutlet,
  ],
  templateUrl: './bot-user-settings.component.html',
  styleUrl: './bot-user-settings.component.scss',
})
export class BotUserSettingsComponent {
  readonly integration = input.required<Integration>();

  private readonly apps = inject(AppsFacade);
  private readonly appId = computed(() => this.integration().id);

  protected readonly avatar = computed(() => buildIdentityAvatar({ integration: this.integration() }));
  protected readonly botUser = computed(() => this.integration().botUser);
  protected readonly photo = new PictureEdit({
    upload: (imageData) => this.apps.uploadBotUserPhoto(this.appId(), imageData),
    remove: () => this.apps.removeBotUserPhoto(this.appId()),
  });

  private readonly saved: Autosave<{ readonly name: string }> = new Autosave<{ readonly name: string }>({
    blank: { name: '' },
    stored: () => ({ name: this.botUser()?.name ?? '' }),
    save: (changes) => this.apps.updateBotUser(this.appId(), changes),
    pause: () => PAUSE_IN_TYPING_MS,
    invalid: (): readonly 'name'[] => (this.fields.name().invalid() ? ['name'] : []),
  });
  protected readonly fields = form(this.saved.values, (path) => {
    validate(path.name, ({ value }) => (value().trim() ? undefined : { kind: 'requireNonWs' }));
    validate(path.name, ({ value }) =>
      value().length > LONGEST_APP_NAME ? { kind: 'maxlength' } : undefined,
    );
  });
  protected readonly nameErrors = {
    requireNonWs: 'Bot name is required.',
    maxlength: `Bot name must be shorter than ${LONGEST_APP_NAME} characters.`,
  };

  protected readonly isSavingColor = signal(false);

  protected removePhoto(): void {
    // A toast tells of a failure.
    this.apps.removeBotUserPhoto(this.appId()).catch(() => undefined);
  }

  protected async chooseColor(avatarColor: number): Promise<void> {
    if (this.isSavingColor()) {
      return;
    }
    this.isSavingColor.set(true);
    try {
      await this.apps.updateBotUser(this.appId(), { avatarColor });
    } catch {
      // A toast has told why.
    } finally {
      this.isSavingColor.set(false);
    }
  }
}
