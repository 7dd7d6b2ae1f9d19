/*
 * Wraps an app in the avatar that people get too, so both follow the same rules for name, color
 * and picture. The avatar is worked out again when the app changes, not when the size does.
 */
import { Component, computed, input } from '@angular/core';

import { AvatarSize } from '@client/ui-kit/avatar/avatar.component';

import { AvatarApp, buildIdentityAvatar } from './identity-avatar';
import { IdentityAvatarComponent } from './identity-avatar.component';

/** The large icon of an app, on pages about it. */
@Component({
  selector: 'halvio-integration-icon',
  imports: [IdentityAvatarComponent],
  template: `<halvio-identity-avatar [avatar]="avatar()" [size]="size()" />`,
})
export class IntegrationIconComponent {
  readonly integration = input.required<AvatarApp>();
  readonly size = input<AvatarSize>('x-large');

  protected readonly avatar = computed(() => buildIdentityAvatar({ integration: this.integration() }));
}
