import { Component, ElementRef, computed, input, model, signal, viewChild } from '@angular/core';

import { SpaceIcons } from '@client/orgs/space-icons';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChoiceGridComponent, GridChoice } from '@client/ui-kit/choice-grid/choice-grid.component';
import { IconComponent, Image_Fill } from '@client/ui-kit/icons';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

import { COLOR_CHOICES } from '../channel-details/color-choices';
import { squarePicture } from './square-picture';

/** The drawn icon of a space: a key of `SpaceIcons` and a preset colour. */
export interface SpaceIcon {
  readonly iconColor: number;
  readonly iconEmoji: string;
}

const PICTURE_SIDE = 160;

/** Chooses how a space is recognised: a drawn icon in a colour, or a picture of its own. */
@Component({
  selector: 'halvio-space-icon-selector',
  imports: [ButtonComponent, ChoiceGridComponent, IconComponent, TabGroupComponent],
  templateUrl: './space-icon-selector.component.html',
  styleUrl: './space-icon-selector.component.scss',
})
export class SpaceIconSelectorComponent {
  readonly icon = model.required<SpaceIcon>();
  /** A data address, empty without a picture. */
  readonly picture = model.required<string>();
  readonly disabled = input(false);

  protected readonly tabs: readonly Tab[] = [
    { alias: 'icon', label: 'Icon' },
    { alias: 'upload', label: 'Upload' },
  ];
  protected readonly tab = signal('icon');
  protected readonly state = signal<'ready' | 'reading' | 'unreadable'>('ready');

  protected readonly emptyIcon = Image_Fill;
  protected readonly colors = COLOR_CHOICES;
  protected readonly icons = computed(() =>
    [...SpaceIcons].map(([value, icon]): GridChoice<string> => ({
      value,
      label: value,
      icon,
      color: this.icon().iconColor,
    })),
  );

  private readonly file = viewChild.required<ElementRef<HTMLInputElement>>('file');

  protected choose(part: Partial<SpaceIcon>): void {
    this.icon.update((icon) => ({ ...icon, ...part }));
    this.remove();
  }

  protected browse(): void {
    this.file().nativeElement.click();
  }

  protected async read(): Promise<void> {
    const field = this.file().nativeElement;
    const file = field.files?.[0];
    if (!file) {
      return;
    }
    this.state.set('reading');
    try {
      const picture = await squarePicture(file, PICTURE_SIDE);
      // Somebody may have chosen a drawn icon while the picture was being read.
      if (this.state() === 'reading') {
        this.picture.set(picture);
        this.state.set('ready');
      }
    } catch {
      this.state.set('unreadable');
    }
    // Clears the field, so that the same file can be chosen again.
    field.value = '';
  }

  protected remove(): void {
    this.picture.set('');
    this.state.set('ready');
  }
}
