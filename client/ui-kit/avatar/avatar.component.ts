import { Component, computed, input, linkedSignal, signal } from '@angular/core';

import { initialOf } from '@client/core/utils/initial-of';

import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { badgeNumberIcon } from '../icons/badge-number-icon';
import { ExternalConnection_Fill } from '../icons/generated/ExternalConnection_Fill';
import { StatusGuest_Offline } from '../icons/generated/StatusGuest_Offline';
import { StatusGuest_Offline_snoozed } from '../icons/generated/StatusGuest_Offline_snoozed';
import { StatusGuest_Online } from '../icons/generated/StatusGuest_Online';
import { StatusGuest_Online_snoozed } from '../icons/generated/StatusGuest_Online_snoozed';
import { Status_Offline } from '../icons/generated/Status_Offline';
import { Status_Offline_snoozed } from '../icons/generated/Status_Offline_snoozed';
import { Status_Online } from '../icons/generated/Status_Online';
import { Status_Online_snoozed } from '../icons/generated/Status_Online_snoozed';
import { User_Fill } from '../icons/generated/User_Fill';
import {
  AvatarMark,
  AvatarSubject,
  chooseMark,
  choosePicture,
  notchClasses,
  withVersion,
} from './avatar-look';
import { DEFAULT_ZIB_AVATAR, zibAvatarPath } from './zib-avatar';

export type AvatarSize =
  'small' | 'medium' | 'large' | 'x-large' | 'jumbo' | 'huge' | 'upload-preview' | (string & {});

/** The picture of a person, a bot, an integration or an organization, with at most one mark at its edge. */
@Component({
  selector: 'vyn-avatar',
  imports: [IconComponent],
  templateUrl: './avatar.component.html',
  styleUrl: './avatar.component.scss',
  host: { '[class]': 'sizeClass()', '[class.squircle]': 'squircle()' },
})
export class AvatarComponent {
  readonly src = input.required<string | null | undefined>();
  /** Appended to the address, so that a new photo shows at once. */
  readonly srcVersion = input.required<number | string | null | undefined>();
  readonly name = input.required<string | null | undefined>();
  /** Number of the colour scheme behind the initial. */
  readonly color = input.required<number | string | null | undefined>();
  readonly loadingUser = input.required<boolean>();
  readonly isGuest = input<boolean>();
  /** The name by default; empty where the name stands beside the avatar anyway. */
  readonly alt = input<string>();
  readonly size = input<AvatarSize>('medium');
  readonly isDeleted = input<boolean>();
  /** Brand icon instead of a photo. */
  readonly icon = input<Icon | ''>();
  readonly squircle = input(false);
  /** The bot persona, whose picture follows the theme family. */
  readonly isZib = input<boolean>();
  readonly zibFamily = input('magpie');
  readonly online = input<boolean>();
  /** Accepted beside `online`, but has no effect. */
  readonly offline = input<boolean>();
  readonly snoozed = input<boolean>();
  readonly numberBadge = input<number>();
  readonly showConnectionIcon = input<boolean>();

  protected readonly icons = { ExternalConnection_Fill, User_Fill };

  protected readonly srcWithVersion = computed(() => withVersion(this.src(), this.srcVersion()));
  protected readonly zibAvatarSrc = linkedSignal(() => zibAvatarPath(this.zibFamily()));
  protected readonly sizeClass = computed(() => `${this.size()}-avatar`);
  protected readonly altText = computed(() => this.alt() ?? this.name() ?? '');
  protected readonly initial = computed(() => initialOf(this.name() ?? ''));

  /** The photo that couldn't be loaded; the initial shows in its place. */
  protected readonly failedPhoto = signal<string | undefined>(undefined);

  private readonly subject = computed<AvatarSubject>(() => ({
    photo: this.srcWithVersion() === this.failedPhoto() ? undefined : this.srcWithVersion(),
    name: this.name() ?? undefined,
    icon: this.icon(),
    isZib: this.isZib(),
    isDeleted: this.isDeleted(),
    isGuest: this.isGuest(),
    online: this.online(),
    snoozed: this.snoozed(),
    numberBadge: this.numberBadge(),
    showConnectionIcon: this.showConnectionIcon(),
  }));
  protected readonly picture = computed(() => choosePicture(this.subject()));
  protected readonly notch = computed(() => notchClasses(this.subject()).join(' '));
  protected readonly mark = computed(() => {
    const mark = chooseMark(this.subject());
    return mark && { icon: iconOf(mark), classes: classesOf(mark, this.size()), label: labelOf(mark) };
  });

  protected onZibAvatarError(): void {
    this.zibAvatarSrc.set(DEFAULT_ZIB_AVATAR);
  }
}

function iconOf(mark: AvatarMark): Icon {
  if (mark.kind === 'connection') {
    return ExternalConnection_Fill;
  }
  if (mark.kind === 'count') {
    return badgeNumberIcon(mark.count);
  }
  const [circle, diamond] = mark.isOnline
    ? mark.isSnoozed
      ? [Status_Online_snoozed, StatusGuest_Online_snoozed]
      : [Status_Online, StatusGuest_Online]
    : mark.isSnoozed
      ? [Status_Offline_snoozed, StatusGuest_Offline_snoozed]
      : [Status_Offline, StatusGuest_Offline];
  return mark.isGuest ? diamond : circle;
}

function labelOf(mark: AvatarMark): string | undefined {
  if (mark.kind !== 'status') {
    return undefined;
  }
  return `${mark.isOnline ? 'Online' : 'Offline'}${mark.isSnoozed ? ', snoozed' : ''}`;
}

function classesOf(mark: AvatarMark, size: string): string {
  if (mark.kind === 'connection') {
    return 'connection-icon color-preset-3';
  }
  if (mark.kind === 'count') {
    return `number-badge ${size}-icon`;
  }
  return `status-icon ${size}-icon${mark.isOnline ? ' online' : ''}`;
}
