/*
 * Passes an `IdentityAvatar` and the surrounding display options on to `vyn-avatar`. Shape, name
 * and colour go through for every identity, while icon and photo are filled in just for the
 * matching kind. The three presence inputs are withheld when the identity is an app, whatever the
 * parent passes.
 */
import { Component, computed, input } from '@angular/core';

import { AvatarComponent, AvatarSize } from '@client/ui-kit/avatar/avatar.component';

import { IdentityAvatar } from './identity-avatar';

/** The avatar of a person or an app. An app has no presence. */
@Component({
  selector: 'halvio-identity-avatar',
  imports: [AvatarComponent],
  template: `
    <vyn-avatar
      [squircle]="avatar().squircle"
      [name]="avatar().name"
      [color]="avatar().color"
      [icon]="icon()"
      [src]="photo()?.src"
      [srcVersion]="photo()?.srcVersion"
      [size]="size()"
      [loadingUser]="loadingUser()"
      [isDeleted]="isDeleted()"
      [isGuest]="isGuest()"
      [isZib]="isZib()"
      [zibFamily]="zibFamily()"
      [alt]="alt()"
      [online]="avatar().isApp ? undefined : online()"
      [offline]="avatar().isApp ? undefined : offline()"
      [snoozed]="avatar().isApp ? undefined : snoozed()"
      [numberBadge]="numberBadge()"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class IdentityAvatarComponent {
  /**
   * Required, because the template reads its fields without a check.
   */
  readonly avatar = input.required<IdentityAvatar>();
  readonly size = input<AvatarSize>('medium');
  readonly loadingUser = input(false);
  readonly isDeleted = input<boolean>();
  readonly isGuest = input<boolean>();
  readonly isZib = input<boolean>();
  readonly zibFamily = input('magpie');
  readonly alt = input<string>();
  readonly online = input<boolean>();
  readonly offline = input<boolean>();
  readonly snoozed = input<boolean>();
  readonly numberBadge = input<number>();

  /**
   * `kind` decides which of `icon` and `photo` is set, so they are never both defined. For other
   * kinds both are undefined, which leaves name and colour to draw from.
   */
  protected readonly icon = computed(() => {
    const avatar = this.avatar();
    return avatar.kind === 'Icon' ? avatar.icon : undefined;
  });
  /**
   * Returns the avatar itself, narrowed to the photo kind, so that the template can read `src` and
   * `srcVersion` from the same object.
   */
  protected readonly photo = computed(() => {
    const avatar = this.avatar();
    return avatar.kind === 'Photo' ? avatar : undefined;
  });
}
