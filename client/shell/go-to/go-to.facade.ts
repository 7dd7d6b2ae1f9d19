import { Injector, Service, computed, inject, runInInjectionContext } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Features } from '@client/core/features/features';

import { ownOtherOrgs } from '../right-nav/other-orgs';
import { Destination, DestinationList, ListedDestination } from '../shell-places';
import { GoToItem, chatItems, highPriority, orgItem, spaceItem } from './go-to-items';

/** The place of the person's other orgs among the destinations of features. */
const ORGS = 20;

/** Every place that the switcher can lead to, as it is now. */
@Service()
export class GoToFacade {
  private readonly data = inject(HalvioDataState);
  private readonly injector = inject(Injector);
  private readonly destinations = inject(Features).at('destinations');
  private readonly otherOrgs = ownOtherOrgs();

  readonly goToItems = computed((): readonly GoToItem[] => {
    const { channels, channelMap, allThreadSummaries, unreadsMap, spaces } = this.data;
    const destinations = runInInjectionContext(this.injector, () =>
      this.destinations()
        .filter(({ isShown }) => isShown?.() ?? true)
        .map((destination) => ({ order: destination.order, items: this.itemsOf(destination) })),
    );
    return [
      ...chatItems({
        channels: channels(),
        channelMap: channelMap(),
        threads: allThreadSummaries(),
        unreads: unreadsMap(),
      }),
      ...spaces().map(spaceItem),
      ...destinations.flatMap(({ order, items }) => (order < ORGS ? items : [])),
      ...this.otherOrgs().map(orgItem),
      ...destinations.flatMap(({ order, items }) => (order < ORGS ? [] : items)),
    ];
  });
  readonly goToHighPriority = computed(() => highPriority(this.goToItems()));

  private itemsOf(destination: Destination | DestinationList): readonly GoToItem[] {
    if ('list' in destination) {
      return destination.list().map(listedItem);
    }
    const { name, description, keywords, icon, run } = destination;
    return [
      {
        key: `destination ${name}`,
        action: 'OpenDestination',
        name,
        description,
        keywords,
        icon,
        run: () => runInInjectionContext(this.injector, run),
      },
    ];
  }
}

const listedItem = ({ id, logoUrl, logoVersion, avatarColor, ...place }: ListedDestination): GoToItem => ({
  ...place,
  key: `place ${id}`,
  action: 'OpenDestination',
  avatarUrl: logoUrl,
  avatarVersion: logoVersion,
  iconColor: avatarColor,
});
