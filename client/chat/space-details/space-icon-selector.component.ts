import { Component, ElementRef, OnInit, computed, input, output, signal, viewChild } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChoiceGridComponent } from '@client/ui-kit/choice-grid/choice-grid.component';
import { IconComponent, Image_Fill } from '@client/ui-kit/icons';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { Space } from '@common/protocol/chat-records';

import { COLOR_CHOICES, iconChoices } from '../channel-details/color-choices';
import { SpaceIconComponent } from '../icons/space-icon.component';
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
  imports: [ButtonComponent, ChoiceGridComponent, IconComponent, SpaceIconComponent, TabGroupComponent],
  templateUrl: './space-icon-selector.component.html',
  styleUrl: './space-icon-selector.component.scss',
})
export class SpaceIconSelectorComponent implements OnInit {
  /** The space whose stored picture is shown. */
  readonly space = input<Space>();
  readonly icon = input.required<SpaceIcon>();
  /** The data URL of a picture that has just been chosen, otherwise empty. */
  readonly picture = input.required<string>();
  readonly hasPicture = input.required<boolean>();
  readonly disabled = input(false);

  readonly iconChanged = output<SpaceIcon>();
  readonly addImage = output<string>();
  readonly removeImage = output();

  protected readonly tabs: readonly Tab[] = [
    { alias: 'icon', label: 'Icon' },
    { alias: 'upload', label: 'Upload' },
  ];
  protected readonly tab = signal('icon');
  protected readonly state = signal<'ready' | 'reading' | 'unreadable'>('ready');

  protected readonly emptyIcon = Image_Fill;
  protected readonly colors = COLOR_CHOICES;
  protected readonly icons = computed(() => iconChoices(this.icon().iconColor));

  /** No drawn icon is selected while the space has a picture, so that each of them can replace it. */
  protected readonly selected = computed(() =>
    this.picture() || this.hasPicture() ? { iconColor: -1, iconEmoji: '' } : this.icon(),
  );

  private readonly file = viewChild.required<ElementRef<HTMLInputElement>>('file');

  ngOnInit(): void {
    if (this.hasPicture()) {
      this.tab.set('upload');
    }
  }

  protected choose(part: Partial<SpaceIcon>): void {
    // Discards a picture that is still being read.
    this.state.set('ready');
    this.iconChanged.emit({ ...this.icon(), ...part });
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
      // A drawn icon may have been chosen while the picture was being read.
      if (this.state() === 'reading') {
        this.addImage.emit(picture);
        this.state.set('ready');
      }
    } catch {
      this.state.set('unreadable');
    }
    // Without this, choosing the same file again would raise no event.
    field.value = '';
  }

  protected remove(): void {
    this.state.set('ready');
    this.removeImage.emit();
  }
}
