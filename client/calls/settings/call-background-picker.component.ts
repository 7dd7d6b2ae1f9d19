/*
 * Offers no background, blur effects, ready-made pictures and the pictures of the person and the
 * org, and holds the choice as one key. The choice is a two-way model, so the parent sees each
 * change. New and deleted pictures are only reported through outputs; storing them is left to the
 * parent, which reports progress back through `isUploading`. A picked file first goes through
 * `takePicture`, and is passed on only if that yields a picture.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, model, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  Blur_High,
  Blur_Low,
  Blur_Medium,
  Delete_Outline,
  Plus,
  Prohibit_Duotone,
  Upload,
} from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import type { CallBackgroundsState } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture, takePicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { cannedBackgroundThumbnailUrl, cannedCallBackgrounds } from '../filters/canned-call-backgrounds';

/**
 * Shared by all pickers of the page, so it has to live outside the class.
 */
let count = 0;

/** Chooses what stands behind the person. Whoever shows it applies the choice and keeps the person's own picture. */
@Component({
  selector: 'halvio-call-background-picker',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    IconComponent,
    LoaderComponent,
    MatTooltip,
    NgTemplateOutlet,
  ],
  templateUrl: './call-background-picker.component.html',
  styleUrls: ['../backgrounds/background-tiles.scss', './call-background-picker.component.scss'],
  host: { role: 'group', 'aria-label': 'Background' },
})
export class CallBackgroundPickerComponent {
  /**
   * Holds `none`, a blur key, or the key of a picture. Pictures of the person and of the org have
   * different prefixes, so equal ids can't be mixed up.
   */
  readonly selectedFilter = model<BackgroundFilterKey>('none');
  /** The pictures that can be chosen; without them only effects are offered. */
  readonly pictures = input<CallBackgroundsState>();
  /** Whether the person's new picture is being uploaded. */
  readonly isUploading = input(false);
  readonly fileSelected = output<PickedPicture>();
  readonly userImageDeleted = output();

  /**
   * Differs for each instance: the first picker gets `call-background-0`, the next
   * `call-background-1`. Two pickers on one page thus don't share a name.
   */
  protected readonly name = `call-background-${count++}`;
  protected readonly icons = { Delete_Outline, Plus, Upload };
  /**
   * `as const` keeps the keys as literal types, so that they fit `BackgroundFilterKey` instead of
   * widening to `string`.
   */
  protected readonly effects = [
    { key: 'none', label: 'None', icon: Prohibit_Duotone },
    { key: 'blur-low', label: 'Light blur', icon: Blur_Low },
    { key: 'blur-medium', label: 'Medium blur', icon: Blur_Medium },
    { key: 'blur-high', label: 'High blur', icon: Blur_High },
  ] as const;
  private readonly notifications = inject(NotificationService);
  private readonly assets = inject(LocationConfigService).assetsLocation;
  /**
   * Built once per picker, as neither the list nor the location of the assets is a signal.
   * `assets` has to be set above, because fields are initialised in order.
   */
  protected readonly cannedBackgrounds = cannedCallBackgrounds.map((one) => ({
    ...one,
    thumbnailUrl: cannedBackgroundThumbnailUrl(one.id, this.assets),
  }));

  /**
   * Id `42` becomes `image-user-42`. Deleting compares against this same key, so both have to be
   * built here.
   */
  protected readonly userKey = (id: string): BackgroundFilterKey => `image-user-${id}`;
  protected readonly orgKey = (id: string): BackgroundFilterKey => `image-org-${id}`;

  /**
   * If the deleted picture is the chosen one, the choice goes back to `none` before the parent
   * hears of the deletion, so it never keeps a key whose picture is gone. Any other choice stays.
   * The event carries no id.
   */
  protected deleteUserImage(id: string): void {
    if (this.selectedFilter() === this.userKey(id)) {
      this.selectedFilter.set('none');
    }
    this.userImageDeleted.emit();
  }

  protected async handleFileSelected(field: HTMLInputElement): Promise<void> {
    const picture = await takePicture(field, this.notifications);
    // Without a picture nothing is emitted, and the present choice stays. A new picture isn't
    // selected here either; the parent sets the filter once it has a key for it.
    if (picture) {
      this.fileSelected.emit(picture);
    }
  }
}
