import type { MentionMatch } from '@client/ui-kit/mentions/mention-match';

export interface Person {
  readonly id: string;
  readonly name: string;
  readonly email: string;
}

const FIRST_NAMES = ['Mara', 'Ben', 'Lars', 'Ann', 'Wilhelmina Theodora', 'Kofi', 'Noor', 'Ida'];
const LAST_NAMES = ['Okafor', 'Sato', 'Winther', 'Keller', 'van der Westhuizen-Papadopoulou', 'Lind'];

/** Enough people for a long list. */
export const PEOPLE: readonly Person[] = Array.from({ length: 5000 }, (_, index) => ({
  id: `p${index}`,
  name: `${FIRST_NAMES[index % 8]} ${LAST_NAMES[Math.floor(index / 8) % 6]}${index < 48 ? '' : ` ${index}`}`,
  email: `p${index}@northwind.example`,
}));

export function toChip(person: Person): MentionMatch {
  return {
    id: person.id,
    value: person.name,
    secondaryValue: person.email,
    avatarColor: 1 + (Number(person.id.slice(1)) % 8),
  };
}

export function fromChip({ id }: MentionMatch): Person | undefined {
  return PEOPLE.find((person) => person.id === id);
}
