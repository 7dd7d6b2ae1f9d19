/*
 * Makes up any number of people by walking through fixed lists with the position of each person.
 * Nothing is random, so the same count and domain give the same people, and a larger count only
 * adds to the end.
 */
import { SeedPerson } from './people';

/**
 * Split at any white space, line breaks included, so each name has to be a single word.
 */
const FIRST_NAMES =
  `Aaliyah Adrián Agnes Ahmed Aisha Akira Alba Amara Anders Anika Arjun Astrid Baraka Beatriz Bruno Camille
  Chidi Clara Daniel Daria Elif Emeka Emil Esther Farid Fatima Felix Freya Gabriel Grace Hamza Hana Hugo Imani Ingrid
  Isaac Ivana Jasper João Julia Kenji Kofi Laila Leon Lin Lucía Magnus Marta Mei Milan Nadia Noah Olga Omar Paula Quentin
  Rania Ravi Sofia Yara`.split(/\s+/);
const LAST_NAMES =
  `Abbott Adeyemi Aguilar Ali Almeida Andersson Bakker Banerjee Barros Bauer Becker Bianchi Boateng Byrne
  Carvalho Castillo Chen Costa Dahl Das Delgado Diallo Dubois Eriksen Farouk Ferrari Fischer Flores Fujita García Ghosh
  Gómez Green Gupta Haas Hansen Hassan Horvat Huang Ibrahim Ivanova Jansen Jensen Kamau Kaplan Khan Kim Kovács Kowalska
  Larsen Lefebvre Lindgren López Mahlangu Marino Mbeki Meyer Moreno Mwangi Nakamura Nguyen Nilsen Novák Nunes Oduya Olsen
  Ortiz Osei Park Patel Petrov Popescu Rahman Ribeiro Romano Rossi Santos Schmidt Silva Singh Suzuki Tanaka Vargas
  Virtanen`.split(/\s+/);
const JOB_TITLES = [
  'Account manager',
  'Analyst',
  'Customs agent',
  'Data engineer',
  'Designer',
  'Dispatcher',
  'Fleet planner',
  'Forklift driver',
  'Front desk',
  'HR partner',
  'Lawyer',
  'Mechanic',
  'Night shift lead',
  'Product manager',
  'Safety officer',
  'Software engineer',
  'Warehouse lead',
];
const PLACES = [
  ['Antwerp', 'Europe/Brussels'],
  ['Busan', 'Asia/Seoul'],
  ['Casablanca', 'Africa/Casablanca'],
  ['Durban', 'Africa/Johannesburg'],
  ['Genoa', 'Europe/Rome'],
  ['Hamburg', 'Europe/Berlin'],
  ['Lagos', 'Africa/Lagos'],
  ['Montréal', 'America/Toronto'],
  ['Mumbai', 'Asia/Kolkata'],
  ['Rotterdam', 'Europe/Amsterdam'],
  ['Santos', 'America/Sao_Paulo'],
  ['Seattle', 'America/Los_Angeles'],
  ['Valparaíso', 'America/Santiago'],
] as const;

/**
 * These count positions, so the first guest is the 25th person and a shorter list has none.
 */
const GUEST_EVERY = 25;
const INVITED_EVERY = 40;
const NICKNAME_EVERY = 17;

/** So many different people, the same at each call. Some are guests, and some haven't followed their invitation. */
export function manyPeople(count: number, domain: string): SeedPerson[] {
  return Array.from({ length: count }, (_, index) => {
    // There are 60 first and 84 last names. Without the shift by round, pairs would repeat after
    // 420 people; with it, person 60 is Aaliyah Nilsen and all 5,040 pairs come up. This needs the
    // number of first names plus one to share no factor with the number of last names (61 and 84),
    // so check that when changing a list.
    const round = Math.floor(index / FIRST_NAMES.length);
    const firstName = pick(FIRST_NAMES, index);
    const lastName = pick(LAST_NAMES, index + round);
    // The names begin again after about 5,000 people.
    const repetition = Math.floor(round / LAST_NAMES.length);
    // The step of 5 shares no factor with the 13 places, so neighbours differ and every place is
    // used.
    const [location, timezone] = pick(PLACES, index * 5);
    const isGuestUser = index % GUEST_EVERY === GUEST_EVERY - 1;
    return {
      firstName,
      lastName,
      email: `${plain(firstName)}.${plain(lastName)}${repetition || ''}@${isGuestUser ? `guest.${domain}` : domain}`,
      ...(index % NICKNAME_EVERY === 0 && { nickname: firstName.slice(0, 3) }),
      jobTitle: pick(JOB_TITLES, index * 3),
      location,
      timezone,
      isGuestUser,
      isInvited: index % INVITED_EVERY === INVITED_EVERY - 1,
    };
  });
}

/**
 * The index wraps around at the end of the list, which must not be empty.
 */
const pick = <Item>(list: readonly Item[], index: number) => list[index % list.length] as Item;

/**
 * Decomposing first parts a letter from its accent, so that only the accent is dropped: Adrián
 * becomes adrian. A letter that can't be decomposed, such as ø, would vanish.
 */
const plain = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\P{ASCII}/gu, '')
    .toLowerCase();
