import { OrgUser } from '@client/orgs/users/org-user';
import { personNames, personTexts } from '@client/orgs/users/person-fields';
import { Bullhorn_Fill } from '@client/ui-kit/icons/generated/Bullhorn_Fill';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { holdsWords, namedFirst, searchWords } from '@client/ui-kit/mentions/search-words';

import { GroupMatch } from '../composer-directory';
import { byLabel } from './suggestion-order';

/** An entry of a popup, with the name that goes into the text. */
export interface SuggestionItem extends MentionMatch {
  readonly id: string;
  readonly label: string;
  readonly isUserGroup?: boolean;
}

/** The number of suggestions that a popup shows. */
const SHOWN = 10;
const SHOWN_GROUPS = 3;

const BROADCASTS: readonly SuggestionItem[] = [
  {
    id: 'here',
    label: 'here',
    listItemDisplay: '@here',
    secondaryValue: 'Notify everyone in this channel who is online',
  },
  {
    id: 'channel',
    label: 'channel',
    listItemDisplay: '@channel',
    secondaryValue: 'Notify everyone in this channel',
  },
].map((broadcast) => ({
  ...broadcast,
  svgIcon: Bullhorn_Fill,
  additionalClass: 'halvio-quill-group-mention',
}));

export function searchPeople(
  people: readonly OrgUser[],
  query: string,
  match: (person: OrgUser) => MentionMatch,
): SuggestionItem[] {
  const words = searchWords(query);
  const found = people
    .filter((person) => holdsWords(words, ...personTexts(person)))
    .map((person) => ({ person, label: person.displayName ?? person.id }))
    .sort(byLabel);
  return namedFirst(found, words, ({ person }) => personNames(person))
    .slice(0, SHOWN)
    .map(({ person, label }) => ({ ...match(person), id: person.id, label }));
}

export function searchBroadcasts(query: string): SuggestionItem[] {
  return BROADCASTS.filter(({ label }) => label.includes(query.toLowerCase()));
}

export function searchGroups(groups: readonly GroupMatch[], query: string): SuggestionItem[] {
  const words = searchWords(query);
  const found = groups
    .filter(({ value }) => holdsWords(words, value))
    .map((group) => ({ ...group, label: group.value, isUserGroup: true }))
    .sort(byLabel);
  return namedFirst(found, words, ({ label }) => [label]);
}

/** Puts up to three groups behind the people. The popup then has room for fewer people. */
export function withGroupSuggestions(
  people: readonly SuggestionItem[],
  broadcasts: readonly SuggestionItem[],
  groups: readonly SuggestionItem[],
): SuggestionItem[] {
  const shownGroups = Math.min(groups.length, SHOWN_GROUPS);
  const shownPeople = groups.length ? Math.max(0, SHOWN - shownGroups - broadcasts.length) : people.length;
  return [...people.slice(0, shownPeople), ...broadcasts, ...groups];
}
