import { Injector, Service, computed, inject, runInInjectionContext } from '@angular/core';

import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { Features } from '@client/core/features/features';

import { ownOtherOrgs } from '../right-nav/other-orgs';
import { Destination } from '../shell-places';
import { GoToItem, chatItems, highPriority, orgItem, spaceItem } from './go-to-items';

/** Where the person's other orgs stand among the destinations of features. */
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
      this.destinations().filter(({ isShown }) => isShown?.() ?? true),
    );
    return [
      ...chatItems({
        channels: channels(),
        channelMap: channelMap(),
        threads: allThreadSummaries(),
        unreads: unreadsMap(),
      }),
      ...spaces().map(spaceItem),
      ...destinations.filter(({ order }) => order < ORGS).map(this.toItem),
      ...this.otherOrgs().map(orgItem),
      ...destinations.filter(({ order }) => order >= ORGS).map(this.toItem),
    ];
  });
  readonly goToHighPriority = computed(() => highPriority(this.goToItems()));

  private readonly toItem = ({ name, description, keywords, icon, run }: Destination): GoToItem => ({
    key: `destination ${name}`,
    action: 'OpenDestination',
    name,
    description,
    keywords,
    icon,
    run: () => runInInjectionContext(this.injector, run),
  });
}
