import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, inject, input, viewChild } from '@angular/core';

import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { PictureEdit } from '@client/ui-kit/cropper/picture-edit';
import { IconComponent, Image_Fill } from '@client/ui-kit/icons';
import { Org } from '@common/protocol/people-records';

import { OrgSettingsFacade } from './org-settings.facade';

/** The icon of the org, which an admin crops out of a picture. */
@Component({
  selector: 'halvio-org-logo-upload',
  imports: [ButtonComponent, IconComponent, NgComponentOutlet, OrgLogoComponent],
  template: `
    <h3 class="input-label">Organization Icon</h3>
    <p class="input-description">Your organization icon is a way for you to visually identity it</p>
    <div class="row">
      @if (org().logoUrl) {
        <vyn-org-logo size="upload-preview" [org]="org()" />
      } @else {
        <vyn-icon class="icon-callout x-large-callout icon-callout-neutral" [icon]="icons.Image_Fill" />
      }
      <input #files type="file" accept="image/*" hidden (change)="logo.pickFrom(files)" />
      <button
        #upload
        type="button"
        class="vyn-button vyn-primary"
        [attr.aria-busy]="logo.isProcessing()"
        (click)="files.click()"
      >
        Upload
      </button>
      @if (org().logoUrl) {
        <button type="button" class="vyn-button vyn-secondary" (click)="remove()">Remove</button>
      }
    </div>
    @if (logo.error(); as error) {
      <p class="input-error" role="alert">{{ error }}</p>
    }
    @if (logo.file()) {
      <ng-container *ngComponentOutlet="logo.cropper() ?? null; inputs: { edit: logo }" />
    }
  `,
  styles: `
    :host {
      display: block;
    }

    h3 {
      margin: 0;
    }

    .row {
      display: flex;
      gap: 8px;
      align-items: center;
    }

    vyn-org-logo,
    vyn-icon {
      margin-right: 8px;
    }
  `,
})
export class OrgLogoUploadComponent {
  readonly org = input.required<Org>();

  private readonly upload = viewChild.required<string, ElementRef<HTMLElement>>('upload', {
    read: ElementRef,
  });
  private readonly settings = inject(OrgSettingsFacade);
  protected readonly icons = { Image_Fill };
  protected readonly logo = new PictureEdit({
    upload: (imageData) => this.settings.updateOrgLogo(this.org().id, imageData),
    remove: () => this.settings.removeOrgLogo(this.org().id),
  });

  protected remove(): void {
    this.logo.close();
    this.upload().nativeElement.focus();
    // A toast tells of a failure.
    this.settings.removeOrgLogo(this.org().id).catch(() => undefined);
  }
}
