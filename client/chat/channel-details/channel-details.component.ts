/*
 * Holds the form state of a channel and the actions on it. Name, purpose and colour live in the
 * values of `saved`, which `details` wraps with validation, while the space and section are kept
 * apart in `chosenPlace`. For a new channel an effect fills in the place, `canSave` tells the
 * surrounding dialog when it is ready, and `saveChannel` joins both parts. For an existing channel
 * edits go through `updateChannelDetails`, and converting or archiving waits for a confirmation.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { FormField, disabled, form, validate } from '@angular/forms/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Autosave } from '@client/core/forms/autosave';
import { LoggerService } from '@client/core/logging/logger.service';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { ExplainedButtonComponent } from '@client/ui-kit/button/explained-button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { HalvioDataState } from '../screen-state/halvio-data-state';
import { canCreateChannelsIn } from '../screen-state/spaces/space-rights';
import { HalvioFacade } from '../store/halvio-facade';
import { ChannelIconColorPickerComponent } from './channel-icon-color-picker.component';
import { placeFor } from './channel-place';
import { PLACE_NAME_ERRORS, pauseForTyping, placeNameRules } from './place-name';

const LONGEST_PURPOSE = 256;

/**
 * Gives the same complete set of fields with or without a channel, so the form has a value for
 * each control.
 */
const detailsOf = (channel?: InternalChat) => ({
  name: channel?.name ?? '',
  purpose: channel?.purpose ?? '',
  channelColor: channel?.channelColor ?? 0,
  isMandatory: channel?.isMandatory ?? false,
  autoMembership: channel?.autoMembership ?? false,
});
type ChannelFields = ReturnType<typeof detailsOf>;

/** The form of a channel. The dialog around it creates a new channel; changes of an existing one are saved automatically. */
@Component({
  selector: 'halvio-channel-details',
  imports: [
    ChannelIconColorPickerComponent,
    ExplainedButtonComponent,
    FocusOnShowDirective,
    FormField,
    InputFieldDirective,
    SelectComponent,
    SwitchComponent,
  ],
  templateUrl: './channel-details.component.html',
  styleUrl: './channel-details.component.scss',
})
export class ChannelDetailsComponent {
  /** Undefined for a new channel. */
  readonly channel = input<InternalChat>();
  /** The section whose menu started the new channel. */
  readonly sectionId = input<string>();

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly userGroupIds = inject(CurrentUserGroupsFacade).groupIds;
  private readonly dialogs = inject(DialogService);
  private readonly logger = inject(LoggerService);

  /**
   * The input is passed as a signal, not read here, because it has no value yet while the fields
   * are being initialised.
   */
  protected readonly canEditChannel = this.auth.hasScopedPermission(this.channel, Permission.EditChannel);
  protected readonly canArchiveChannel = this.auth.hasScopedPermission(
    this.channel,
    Permission.ArchiveChannel,
  );
  private readonly canConvertPrivateChannels = this.auth.hasPermission(
    Permission.ConvertPrivateChannelToPublic,
  );
  /**
   * A new channel has no permissions of its own yet, so its form is open to whoever sees it.
   */
  protected readonly canEdit = computed(() => !this.channel() || this.canEditChannel());
  /**
   * Making a public channel private takes the right to edit it. The opposite direction exposes a
   * private channel, so it takes a further permission.
   */
  protected readonly canConvertChannel = computed(() =>
    this.channel()?.type === ChatTypes.Public
      ? this.canEditChannel()
      : this.canEditChannel() && this.canConvertPrivateChannels(),
  );

  private readonly saved = new Autosave<ChannelFields>({
    blank: detailsOf(),
    // Stays undefined without a channel; `detailsOf(undefined)` would pass blank details off as
    // stored ones.
    stored: () => this.channel() && detailsOf(this.channel()),
    save: (changes) => this.store.updateChannelDetails({ id: this.channel()?.id ?? '', ...changes }),
    pause: pauseForTyping,
    // Reads `details`, which is created further down from `saved.values`. The two refer to each
    // other, so this function may run only after both fields are set.
    invalid: (): readonly (keyof ChannelFields)[] =>
      (['name', 'purpose'] as const).filter((name) => this.details[name]().invalid()),
  });
  protected readonly details = form(this.saved.values, (path) => {
    placeNameRules(path.name);
    validate(path.purpose, ({ value }) =>
      value().length > LONGEST_PURPOSE ? { kind: 'tooLong' } : undefined,
    );
    disabled(path.name, () => !this.canEdit());
    disabled(path.purpose, () => !this.canEdit());
  });
  protected readonly nameErrors = PLACE_NAME_ERRORS;
  protected readonly purposeErrors = {
    tooLong: `Purpose must be shorter than ${LONGEST_PURPOSE} characters.`,
  };

