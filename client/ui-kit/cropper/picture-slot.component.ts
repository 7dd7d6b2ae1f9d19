import { NgComponentOutlet } from '@angular/common';
import { Component, input } from '@angular/core';

import { ButtonComponent } from '../button/button.component';
import { Edit_Fill } from '../icons/generated/Edit_Fill';
import { Image_Fill } from '../icons/generated/Image_Fill';
import { IconComponent } from '../icons/icon.component';
import { LoaderComponent } from '../loader/loader.component';
import { PictureEdit } from './picture-edit';

/** The place of a picture in a form: shows it, and lets people choose, crop and remove it. */
@Component({
  selector: 'vyn-picture-slot',
  imports: [ButtonComponent, IconComponent, LoaderComponent, NgComponentOutlet],
  template: `
    <input #files type="file" accept="image/*" hidden (change)="edit().pickFrom(files)" />
    <button
      #picture
      type="button"
      class="picture"
      [class.round]="isRound()"
      [class.empty]="!edit().preview()"
      [attr.aria-label]="edit().preview() ? 'Change ' + name() : null"
      [attr.aria-busy]="edit().isProcessing()"
      (click)="files.click()"
    >
      @if (edit().isProcessing()) {
        <vyn-loader />
      } @else if (edit().preview(); as url) {
        <img alt="" [src]="url" />
        <span class="edit"><vyn-icon [icon]="icons.Edit_Fill" /></span>
      } @else {
        <vyn-icon [icon]="icons.Image_Fill" />
        Add photo
      }
    </button>
    @if (edit().preview()) {
      <button type="button" class="vyn-button vyn-tertiary" (click)="edit().remove(); picture.focus()">
        Remove
      </button>
    }
    <p class="input-error" role="alert">{{ edit().error() }}</p>
    @if (edit().file()) {
      <ng-container *ngComponentOutlet="edit().cropper() ?? null; inputs: { edit: edit() }" />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 8px;
      justify-items: center;
    }

    .picture {
      position: relative;
      display: grid;
      gap: 4px;
      align-content: center;
      justify-items: center;
      width: 112px;
      height: 112px;
      overflow: hidden;
      border: 1px solid var(--color-border-secondary);
      border-radius: 32px;
      background: var(--color-surface-muted);
      color: var(--color-text-secondary);
      font: var(--type-label);
      cursor: pointer;

      &.round {
        border-radius: 50%;
      }

      &.empty:hover {
        background: var(--color-surface-hover);
        color: var(--color-text-primary);
      }
    }

    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }

    .edit {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      background: rgb(0 0 0 / 45%);
      color: #fff;
      opacity: 0;
      transition: opacity 0.15s;

      :is(:hover, :focus-visible) > & {
        opacity: 1;
      }
    }

    .input-error {
      text-align: center;

      &:empty {
        display: none;
      }
    }
  `,
})
export class PictureSlotComponent {
  readonly edit = input.required<PictureEdit>();
  /** What the picture is, for screen readers: "your photo". */
  readonly name = input.required<string>();
  readonly isRound = input(false);

  protected readonly icons = { Edit_Fill, Image_Fill };
}
