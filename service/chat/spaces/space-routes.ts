/*
 * Serves the listing, reading, creation, editing and archiving of spaces, and their pictures.
 * Handlers for an existing space begin with requireSpace, and those that change it then check a
 * right on the access it returns. The details form one JSON record, which saveDetails merges,
 * rewrites and announces to the members. The picture lies in columns of its own, while the record
 * only says whether there is one and which version, so both have to change together.
 */
import { randomUUID } from 'node:crypto';

import { requirePermission } from '../../accounts/rights';
import { Call, Endpoints } from '../../core/endpoints';
import {
  isCount,
  isFlag,
  isIdList,
  isLongText,
  isName,
  isOneOf,
  isText,
  orNull,
  readFields,
  readPatch,
  required,
  requiredField,
} from '../../core/fields';
import { notFound } from '../../core/http-error';
import { readSmallPicture } from '../../core/picture';
import { Work, tellUsers } from '../../core/work';
import { teammateIdsOf } from '../../people/users';
import { archiveChat } from '../chats/chat-routes';
import { requireRight } from '../members/access';
import { channelsOf, joinSpace } from '../members/joining';
import { shareMembers } from '../members/member-cache';
import { memberIdsOf } from '../members/members';
import { checkFilter } from '../queries';
import { withdrawRequests } from '../requests/open-requests';
import { Space, findSpaces, insertSpace, requireSpace, spaceRecords } from './space';

const SPACES = '/spaces';
const SPACE = '/spaces/:spaceId';

const isSpaceRule = isOneOf('Everyone', 'EveryoneExceptGuests', 'Admins', 'AdminsAndSpecificUsers');

/**
 * What a client may set, both on creation and in a PATCH. The fields hasIconImage and
 * iconImageVersion aren't among them, because they follow from what happens to the picture.
 */
const EDITABLE = {
  name: isName,
  purpose: orNull(isText),
  iconEmoji: isText,
  iconColor: isCount,
  isMandatory: isFlag,
  autoMembership: isFlag,
  groupsThatCanBrowsePublicChannels: isSpaceRule,
  userIdsThatCanBrowsePublicChannels: orNull(isIdList),
  userGroupIdsThatCanBrowsePublicChannels: orNull(isIdList),
  groupsThatCanCreateChannels: isSpaceRule,
  userIdsThatCanCreateChannels: orNull(isIdList),
  userGroupIdsThatCanCreateChannels: orNull(isIdList),
};

export function spaceRoutes(on: Endpoints): void {
  on.get(SPACES, ({ context, caller, query, reply }) => {
    checkFilter(query);
    const spaces = findSpaces(
      context.db,
      'id IN (SELECT place_id FROM memberships WHERE user_id = ?)',
      caller.userId,
    );
    shareMembers(reply);
    return spaceRecords(context, spaces);
  });

  on.get(SPACE, (call) => {
    checkFilter(call.query);
    return spaceRecords(call.context, [requireSpace(call, call.params.spaceId).space])[0];
  });

  on.create(SPACES, (call) => {
    const { context, caller } = call;
    requirePermission(context, caller, 'halvio.space|create');
    // Read apart from the editable fields, because the picture belongs in its own column and not
    // in the JSON record.
    const { iconImageData } = readFields(call.body, { iconImageData: isLongText });
    const { name, ...details } = readPatch(call.body, EDITABLE);
    const space: Space = {
      id: randomUUID(),
      orgId: caller.orgId,
      details: {
        groupsThatCanBrowsePublicChannels: 'EveryoneExceptGuests',
        groupsThatCanCreateChannels: 'EveryoneExceptGuests',
        ...details,
        name: required(name, 'name').trim(),
      },
    };
    // The row has to exist before saveIcon, which only updates it.
    insertSpace(context.db, space);
    if (iconImageData) {
      saveIcon(call, space, iconImageData);
    }
    // The creator becomes Owner before autoMembership brings in the teammates.
    joinSpace(call, space, [caller.userId], { role: 'Owner' });
    if (details.autoMembership) {
      joinSpace(call, space, teammateIdsOf(context, caller.orgId));
    }
    return space.id;
  });

  on.patch(SPACE, (call) => {
    const { space, access } = requireSpace(call, call.params.spaceId);
    requireRight(access, 'halvio.space|update');
    const changes = readPatch(call.body, EDITABLE);
    // A colour or symbol that somebody chooses replaces the picture.
    const dropsIcon = changes.iconEmoji !== undefined || changes.iconColor !== undefined;
    if (dropsIcon) {
      call.context.db.run('UPDATE spaces SET icon = NULL, icon_type = NULL WHERE id = ?', space.id);
    }
    // Spreading false adds nothing, so hasIconImage changes only when the picture goes. A body
    // with just iconColor 3 saves that colour together with hasIconImage false.
    const edited = saveDetails(call, space, { ...changes, ...(dropsIcon && { hasIconImage: false }) });
    // Compares the state before and after, so only switching autoMembership on adds the teammates.
    // Sending true again adds nobody, and switching it off removes nobody.
    if (edited.details.autoMembership && !space.details.autoMembership) {
      joinSpace(call, edited, teammateIdsOf(call.context, space.orgId));
    }
    return spaceRecords(call.context, [edited])[0];
  });

  on.post(`${SPACE}/archive`, (call) => {
    const { space, access } = requireSpace(call, call.params.spaceId);
    requireRight(access, 'halvio.space|archive');
    // Channels and open requests are dealt with while the space is still active. Once archived_at
    // is set, findSpaces passes over it and requireSpace answers 404.
    channelsOf(call, space).forEach((channel) => archiveChat(call, channel));
    withdrawRequests(call, space);
    call.context.db.run('UPDATE spaces SET archived_at = ? WHERE id = ?', new Date().toISOString(), space.id);
    tellUsers(call, memberIdsOf(call.context, space.id), { type: 'SpaceArchived', spaceId: space.id });
  });

  iconRoutes(on);
}

