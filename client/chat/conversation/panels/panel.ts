import { Route } from '@angular/router';

import { FeatureEntry } from '@client/core/features/features';
import { featureFlagGuard } from '@client/core/flags/feature-flag.guard';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Icon } from '@client/ui-kit/icons';
import { InternalChat } from '@common/protocol/chat-records';

/** Something beside a conversation. Its component reads the conversation from `ChannelContext` and `ViewState`. */
export interface Panel extends FeatureEntry {
  /** The panel's address below that of the conversation. */
  readonly path: string;
  readonly load: LoadComponent;
  /** The panel's button in the header of the conversation. */
  readonly button?: {
    readonly name: string;
    readonly icon: Icon;
    readonly isShown?: (channel: InternalChat) => boolean;
    /** A dot on the button tells that something new waits in the panel. */
    readonly hasNews?: (channel: InternalChat) => boolean;
  };
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly panels?: readonly Panel[];
  }
}

export const panelRoute = ({ path, load, flags = [] }: Panel): Route => ({
  path,
  loadComponent: load,
  data: { isPanel: true, featureFlag: flags },
  canActivate: flags.length > 0 ? [featureFlagGuard] : [],
});