  /**
   * Empty ids mean that nothing is chosen yet; the first effect below replaces them once there are
   * spaces.
   */
  private readonly chosenPlace = signal({ spaceId: '', sectionId: '' });
  protected readonly place = form(this.chosenPlace);
  protected readonly isPrivate = signal(false);

  protected readonly spaces = computed(() => {
    const person = { userId: this.auth.currentUserId(), groupIds: this.userGroupIds() };
    // A space without an id is left out, since an empty id already stands for "not chosen".
    return this.data.spaces().filter((space) => space.id && canCreateChannelsIn(space, person));
  });
  /**
   * Empty as long as the chosen space isn't among those where the person may create channels.
   */
  protected readonly sections = computed(
    () => this.spaces().find(({ id }) => id === this.chosenPlace().spaceId)?.sections ?? [],
  );
  /**
   * The type of an existing channel wins; the private switch counts only for a new one.
   */
  protected readonly type = computed(
    () => this.channel()?.type ?? (this.isPrivate() ? ChatTypes.Private : ChatTypes.Public),
  );
  /**
   * Any type other than public converts to public.
   */
  protected readonly otherType = computed(() =>
    this.type() === ChatTypes.Public ? ChatTypes.Private : ChatTypes.Public,
  );
  /**
   * Waits for the data to load, so that an empty list at the start isn't taken for a lack of
   * spaces.
   */
  protected readonly hasNoSpace = computed(() => !this.data.isInitializing() && !this.spaces().length);

  readonly canSave = computed(() => this.details().valid() && this.chosenPlace().spaceId !== '');

  constructor() {
    effect(() => {
      // These only fill gaps: `placeFor` prefers a space that is already chosen, so opening
      // another space later doesn't move the new channel.
      const asked = { spaceId: this.data.currentSpaceId(), sectionId: this.sectionId() };
      const chosen = this.chosenPlace();
      const place = placeFor(chosen, this.spaces(), asked);
      // The effect reads the signal it writes, and `placeFor` returns a new object each time.
      // Without comparing the ids it would trigger itself endlessly. If somebody switches from one
      // space to another, the old section isn't found there, so one run sets the default section
      // and the next finds nothing to change.
      if (place.spaceId !== chosen.spaceId || place.sectionId !== chosen.sectionId) {
        this.chosenPlace.set(place);
      }
    });
    effect(() => {
      if (!this.channel() && this.hasNoSpace()) {
        // Signals that the logger may read must not become dependencies of this effect, or the
        // error could be logged again.
        untracked(() => this.logger.error("Can't find a space to add channels to"));
      }
    });
  }

  /** Creates the channel and returns its id, or undefined after a failure, which a toast has reported. */
  async saveChannel(): Promise<string | undefined> {
    // Covers invalid details as well as a place that couldn't be filled in, for instance because
    // there is no space to choose.
    if (!this.canSave()) {
      return undefined;
    }
    const { name, purpose, channelColor } = this.saved.values();
    const { spaceId, sectionId } = this.chosenPlace();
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

  protected leaveChannel(): void {
    // Runs at once, without the question that precedes converting and archiving.
    void this.data.leaveChannel(this.channel()?.id ?? '');
  }

  protected convertChannel(): void {
    // Id, name and target type are read before the dialog opens, so the confirmed action applies
    // to the channel named in it even if the input changes meanwhile.
    const { id = '', name } = this.channel() ?? {};
    const type = this.otherType();
    void this.dialogs.confirm(
      {
        title: `Convert to ${type.toLowerCase()} channel`,
        message: `Converting a channel changes its access settings. Are you sure you would like to convert ${name}?`,
        dangerButton: `Convert to ${type}`,
      },
      // The store reports failures with toasts, here and below.
      () => void this.store.updateChannelDetails({ id, type }).catch(() => undefined),
    );
  }

  protected archiveChannel(): void {
    // Keeps the channel that the dialog names; without one there is nothing to ask.
    const channel = this.channel();
    if (channel) {
      void this.dialogs.confirm(
        {
          title: `Archive ${channel.name}`,
          message: `Archiving a channel removes access to all of its messages for all users. Are you sure you would like to archive ${channel.name}?`,
          dangerButton: 'Archive',
        },
        () => void this.store.archiveChat(channel).catch(() => undefined),
      );
    }
  }
}
