import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, input, output } from '@angular/core';
import { MatDialogTitle } from '@angular/material/dialog';

import { ButtonComponent } from '../button/button.component';
import { Close_Large } from '../icons/generated/Close_Large';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';

/** The top of a dialog: title, subtitle, what the screen puts beside them, and the close button. */
@Component({
  selector: 'vyn-dialog-header',
  imports: [ButtonComponent, IconComponent, MatDialogTitle, NgTemplateOutlet],
  template: `
    <div class="row">
      <ng-content select="[header-left]" />
      @if (iconTemplate(); as template) {
        <ng-container [ngTemplateOutlet]="template" />
      } @else if (iconMarkup()) {
        <vyn-icon [icon]="iconMarkup()" />
      }
      @if (mainTitle()) {
        <h3 mat-dialog-title class="title" dir="auto" [title]="mainTitle()">{{ mainTitle() }}</h3>
      } @else {
        <span class="title"></span>
      }
      @if (rightContent(); as template) {
        <div class="right-content"><ng-container [ngTemplateOutlet]="template" /></div>
      }
      <ng-content select="[header-right]" />
      @if (showCloseButton()) {
        <button
          class="vyn-button vyn-tertiary close-button"
          aria-label="Close"
          [icon]="icons.Close_Large"
          (click)="closed.emit()"
        ></button>
      }
    </div>
    @if (subtitle()) {
      <p class="subtitle">{{ subtitle() }}</p>
    }
  `,
  styleUrl: './dialog-header.component.scss',
})
export class DialogHeaderComponent {
  readonly mainTitle = input<string>();
  readonly subtitle = input<string>();
  readonly showCloseButton = input(false);
  readonly icon = input<Icon | TemplateRef<unknown>>();
  readonly rightContent = input<TemplateRef<unknown>>();
  readonly closed = output();

  protected readonly icons = { Close_Large };
  protected readonly iconTemplate = computed(() => {
    const icon = this.icon();
    return icon instanceof TemplateRef ? icon : undefined;
  });
  protected readonly iconMarkup = computed(() => {
    const icon = this.icon();
    return icon instanceof TemplateRef ? undefined : icon;
  });
}
