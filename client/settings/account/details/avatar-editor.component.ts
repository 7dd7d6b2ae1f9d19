import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, computed, inject, input, viewChild } from '@angular/core';

import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { PictureEdit } from '@client/ui-kit/cropper/picture-edit';

/** The person's own picture, with the ways to change and remove it. */
@Component({
  selector: 'halvio-avatar-editor',
  imports: [AvatarComponent, ButtonComponent, NgComponentOutlet],
  template: `
    <vyn-avatar
      size="upload-preview"
      [src]="user().photoUrl"
      [srcVersion]="user().photoVersion"
      [name]="user().displayName"
      [color]="user().avatarColor"
      [loadingUser]="isLoading()"
    />
    <input #files type="file" accept="image/*" hidden (change)="edit.pickFrom(files)" />
    <div class="buttons">
      <button
        #choose
        class="vyn-button vyn-primary"
        [attr.aria-busy]="edit.isProcessing() || null"
        (click)="files.click()"
      >
        {{ user().photoUrl ? 'Update image' : 'Add image' }}
      </button>
      @if (user().photoUrl) {
        <button class="vyn-button vyn-tertiary" (click)="remove()">Remove image</button>
      }
    </div>
    <p class="input-error" role="alert">{{ edit.error() }}</p>
    @if (edit.file()) {
      <ng-container *ngComponentOutlet="edit.cropper() ?? null; inputs: { edit }" />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr);
      gap: 4px 16px;
      align-items: center;
    }

    .buttons {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }

    .input-error {
      grid-column: 1 / -1;

      &:empty {
        display: none;
      }
    }
  `,
})
export class AvatarEditorComponent {
  readonly user = input.required<OrgUser>();

  private readonly users = inject(UsersFacade);
  protected readonly isLoading = computed(() => !this.users.attemptedUserIdsMap().has(this.user().id));

  private readonly choose = viewChild.required<string, ElementRef<HTMLElement>>('choose', {
    read: ElementRef,
  });
  protected readonly edit = new PictureEdit({
    upload: (image) => this.users.uploadUserAvatar(this.user().id, image),
    remove: () => this.users.removeUserAvatar(this.user().id),
  });

  protected remove(): void {
    // A toast tells of a failure.
    this.users.removeUserAvatar(this.user().id).catch(() => undefined);
    // Moves the focus, since this button disappears with the picture.
    this.choose().nativeElement.focus();
  }
}
