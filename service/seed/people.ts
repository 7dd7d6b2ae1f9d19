/*
 * Describes the demo's orgs, people and groups as plain data, which is built once when the module
 * loads. Entries refer to each other by text: people by address or short name, orgs by their full
 * name, so a changed spelling has to be changed wherever it is used. The address helpers are
 * constants and have to stay above the list, while the functions that build people and bots are
 * hoisted and can stand below it.
 */
import type { SecurityPolicy } from '@common/protocol/org-records';
import type { Roles, UserType } from '@common/protocol/people-records';

/** A person of a demo org, or a bot if there is no e-mail address. */
export interface SeedPerson {
  readonly firstName: string;
  /**
   * May be empty, as it is for the bot Zib.
   */
  readonly lastName: string;
  /**
   * The same address can appear in two orgs for the same person, as with Ann and Kaya. It needn't
   * have the domain of the org: the guest Oskar has one of his own.
   */
  readonly email?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  /**
   * A time zone name of the IANA database. It often names another city than the location, as that
   * database doesn't have a zone for every city: Porto goes with Europe/Lisbon.
   */
  readonly timezone?: string;
  /** The roles besides that of a member, which everybody has. */
  readonly roles?: readonly Roles[];
  /**
   * Given for bots in the list below and left out for people.
   */
  readonly userType?: UserType;
  readonly isGuestUser?: boolean;
  /** Whether they have got a mail, and haven't registered yet. */
  readonly isInvited?: boolean;
  /** The name of the connected org that the person comes from. */
  readonly connectedFrom?: string;
  /**
   * Here the emoji is written between colons, unlike the icon of a group.
   */
  readonly statuses?: readonly { readonly statusEmoji: string; readonly statusText: string }[];
}

export interface SeedGroup {
  readonly name: string;
  /**
   * The bare name without colons, such as rocket.
   */
  readonly iconEmoji: string;
  readonly iconColor: number;
  /**
   * Short names and not addresses. In the data below each one is the part before the @ of somebody
   * in the same org, so Inés is listed as ines. Guests can be members too, as Oskar is.
   */
  readonly members: readonly string[];
}

export interface SeedOrg {
  /**
   * Serves as a key as well: connectedFrom and toOrg repeat it letter by letter, and the chat seed
   * finds its places by the name of an org.
   */
  readonly name: string;
  /**
   * Has a different value for each org in the list.
   */
  readonly stytchOrgId: string;
  readonly avatarColor: number;
  /**
   * In the list below the owner comes first and the bot Zib last in every org.
   */
  readonly people: readonly SeedPerson[];
  /**
   * Required, so an org without groups has an empty list.
   */
  readonly groups: readonly SeedGroup[];
  /** How people sign in, where it isn't simply with a password. */
  readonly policy?: Partial<SecurityPolicy>;
  /** An open invitation to a connection, by the addresses of both people. */
  readonly invites?: { readonly from: string; readonly to: string; readonly toOrg: string };
  /** The name of the org's own sign-in provider. */
  readonly identityProvider?: string;
}

/**
 * These helpers go with the address and not with the org in which it is used: Ann keeps her
 * northwind address in Lantern Studio. The ending .example is reserved for examples, so no mail
 * can reach a real mailbox.
 */
const northwind = (name: string) => `${name}@northwind.example`;
const lantern = (name: string) => `${name}@lantern.example`;
const harbour = (name: string) => `${name}@harbour.example`;
const meadow = (name: string) => `${name}@meadow.example`;
/**
 * Used for the open invitation of Harbour Trust as well as for Iris herself, which keeps the two
 * addresses the same.
 */
const juniper = (name: string) => `${name}@juniper.example`;