/**
 * Merges at the top level only: a list in the changes replaces the old list. The given space stays
 * as it was, so go on with the returned copy; a second save from the old one would undo the first.
 * Members receive the full details, not just the changes.
 */
function saveDetails(work: Work, space: Space, changes: Partial<Space['details']>): Space {
  const edited = { ...space, details: { ...space.details, ...changes } };
  work.context.db.run('UPDATE spaces SET record = ? WHERE id = ?', JSON.stringify(edited.details), space.id);
  tellUsers(work, memberIdsOf(work.context, space.id), {
    type: 'SpaceUpdated',
    spaceId: space.id,
    ...edited.details,
  });
  return edited;
}

function iconRoutes(on: Endpoints): void {
  on.get(`${SPACE}/icon`, (call) => {
    const { space } = requireSpace(call, call.params.spaceId);
    const row = call.context.db.get<{ icon: Uint8Array | null; icon_type: string }>(
      'SELECT icon, icon_type FROM spaces WHERE id = ?',
      space.id,
    );
    // Covers a picture that was never set as well as one that was cleared to NULL.
    if (!row?.icon) {
      throw notFound('This space has no picture.');
    }
    call.reply.type(row.icon_type);
    return Buffer.from(row.icon);
  });

  on.post(`${SPACE}/icon`, (call) => {
    const space = requireEditable(call);
    saveIcon(call, space, requiredField(call.body, 'imageData', isLongText));
  });

  on.delete(`${SPACE}/icon`, (call) => {
    const space = requireEditable(call);
    // Only the flag changes in the record. The iconImageVersion stays, so that the next picture
    // gets a number not used before.
    call.context.db.run('UPDATE spaces SET icon = NULL, icon_type = NULL WHERE id = ?', space.id);
    saveDetails(call, space, { hasIconImage: false });
  });
}

/**
 * Somebody outside the space gets the 404 of requireSpace before the right is even looked at.
 */
function requireEditable(call: Call<'spaceId'>): Space {
  const { space, access } = requireSpace(call, call.params.spaceId);
  requireRight(access, 'halvio.space|update');
  return space;
}

/**
 * The picture is read before anything is written, so if that throws, columns and record stay as
 * they are. The version counts uploads: the first is 1, and after removing version 2 the next is
 * 3.
 */
function saveIcon(work: Work, space: Space, imageData: string): void {
  const { type, content } = readSmallPicture(imageData);
  work.context.db.run('UPDATE spaces SET icon = ?, icon_type = ? WHERE id = ?', content, type, space.id);
  saveDetails(work, space, {
    hasIconImage: true,
    iconImageVersion: (space.details.iconImageVersion ?? 0) + 1,
  });
}
