import { Component, booleanAttribute, computed, effect, inject, input } from '@angular/core';

import { SpaceIcons } from '@client/orgs/space-icons';
import { DirectMessage_Fill, IconComponent } from '@client/ui-kit/icons';
import { Space } from '@common/protocol/chat-records';

import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';

const DIRECT_MESSAGES = 'direct-message';
const DEFAULT = 'home';
/** Pictures are fetched after this time, so that spaces that are only scrolled past load none. */
const FETCH_DELAY_MS = 200;

/** What the icon reads. The entry for direct messages has no id. */
export type SpaceIconSubject = Partial<
  Pick<Space, 'id' | 'iconEmoji' | 'iconColor' | 'hasIconImage' | 'iconImageVersion'>
>;

/** The picture or pictogram of a space. Classes such as "small-icon" on the element choose its size. */
@Component({
  selector: 'halvio-space-icon',
  imports: [IconComponent],
  template: `
    @if (space()?.hasIconImage) {
      @if (imageSrc(); as src) {
        <img alt="uploaded space icon" [src]="src" />
      }
    } @else if (space()) {
      <vyn-icon [class]="'color-preset-' + (space()?.iconColor ?? 0)" [icon]="pictogram()" />
    }
  `,
  styleUrl: './space-icon.component.scss',
  host: { '[class.has-image]': 'space()?.hasIconImage', '[class.include-callout]': 'includeCallout()' },
})
export class SpaceIconComponent {
  readonly space = input.required<SpaceIconSubject | undefined>();
  readonly includeCallout = input(false, { transform: booleanAttribute });

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);

  protected readonly imageSrc = computed(() => this.data.spaceIcons()[this.space()?.id ?? '']);
  protected readonly pictogram = computed(() => {
    const key = this.space()?.iconEmoji ?? '';
    return key === DIRECT_MESSAGES ? DirectMessage_Fill : (SpaceIcons.get(key) ?? SpaceIcons.get(DEFAULT));
  });

  private readonly wantedImage = computed(
    () => {
      const { id = '', hasIconImage, iconImageVersion = 0 } = this.space() ?? {};
      return hasIconImage ? { id, version: iconImageVersion } : undefined;
    },
    { equal: (a, b) => a?.id === b?.id && a?.version === b?.version },
  );

  constructor() {
    effect((onCleanup) => {
      const image = this.wantedImage();
      if (image) {
        // A toast tells of a failure; the box stays empty.
        const fetch = () => this.store.getSpaceIcon(image.id, image.version);
        const timer = setTimeout(fetch, FETCH_DELAY_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }
}
