/**
 * The places where the demo's people talk. People are named by their first name, and conversations by their
 * file in `talk/`.
 */
export interface SeedChannel {
  readonly name: string;
  readonly purpose: string;
  readonly color: number;
  readonly isPrivate?: boolean;
  /** Without a list everybody in the space is a member. The first one owns the channel. */
  readonly members?: readonly string[];
  readonly mutedBy?: readonly string[];
  readonly onlyAdminsPost?: boolean;
}

export interface SeedSpace {
  readonly name: string;
  readonly purpose: string;
  readonly iconEmoji: string;
  readonly iconColor: number;
  /** The first one owns the space. */
  readonly members: readonly string[];
  readonly channels: readonly SeedChannel[];
}

export interface SeedPlaces {
  readonly folder: string;
  readonly spaces: readonly SeedSpace[];
  readonly directMessages: readonly { readonly people: readonly string[]; readonly talk: string }[];
  /** Sections that these people have added in the space; built-in ones are created automatically. */
  readonly sections: readonly {
    readonly people: readonly string[];
    readonly space: string;
    readonly name: string;
    readonly channels: readonly string[];
    readonly isFirst?: boolean;
    readonly isCollapsed?: boolean;
  }[];
}

const TEAM = [
  ...['ann', 'ben', 'mara', 'lars', 'ines', 'tomasz'],
  ...['priya', 'jonah', 'lea', 'mateo', 'noor', 'wilhelmina'],
];

export const PLACES: Readonly<Record<string, SeedPlaces>> = {
  'Northwind Labs': {
    folder: 'northwind',
    spaces: [
      {
        name: 'Product',
        purpose: 'Almanac, the planner for people who work outside',
        iconEmoji: 'rocket',
        iconColor: 8,
        members: [...TEAM, 'kaya', 'oskar', 'deploy'],
        channels: [
          {
            name: 'autumn-release',
            purpose: 'Everything that has to be true before {release}',
            color: 8,
            members: TEAM,
          },
          {
            name: 'beta-feedback',
            purpose: 'What 214 patient people tell us',
            color: 14,
            members: ['priya', 'ann', 'ben', 'ines', 'jonah', 'tomasz', 'lea'],
          },
          {
            name: 'pricing',
            purpose: 'Numbers that are not final until they are',
            color: 11,
            isPrivate: true,
            members: ['ann', 'mateo', 'wilhelmina', 'lea', 'oskar'],
          },
          {
            name: 'announcements',
            purpose: 'Rare and worth reading',
            color: 17,
            members: ['noor', ...TEAM.filter((name) => name !== 'noor')],
            onlyAdminsPost: true,
          },
          {
            name: 'design',
            purpose: 'Work in progress, opinions welcome, kindness required',
            color: 10,
            members: ['ines', 'ann', 'lea', 'priya', 'lars', 'kaya'],
          },
          {
            name: 'engineering',
            purpose: 'How it works, and why it didn’t for a moment',
            color: 2,
            members: ['mara', 'ben', 'lars', 'tomasz', 'ann', 'deploy'],
          },
          {
            name: 'random',
            purpose: 'Not about work',
            color: 7,
            members: TEAM,
            mutedBy: ['ann'],
          },
          {
            name: 'research',
            purpose: 'Field notes and what we make of them',
            color: 13,
            members: ['priya', 'ann', 'ines', 'lea'],
          },
          {
            name: 'summer-release',
            purpose: 'Shipped, celebrated, done',
            color: 19,
            members: TEAM,
          },
        ],
      },
      {
        name: 'Customers',
        purpose: 'The people on the other end',
        iconEmoji: 'heart-health',
        iconColor: 2,
        members: ['jonah', 'ann', 'ben', 'mateo', 'priya', 'lea', 'lars', 'mara', 'tomasz'],
        channels: [
          {
            name: 'support-desk',
            purpose: 'Ask before you guess',
            color: 5,
          },
          {
            name: 'known-issues',
            purpose: 'One message an issue, a reaction when it is fixed',
            color: 16,
            members: ['jonah', 'ann', 'ben', 'lars', 'tomasz', 'mara'],
          },
          {
            name: 'love-letters',
            purpose: 'For bad days',
            color: 22,
          },
        ],
      },
      {
        name: 'Together',
        purpose: 'Twelve people in twelve towns',
        iconEmoji: 'confetti',
        iconColor: 14,
        members: ['noor', ...TEAM.filter((name) => name !== 'noor')],
        channels: [
          { name: 'welcome', purpose: 'Say hello', color: 20 },
          { name: 'offsite-porto', purpose: 'Four days in spring', color: 4 },
          { name: 'kitchen', purpose: 'What is on the table', color: 18 },
        ],
      },
    ],
    directMessages: [
      { people: ['ann'], talk: 'dm-ann' },
      { people: ['ann', 'ben'], talk: 'dm-ann-ben' },
      { people: ['ann', 'mara'], talk: 'dm-ann-mara' },
      { people: ['ann', 'ines', 'lea'], talk: 'dm-ann-ines-lea' },
      { people: ['ann', 'noor'], talk: 'dm-ann-noor' },
      { people: ['ann', 'deploy'], talk: 'dm-ann-deploy' },
      { people: ['ann', 'zib'], talk: 'dm-ann-zib' },
      { people: ['ben', 'tomasz'], talk: 'dm-ben-tomasz' },
      { people: ['ben', 'mara', 'lars'], talk: 'dm-ben-mara-lars' },
    ],
    sections: [
      {
        people: ['ann', 'ben'],
        space: 'Product',
        name: 'Launch',
        channels: ['autumn-release', 'beta-feedback', 'pricing'],
        isFirst: true,
      },
      {
        people: ['ann', 'ben'],
        space: 'Product',
        name: 'Archive prep',
        channels: ['summer-release'],
        isCollapsed: true,
      },
    ],
  },
  'Lantern Studio': {
    folder: 'lantern',
    spaces: [
      {
        name: 'Studio',
        purpose: 'Pictures that move, and some that don’t',
        iconEmoji: 'magic',
        iconColor: 16,
        members: ['kaya', 'yusuf', 'hana', 'ann'],
        channels: [
          { name: 'storyboards', purpose: 'Pin it up, step back', color: 11 },
          { name: 'front-desk', purpose: 'Deliveries, keys and the plant', color: 2 },
        ],
      },
    ],
    directMessages: [{ people: ['ann', 'kaya'], talk: 'dm-ann-kaya' }],
    sections: [],
  },
  'Harbour Trust': {
    folder: 'harbour',
    spaces: [
      {
        name: 'Counter',
        purpose: 'What the tide brings in',
        iconEmoji: 'lock',
        iconColor: 6,
        members: ['vera', 'milo'],
        channels: [{ name: 'lobby', purpose: 'Keys, guests and the weather', color: 5 }],
      },
    ],
    directMessages: [],
    sections: [],
  },
  'Juniper Press': {
    folder: 'juniper',
    spaces: [
      {
        name: 'Press',
        purpose: 'Books, from the first page to the last',
        iconEmoji: 'book',
        iconColor: 12,
        members: ['iris', 'theo'],
        channels: [{ name: 'reading-room', purpose: 'Proofs and second thoughts', color: 9 }],
      },
    ],
    directMessages: [],
    sections: [],
  },
};
