import { Data } from '@angular/router';

import { ViewSpace } from '@client/chat/state/chat-section-utils';
import { FeatureEntry } from '@client/core/features/features';
import { InternalChat } from '@client/core/records/chat-records';
import { Command } from '@client/ui-kit/commands/command';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Icon } from '@client/ui-kit/icons';

/** A whole page in the place of a conversation. */
export interface Page extends FeatureEntry {
  /** One segment: no chat is ever found below it. */
  readonly path: string;
  readonly title?: string;
  readonly load: LoadComponent;
  /** Shown inside the page, at its `router-outlet`. */
  readonly children?: readonly {
    readonly path: string;
    readonly load: LoadComponent;
    readonly data?: Data;
  }[];
  /** Leads there from the left bar, and back to the chat. */
  readonly link?: {
    readonly name: string;
    readonly icon: Icon;
    readonly badge?: () => string | number | undefined;
  };
}

/** Docked at the right of the shell, where one at a time is open: a `RightPanel` in a service of the feature sees to that. */
export interface SidePanel extends FeatureEntry {
  readonly id: string;
  readonly name: string;
  readonly width: number;
  readonly minWidth: number;
  readonly isVisible: () => boolean;
  readonly load: LoadComponent;
  /** Opens and closes it, in the tray. */
  readonly button?: Pick<Command, 'icon' | 'badge' | 'run'>;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly pages?: readonly Page[];
    readonly sidePanels?: readonly SidePanel[];
    /** In the menu of a chat in the left bar, between reading it and its notifications. */
    readonly chatCommands?: readonly Command<InternalChat>[];
    /** The first one is what the heading of a space opens. */
    readonly spaceCommands?: readonly Command<ViewSpace>[];
    /** In the tray, among updates (20), notifications (60) and documentation (80). */
    readonly trayCommands?: readonly Command[];
    /** At the end of the notifications' menu. */
    readonly notificationCommands?: readonly Command[];
    /** In the person's own menu, before the way out. */
    readonly accountCommands?: readonly Command[];
    /** The first one is what the person's own status opens. */
    readonly statusCommands?: readonly Command[];
  }
}
