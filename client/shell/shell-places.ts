import { Data } from '@angular/router';

import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { FeatureEntry } from '@client/core/features/features';
import { AccountSettingsPage } from '@client/orgs/account-settings-events';
import { CommandEntry } from '@client/ui-kit/commands/command-entry';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Icon } from '@client/ui-kit/icons';
import { InternalChat } from '@common/protocol/chat-records';

/** A whole page that replaces the conversation. */
export interface Page extends FeatureEntry {
  /** The first segment of the address. No chat is looked for below it. */
  readonly path: string;
  readonly title?: string;
  readonly load: LoadComponent;
  /** Pages that show inside this one, at its `router-outlet`. */
  readonly children?: readonly {
    readonly path: string;
    readonly load: LoadComponent;
    readonly data?: Data;
  }[];
  /** A link in the left bar that opens the page, and leads back to the chat. */
  readonly link?: {
    readonly name: string;
    readonly icon: Icon;
    readonly badge?: () => string | number | undefined;
  };
}

/**
 * A panel at the right of the shell. Only one is open at a time; a `RightPanel` in a service of the feature
 * takes care of that.
 */
export interface SidePanel extends FeatureEntry {
  readonly id: string;
  readonly name: string;
  readonly width: number;
  readonly minWidth: number;
  readonly isVisible: () => boolean;
  readonly load: LoadComponent;
  /** The button in the tray that opens and closes the panel. */
  readonly button?: Pick<CommandEntry, 'icon' | 'badge' | 'badgeColor' | 'shortcut' | 'run'>;
}

/**
 * Something in the tray that is more than a button, for as long as it is needed. Below 10 it stands at the top, under
 * the person's other organizations.
 */
export interface TrayControl extends FeatureEntry {
  readonly isShown: () => boolean;
  readonly load: LoadComponent;
}

/**
 * Something that stays open beside all pages. Its component places itself in the row of the page and its panels,
 * and gets `panelWidth` while a panel is open there.
 */
export interface Companion extends FeatureEntry {
  readonly isShown: () => boolean;
  readonly load: LoadComponent;
}

/** Something that listens from the start, for instance to the bus. */
export interface Listener extends FeatureEntry {
  /** Runs once, with the shell: `takeUntilDestroyed` ends with it. */
  readonly start: () => void;
}

/** A parameter of the address that makes the page do something once, such as `?poll=7`. */
export interface AddressOrder extends FeatureEntry {
  readonly parameter: string;
  /** Further parameters that belong to it. */
  readonly details?: readonly string[];
  readonly run: (value: string, details: Readonly<Record<string, string>>) => unknown;
}

/** A page of the account settings. It can close them by `MatDialogRef`. */
export interface SettingsPage extends FeatureEntry {
  readonly id: AccountSettingsPage;
  readonly name: string;
  readonly load: LoadComponent;
}

/** Takes what is dropped on a chat in the left bar. */
export interface ChatDrop extends FeatureEntry {
  /** The data type of the drag that it takes. */
  readonly type: string;
  readonly accepts: (chatId: string) => boolean;
  readonly take: (data: DataTransfer, chatId: string) => void;
}

/** A place that the go-to switcher finds. Those above 20 stand below the person's other organizations. */
export interface Destination extends CommandEntry {
  /** The description of the place, such as "Go to Teammates page". */
  readonly description: string;
  /** More words that find it. */
  readonly keywords?: readonly string[];
}

/** One of the places that a `DestinationList` has. */
export interface ListedDestination extends Pick<Destination, 'name' | 'description'> {
  readonly id: string;
  /** A text behind the name. It finds the place as well. */
  readonly detail?: string;
  readonly logoUrl?: string;
  readonly logoVersion?: number;
  readonly avatarColor?: number;
  readonly run: () => void;
}

/** Places of one kind that the go-to switcher finds, as many as there are now. */
export interface DestinationList extends FeatureEntry {
  readonly isShown?: () => boolean;
  readonly list: () => readonly ListedDestination[];
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly pages?: readonly Page[];
    readonly sidePanels?: readonly SidePanel[];
    readonly destinations?: readonly (Destination | DestinationList)[];
    readonly listeners?: readonly Listener[];
    readonly addressOrders?: readonly AddressOrder[];
    /** Pages of the account settings. */
    readonly settingsPages?: readonly SettingsPage[];
    /** Entries for the menu of a chat in the left bar, between reading it and its notifications. */
    readonly chatCommands?: readonly CommandEntry<InternalChat>[];
    /** Takers of what is dragged onto a chat in the left bar. */
    readonly chatDrops?: readonly ChatDrop[];
    /** Commands for a space. The first one opens with a click on the space's heading. */
    readonly spaceCommands?: readonly CommandEntry<ViewSpace>[];
    readonly companions?: readonly Companion[];
    readonly trayControls?: readonly TrayControl[];
    /** Buttons of the tray, among updates (20), notifications (60) and documentation (80). */
    readonly trayCommands?: readonly CommandEntry[];
    /** Entries at the end of the notifications' menu. */
    readonly notificationCommands?: readonly CommandEntry[];
    /** Entries for the person's own menu, before the way out. */
    readonly accountCommands?: readonly CommandEntry[];
    /** Commands for the person's own status. The first one opens with a click on it. */
    readonly statusCommands?: readonly CommandEntry[];
  }
}