/** The first two people of the first org are the demo accounts. The first one also works for the second org. */
export const ORGS: readonly SeedOrg[] = [
  {
    name: 'Northwind Labs',
    stytchOrgId: 'organization-northwind',
    avatarColor: 2,
    people: [
      {
        ...person('Ann', 'Keller', 'Product lead', 'Zürich', 'Europe/Zurich', northwind('ann')),
        roles: ['Org Owner', 'Halvio Admin'],
        statuses: [
          { statusEmoji: ':palm_tree:', statusText: 'Vacation' },
          { statusEmoji: ':headphones:', statusText: 'Focus time' },
        ],
      },
      {
        ...person('Ben', 'Sato', 'Engineer', 'Osaka', 'Asia/Tokyo', northwind('ben')),
        roles: ['Org Admin'],
        statuses: [
          { statusEmoji: ':fork_and_knife:', statusText: 'Lunch' },
          { statusEmoji: ':house:', statusText: 'Working from home' },
        ],
      },
      person('Mara', 'Okafor', 'Infrastructure', 'Lagos', 'Africa/Lagos', northwind('mara')),
      person('Lars', 'Winther', 'Engineer', 'Aarhus', 'Europe/Copenhagen', northwind('lars')),
      person('Inés', 'Duarte', 'Design', 'Porto', 'Europe/Lisbon', northwind('ines')),
      {
        ...person('Tomasz', 'Zieliński', 'Engineer', 'Gdańsk', 'Europe/Warsaw', northwind('tomasz')),
        nickname: 'Tomek',
      },
      person('Priya', 'Raman', 'Research', 'Bengaluru', 'Asia/Kolkata', northwind('priya')),
      person('Jonah', 'Whitfield', 'Support', 'Halifax', 'America/Halifax', northwind('jonah')),
      person('Léa', 'Fontaine', 'Marketing', 'Lyon', 'Europe/Paris', northwind('lea')),
      person('Mateo', 'Quispe', 'Sales', 'Cusco', 'America/Lima', northwind('mateo')),
      person('Noor', 'Haddad', 'People', 'Amman', 'Asia/Amman', northwind('noor')),
      {
        ...person(
          'Wilhelmina',
          'van der Steenhoven-Achterberg',
          'Finance',
          'Utrecht',
          'Europe/Amsterdam',
          northwind('wilhelmina'),
        ),
        nickname: 'Mina',
      },
      {
        ...person('Oskar', 'Lind', 'Auditor', 'Stockholm', 'Europe/Stockholm', 'oskar@lindaudit.example'),
        isGuestUser: true,
      },
      {
        ...person('Kaya', 'Moreau', 'Creative director', 'Marseille', 'Europe/Paris', lantern('kaya')),
        connectedFrom: 'Lantern Studio',
      },
      bot('Deploy', 'Bot', 'IntegrationBot'),
      bot('Zib', '', 'Zib'),
    ],
    groups: [
      { name: 'Engineering', iconEmoji: 'rocket', iconColor: 10, members: ['ben', 'mara', 'lars', 'tomasz'] },
      { name: 'Launch crew', iconEmoji: 'confetti', iconColor: 6, members: ['ann', 'ines', 'lea', 'oskar'] },
    ],
  },
  {
    name: 'Lantern Studio',
    stytchOrgId: 'organization-lantern',
    avatarColor: 6,
    people: [
      {
        ...person('Kaya', 'Moreau', 'Creative director', 'Marseille', 'Europe/Paris', lantern('kaya')),
        roles: ['Org Owner'],
      },
      person('Ann', 'Keller', 'Advisor', 'Zürich', 'Europe/Zurich', northwind('ann')),
      person('Yusuf', 'Demir', 'Illustration', 'Izmir', 'Europe/Istanbul', lantern('yusuf')),
      person('Hana', 'Novák', 'Motion design', 'Brno', 'Europe/Prague', lantern('hana')),
      bot('Zib', '', 'Zib'),
    ],
    groups: [{ name: 'Designers', iconEmoji: 'magic', iconColor: 15, members: ['kaya', 'yusuf', 'hana'] }],
  },
  {
    name: 'Harbour Trust',
    stytchOrgId: 'organization-harbour',
    avatarColor: 4,
    policy: {
      mfaRequired: true,
      mfaMethods: ['SmsOtp', 'Passkey', 'Totp'],
      allowGoogleOauth: true,
      allowMicrosoftOauth: true,
    },
    invites: { from: harbour('vera'), to: juniper('iris'), toOrg: 'Juniper Press' },
    people: [
      {
        ...person('Vera', 'Lindqvist', 'Trustee', 'Malmö', 'Europe/Stockholm', harbour('vera')),
        roles: ['Org Owner'],
      },
      person('Milo', 'Abreu', 'Clerk', 'Lisbon', 'Europe/Lisbon', harbour('milo')),
      bot('Zib', '', 'Zib'),
    ],
    groups: [],
  },
  {
    name: 'Juniper Press',
    stytchOrgId: 'organization-juniper',
    avatarColor: 7,
    policy: { allowPassword: false, allowSso: true },
    identityProvider: 'Juniper ID',
    people: [
      {
        ...person('Iris', 'Calloway', 'Publisher', 'Bath', 'Europe/London', juniper('iris')),
        roles: ['Org Owner'],
      },
      person('Theo', 'Brandt', 'Editor', 'Leipzig', 'Europe/Berlin', juniper('theo')),
      bot('Zib', '', 'Zib'),
    ],
    groups: [],
  },
  {
    name: 'Meadow Clinic',
    stytchOrgId: 'organization-meadow',
    avatarColor: 5,
    people: [
      {
        ...person('Rosa', 'Almeida', 'Head nurse', 'Faro', 'Europe/Lisbon', meadow('rosa')),
        roles: ['Org Owner'],
      },
      {
        ...person('Nils', 'Berg', 'Physiotherapist', 'Bergen', 'Europe/Oslo', meadow('nils')),
        isInvited: true,
      },
      bot('Zib', '', 'Zib'),
    ],
    groups: [],
  },
];

/**
 * All six values are strings, so the compiler won't notice two that are swapped. Anything beyond
 * them, such as roles, a nickname or guest status, is added by spreading the result into a larger
 * object.
 */
function person(
  firstName: string,
  lastName: string,
  jobTitle: string,
  location: string,
  timezone: string,
  email: string,
): SeedPerson {
  return { firstName, lastName, jobTitle, location, timezone, email };
}

/**
 * Leaves out the address, which is what marks an entry as a bot, along with the job, place and
 * time zone.
 */
function bot(firstName: string, lastName: string, userType: UserType): SeedPerson {
  return { firstName, lastName, userType };
}
