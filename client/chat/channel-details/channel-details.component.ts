import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { FormField, form, validate } from '@angular/forms/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatTypes } from '@client/core/records/chat-enums';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { HalvioDataState } from '../state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { canCreateChannelsIn } from '../state/spaces/space-rights';
import { ChannelIconColorPickerComponent } from './channel-icon-color-picker.component';
import { placeFor } from './channel-place';
import { PLACE_NAME_ERRORS, placeNameRules } from './place-name';

const LONGEST_PURPOSE = 256;

/** The form of a new channel. The dialog around it has the buttons. */
@Component({
  selector: 'halvio-channel-details',
  imports: [
    FocusOnShowDirective,
    ChannelIconColorPickerComponent,
    FormField,
    InputFieldDirective,
    SelectComponent,
  ],
  templateUrl: './channel-details.component.html',
  styleUrl: './channel-details.component.scss',
})
export class ChannelDetailsComponent {
  /** The section from which somebody asked for the channel. */
  readonly sectionId = input<string>();

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  private readonly userGroupIds = inject(CurrentUserGroupsFacade).groupIds;
  private readonly logger = inject(LoggerService);

  private readonly values = signal({
    spaceId: '',
    sectionId: '',
    name: '',
    purpose: '',
    channelColor: 0,
    isPrivate: false,
  });
  protected readonly channel = form(this.values, (path) => {
    placeNameRules(path.name);
    validate(path.purpose, ({ value }) =>
      value().length > LONGEST_PURPOSE ? { kind: 'tooLong' } : undefined,
    );
  });
  protected readonly nameErrors = PLACE_NAME_ERRORS;
  protected readonly purposeErrors = {
    tooLong: `Purpose must be shorter than ${LONGEST_PURPOSE} characters.`,
  };

  protected readonly spaces = computed(() => {
    const person = { userId: this.currentUserId(), groupIds: this.userGroupIds() };
    return this.data.spaces().filter((space) => space.id && canCreateChannelsIn(space, person));
  });
  protected readonly sections = computed(
    () => this.spaces().find(({ id }) => id === this.values().spaceId)?.sections ?? [],
  );
  protected readonly type = computed(() => (this.values().isPrivate ? ChatTypes.Private : ChatTypes.Public));
  protected readonly hasNoSpace = computed(() => !this.data.isInitializing() && !this.spaces().length);

  readonly canSave = computed(() => this.channel().valid() && this.values().spaceId !== '');

  constructor() {
    effect(() => {
      const asked = { spaceId: this.data.currentSpaceId(), sectionId: this.sectionId() };
      const place = placeFor(this.values(), this.spaces(), asked);
      if (place.spaceId !== this.values().spaceId || place.sectionId !== this.values().sectionId) {
        this.values.update((values) => ({ ...values, ...place }));
      }
    });
    effect(() => {
      if (this.hasNoSpace()) {
        untracked(() => this.logger.error("Can't find a space to add channels to"));
      }
    });
  }

  /** Gives the new channel's id, or nothing after a failure, which a toast has reported. */
  async saveChannel(): Promise<string | undefined> {
    if (!this.canSave()) {
      return undefined;
    }
    const { name, purpose, channelColor, spaceId, sectionId } = this.values();
    return this.store.createChannel({
      type: this.type(),
      name,
      purpose,
      memberUserIds: [],
      channelColor,
      spaceId,
      chatSectionId: sectionId,
    });
  }
}
