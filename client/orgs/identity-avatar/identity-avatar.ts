/*
 * Decides what to draw for a person, a bot or an app. buildIdentityAvatar settles name, color and
 * shape first, then takes the first picture it finds: a brand icon, the bot's photo, the user's
 * photo, and initials if there is none. The kind field tells which of the three shapes came out,
 * and avatarPhotoUrl accepts them all but answers for photos alone.
 */
import { Icon } from '@client/ui-kit/icons/icon';
import { Brand_AzureDevops } from '@client/ui-kit/icons/generated/Brand_AzureDevops';
import { Brand_Giphy } from '@client/ui-kit/icons/generated/Brand_Giphy';
import { Brand_GoogleCalendar } from '@client/ui-kit/icons/generated/Brand_GoogleCalendar';
import { Integration } from '@common/protocol/org-records';
import { User, UserType } from '@common/protocol/people-records';

/** How a person or an app is shown, the same everywhere. */
export type IdentityAvatar = {
  readonly name: string;
  readonly color: number;
  /** An app or its bot: drawn as a squircle and never with a presence. */
  readonly isApp: boolean;
  readonly squircle: boolean;
} & (
  | { readonly kind: 'Icon'; readonly icon: Icon }
  | { readonly kind: 'Photo'; readonly src: string; readonly srcVersion?: number }
  | { readonly kind: 'Initials' }
);

type Person = Pick<User, 'userType' | 'fullName' | 'photoUrl' | 'photoVersion' | 'avatarColor'> & {
  readonly displayName?: string;
};

export type AvatarApp = Pick<Integration, 'name' | 'icon'> & {
  /** `null` for an app that the org has made itself, whatever its name. */
  readonly catalogEntryId?: string | null;
  readonly avatarColor?: number;
  readonly botUser?: Partial<NonNullable<Integration['botUser']>> & { readonly displayName?: string };
};

const ICONS_BY_KEY: ReadonlyMap<string, Icon> = new Map([
  ['giphy', Brand_Giphy],
  ['google-calendar', Brand_GoogleCalendar],
]);
/**
 * Fallback for apps whose icon key is absent or not in the map above. Azure DevOps is found by
 * name alone, and the match is exact, including case.
 */
const ICONS_BY_NAME: ReadonlyMap<string, Icon> = new Map([
  ['Giphy', Brand_Giphy],
  ['Azure DevOps', Brand_AzureDevops],
  ['Google Calendar', Brand_GoogleCalendar],
]);

export function buildIdentityAvatar({
  user,
  integration,
}: {
  readonly user?: Person;
  readonly integration?: AvatarApp;
}): IdentityAvatar {
  const bot = integration?.botUser;
  const isApp = integration !== undefined || user?.userType === UserType.IntegrationBot;
  // A user's names go before the bot's and the app's, while the bot's color goes before the
  // user's. With the bot { name: 'Build bot', avatarColor: 5 } the app 'Giphy' is shown as 'Build
  // bot' in color 5. Without any color it is 1.
  const identity = {
    name: user?.displayName ?? user?.fullName ?? bot?.displayName ?? bot?.name ?? integration?.name ?? '',
    color: bot?.avatarColor ?? user?.avatarColor ?? integration?.avatarColor ?? 1,
    isApp,
    squircle: isApp,
  };
  // Apps of the org's own skip the lookup, or one that happens to be called 'Giphy' would wear the
  // brand's icon.
  const icon = integration && isFromCatalog(integration) ? integrationBrandIcon(integration) : undefined;
  if (icon) {
    return { ...identity, kind: 'Icon', icon };
  }
  // The bot's photo gets the fixed version 0, so '/bot.png' becomes '/bot.png?version=0'.
  if (bot?.photoUrl) {
    return { ...identity, kind: 'Photo', src: bot.photoUrl, srcVersion: 0 };
  }
  if (user?.photoUrl) {
    return { ...identity, kind: 'Photo', src: user.photoUrl, srcVersion: user.photoVersion };
  }
  return { ...identity, kind: 'Initials' };
}

export function integrationBrandIcon({ icon, name }: Pick<AvatarApp, 'icon' | 'name'>): Icon | undefined {
  return ICONS_BY_KEY.get(icon ?? '') ?? ICONS_BY_NAME.get(name);
}

/** The address of the photo, which is another one for each version. */
export function avatarPhotoUrl(avatar: IdentityAvatar): string | undefined {
  if (avatar.kind !== 'Photo') {
    return undefined;
  }
  const { src, srcVersion } = avatar;
  // An address without a known version, or with one already in its query, stays as it is:
  // '/a.png?v=1' is kept, while '/a.png' with version 4 becomes '/a.png?version=4'.
  const hasVersion = srcVersion === undefined || /[?&](?:version|v)=/.test(src);
  return hasVersion ? src : `${src}?version=${srcVersion}`;
}

function isFromCatalog({ catalogEntryId }: AvatarApp): boolean {
  // A missing id counts as the catalogue, so a caller that knows just a name still gets the icon.
  // Null doesn't, which is why the two are told apart here.
  return catalogEntryId === undefined || Boolean(catalogEntryId);
}
