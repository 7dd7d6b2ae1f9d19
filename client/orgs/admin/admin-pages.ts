import { FeatureEntry } from '@client/core/features/features';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Icon } from '@client/ui-kit/icons/icon';
import { TextOf } from '@common/protocol/text-enum';

export const AdminNavAliases = {
  Home: 'home',
  Users: 'users',
  UserGroup: 'user-group',
  Security: 'security',
  Audit: 'audit',
  ExternalConnections: 'external-connections',
  ExternalConnection: 'external-connection',
  CreateExternalConnection: 'create-connection',
  Integrations: 'integrations',
  Integration: 'integration',
  Announcements: 'announcements',
  AnnouncementDetails: 'announcement-details',
  Emojis: 'emojis',
} as const;
export type AdminNavAliases = TextOf<typeof AdminNavAliases>;

/**
 * A page of the panel in which an org is managed. Its component has the input `rightSideBuffer`: the pixels up to
 * the window's edge, where its scroll bar stands.
 */
export interface AdminPage extends FeatureEntry {
  readonly alias: AdminNavAliases;
  /** Whether the person may see the page. It closes for anybody who no longer may. */
  readonly isShown?: () => boolean;
  /** Its entry in the panel's list. A page without one is opened by another page, through `AdminNavigation`. */
  readonly link?: { readonly name: string; readonly icon: Icon };
  readonly load: LoadComponent;
}

/** A section on the page with the org's own details, for which another feature is responsible. */
export interface OrgDetailsSection extends FeatureEntry {
  /** The height that is kept for it while it loads, in pixels, so that nothing jumps when it comes. */
  readonly height: number;
  readonly load: LoadComponent;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly adminPages?: readonly AdminPage[];
    readonly orgDetails?: readonly OrgDetailsSection[];
  }
}
