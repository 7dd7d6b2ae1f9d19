import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField, disabled, form } from '@angular/forms/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Autosave } from '@client/core/forms/autosave';
import { ExplainedButtonComponent } from '@client/ui-kit/button/explained-button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { Space } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { PLACE_NAME_ERRORS, pauseForTyping, placeNameRules } from '../channel-details/place-name';
import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { SpaceIcon, SpaceIconSelectorComponent } from './space-icon-selector.component';

const detailsOf = (space?: Space) => ({
  name: space?.name ?? '',
  purpose: space?.purpose ?? '',
  iconColor: space?.iconColor ?? 0,
  iconEmoji: space?.iconEmoji || 'home',
  hasIconImage: space?.hasIconImage ?? false,
  isMandatory: space?.isMandatory ?? false,
  autoMembership: space?.autoMembership ?? false,
});
type SpaceFields = ReturnType<typeof detailsOf>;

/** The form of a space. The dialog around it creates a new space; changes of an existing one are saved automatically. */
@Component({
  selector: 'halvio-space-details',
  imports: [
    ExplainedButtonComponent,
    FocusOnShowDirective,
    FormField,
    InputFieldDirective,
    SpaceIconSelectorComponent,
    SwitchComponent,
  ],
  templateUrl: './space-details.component.html',
  styles: `
    :host {
      display: grid;
      gap: 20px;
    }
  `,
})
export class SpaceDetailsComponent {
  /** Undefined for a new space. */
  readonly space = input<Space>();

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);

  protected readonly canEditSpace = this.auth.hasScopedPermission(this.space, Permission.EditSpace);
  protected readonly canEditMembers = this.auth.hasScopedPermission(
    this.space,
    Permission.UpdateSpaceMembership,
  );
  protected readonly canArchiveSpace = this.auth.hasScopedPermission(this.space, Permission.ArchiveSpace);
  protected readonly canEdit = computed(() => !this.space() || this.canEditSpace());

  private readonly saved = new Autosave<SpaceFields>({
    blank: detailsOf(),
    stored: () => this.space() && detailsOf(this.space()),
    save: ({ hasIconImage, ...changes }): Promise<void> =>
      this.store.updateSpace({
        id: this.space()?.id ?? '',
        ...changes,
        // The service removes the picture when it gets a drawn icon, even the one that was stored all along.
        ...(hasIconImage === false && this.icon()),
      }),
    pause: pauseForTyping,
    invalid: (): readonly (keyof SpaceFields)[] => (this.details.name().invalid() ? ['name'] : []),
  });
  protected readonly details = form(this.saved.values, (path) => {
    placeNameRules(path.name);
    disabled(path.name, () => !this.canEdit());
    disabled(path.purpose, () => !this.canEdit());
  });
  protected readonly nameErrors = PLACE_NAME_ERRORS;

  protected readonly icon = computed((): SpaceIcon => {
    const { iconColor, iconEmoji } = this.saved.values();
    return { iconColor, iconEmoji };
  });
  private readonly added = signal({ image: '', version: 0 });
  /** The picture that was chosen here, until somebody uploads a later one. */
  protected readonly picture = computed(() =>
    (this.space()?.iconImageVersion ?? 0) <= this.added().version ? this.added().image : '',
  );

  /**
   * Creates the space and returns its id. Returns undefined if the name is invalid, or after a failure, which
   * a toast has reported.
   */
  async saveSpace(): Promise<string | undefined> {
    if (!this.details().valid()) {
      this.details.name().markAsTouched();
      this.details.name().markAsDirty();
      return undefined;
    }
    const { name, purpose } = this.saved.values();
    const iconImageData = this.picture();
    return this.store.createSpace({
      name,
      purpose,
      ...(iconImageData ? { iconImageData } : this.icon()),
      isMandatory: false,
      autoMembership: false,
    });
  }

  protected changeIcon(icon: SpaceIcon): void {
    this.forgetImage();
    this.saved.values.update((values) => ({ ...values, ...icon, hasIconImage: false }));
  }

  // The store reports the failures below with toasts.

  protected addImage(image: string): void {
    const { id, iconImageVersion = 0 } = this.space() ?? {};
    this.added.set({ image, version: iconImageVersion + 1 });
    if (id) {
      this.store.updateSpaceIcon(id, image).catch(() => this.forgetImage());
    } else {
      this.saved.values.update((values) => ({ ...values, hasIconImage: true }));
    }
  }

  protected removeImage(): void {
    const space = this.space();
    this.forgetImage();
    if (space) {
      this.store.deleteSpaceIcon(space.id).catch(() => undefined);
    } else {
      this.saved.values.update((values) => ({ ...values, hasIconImage: false }));
    }
  }

  protected leaveSpace(): void {
    void this.data.leaveSpace(this.space()?.id ?? '');
  }

  protected archiveSpace(): void {
    const { id = '', name } = this.space() ?? {};
    void this.dialogs.confirm(
      {
        title: `Archive ${name}`,
        message: `Archiving a space removes access to all of its channels for all users. Are you sure you would like to archive ${name}?`,
        dangerButton: 'Archive',
      },
      () => void this.store.archiveSpace(id).catch(() => undefined),
    );
  }

  private forgetImage(): void {
    this.added.set({ image: '', version: 0 });
  }
}
