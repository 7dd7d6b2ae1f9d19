import type { Roles } from '@client/core/records/people-records';

/** The people of the demo organization. The first two are the demo accounts. */
export interface SeedPerson {
  readonly firstName: string;
  readonly lastName: string;
  readonly jobTitle: string;
  readonly location: string;
  readonly timezone: string;
  readonly role?: Roles;
  readonly nickname?: string;
}

export const ORG = {
  name: 'Northwind Labs',
  domain: 'northwind.example',
  stytchId: 'organization-northwind',
};

export const PEOPLE: readonly SeedPerson[] = [
  person('Ann', 'Keller', 'Product lead', 'Zürich', 'Europe/Zurich', 'Org Owner'),
  person('Ben', 'Sato', 'Engineer', 'Osaka', 'Asia/Tokyo', 'Org Admin'),
  person('Mara', 'Okafor', 'Infrastructure', 'Lagos', 'Africa/Lagos'),
  person('Lars', 'Winther', 'Engineer', 'Aarhus', 'Europe/Copenhagen'),
  person('Inés', 'Duarte', 'Design', 'Porto', 'Europe/Lisbon'),
  person('Tomasz', 'Zieliński', 'Engineer', 'Gdańsk', 'Europe/Warsaw'),
  person('Priya', 'Raman', 'Research', 'Bengaluru', 'Asia/Kolkata'),
  person('Jonah', 'Whitfield', 'Support', 'Halifax', 'America/Halifax'),
  person('Léa', 'Fontaine', 'Marketing', 'Lyon', 'Europe/Paris'),
  person('Mateo', 'Quispe', 'Sales', 'Cusco', 'America/Lima'),
  person('Noor', 'Haddad', 'People', 'Amman', 'Asia/Amman'),
  person('Wilhelmina', 'van der Steenhoven-Achterberg', 'Finance', 'Utrecht', 'Europe/Amsterdam'),
];

function person(
  firstName: string,
  lastName: string,
  jobTitle: string,
  location: string,
  timezone: string,
  role: Roles = 'Member',
): SeedPerson {
  return { firstName, lastName, jobTitle, location, timezone, role };
}
