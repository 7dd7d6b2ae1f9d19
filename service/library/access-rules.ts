/*
 * Reads the access rule of a folder from a request body and checks it against the rule before it
 * and the writer's sight. The result is null for no rule of its own, or a rule in which all four
 * lists are present.
 */
import type { LibraryFolderAccess } from '@common/protocol/library-records';

import { isIdList, isObject, isOneOf, orNull, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';
import { LibrarySight } from './library-sight';
import { refusal } from './refusals';

const LISTS = {
  Space: 'spaceIds',
  Channel: 'channelIds',
  UserGroup: 'userGroupIds',
  User: 'userIds',
} as const;

/**
 * The new rule of a folder. Whoever writes it may name only what they know, but what the old rule has named already
 * may stay.
 */
export function accessIn(
  body: unknown,
  before: LibraryFolderAccess | null,
  sight: LibrarySight,
): LibraryFolderAccess | null {
  const { access } = readFields(body, { access: orNull(isObject) });
  // Absent and null differ here: null removes the rule, while a missing field is an error.
  if (access === undefined) {
    throw badRequest('"access" is missing.');
  }
  if (access === null) {
    return null;
  }
  const fields = readFields(access, {
    audienceType: isOneOf('EveryoneExceptGuests', 'Specific'),
    spaceIds: isIdList,
    channelIds: isIdList,
    userGroupIds: isIdList,
    userIds: isIdList,
  });
  const audienceType = required(fields.audienceType, 'audienceType');
  const isSpecific = audienceType === 'Specific';
  const idsOf = (type: keyof typeof LISTS): readonly string[] => {
    // For 'EveryoneExceptGuests' the lists that were sent are ignored and stored empty. A list
    // that is absent gives an empty Set, and repeated ids collapse.
    const ids = [...new Set(isSpecific ? fields[LISTS[type]] : [])];
    if (ids.some((id) => !before?.[LISTS[type]].includes(id) && !sight.knows(type, id))) {
      throw refusal('InvalidAudience');
    }
    return ids;
  };
  const rule = {
    audienceType,
    spaceIds: idsOf('Space'),
    channelIds: idsOf('Channel'),
    userGroupIds: idsOf('UserGroup'),
    userIds: idsOf('User'),
  };
  // A specific rule needs at least one id in one of the lists.
  if (isSpecific && Object.values(LISTS).every((list) => rule[list].length === 0)) {
    throw refusal('EmptyAudience');
  }
  return rule;
}
