import { randomUUID } from 'node:crypto';

import { isOwnerOrAdmin } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints } from '../core/endpoints';
import { isIdList, isLongText, isText, readFields, required } from '../core/fields';
import { HttpError, badRequest, forbidden, found } from '../core/http-error';
import { dataUrlOf, readPicture, readSmallPicture } from '../core/picture';
import { offset, pageSize } from '../core/paging';
import { isListed } from '../groups/user-groups';
import { userById } from '../people/users';
import { packEmojisOf } from './emoji-packs';
import { orgById } from './orgs';
import { isStandardEmoji } from './standard-emojis';

interface EmojiRow {
  readonly id: string;
  readonly name: string;
  readonly keywords: string;
  readonly image_data: string;
  readonly created_by: string | null;
  readonly former_names: string;
}

const SELECT_EMOJIS = `
  SELECT *, (SELECT json_group_array(name) FROM former_emoji_names WHERE emoji_id = custom_emojis.id) AS former_names
  FROM custom_emojis`;

const NAME = /^[a-z0-9][a-z0-9_-]{1,49}$/;
const MAX_IMAGE_BYTES = 256 * 1024;

/** The org's own emoji. */
export function emojiRoutes(on: Endpoints): void {
  /** All that people can write in the org: its own emoji, and after them those of its packs, which have no id. */
  on.get('/emojis/custom/images', ({ context, caller, query, reply }) => {
    const own = emojisOf(context, caller.orgId).map((row) => ({
      ...toEmoji(row),
      imageData: row.image_data,
    }));
    const names = new Set(own.map(({ name }) => name));
    const emojis = [...own, ...packEmojisOf(context, caller.orgId).filter(({ name }) => !names.has(name))];
    const skip = offset(query['skip']);
    reply.header('X-Total-Count', emojis.length);
    return emojis.slice(skip, skip + pageSize(query['top']));
  });
  on.get('/emojis/custom/:emojiId', (call) => toEmoji(emojiIn(call)));
  on.get('/emojis/custom/:emojiId/image', (call) => {
    const { type, content } = readPicture(emojiIn(call).image_data);
    call.reply.type(type);
    return content;
  });

  on.create('/emojis/custom', (call) => {
    const { context, caller, body, publish } = call;
    requireEmojiKeeper(call);
    const { imageData, ...fields } = readFields(body, {
      name: isText,
      keywords: isIdList,
      imageData: isLongText,
    });
    const picture = readSmallPicture(required(imageData, 'imageData'));
    if (picture.content.length > MAX_IMAGE_BYTES) {
      throw badRequest('The picture may have at most 256 kB.');
    }
    const name = takeName(call, required(fields.name, 'name'));
    const id = randomUUID();
    context.db.run(
      `INSERT INTO custom_emojis (id, org_id, name, keywords, image_data, created_by) VALUES (?, ?, ?, ?, ?, ?)`,
      id,
      caller.orgId,
      name,
      JSON.stringify(fields.keywords ?? []),
      dataUrlOf(picture),
      caller.userId,
    );
    publish({ orgId: caller.orgId }, { type: 'OrgCustomEmojiCreated', emojiId: id });
    return id;
  });
  on.patch('/emojis/custom/:emojiId', (call) => {
    requireEmojiKeeper(call);
    const emoji = emojiIn(call);
    const { name = emoji.name, keywords } = readFields(call.body, { name: isText, keywords: isIdList });
    const { db } = call.context;
    if (name !== emoji.name) {
      takeName(call, name);
      db.run('INSERT INTO former_emoji_names VALUES (?, ?, ?)', call.caller.orgId, emoji.name, emoji.id);
    }
    db.run(
      'UPDATE custom_emojis SET name = ?, keywords = ? WHERE id = ?',
      name,
      keywords ? JSON.stringify(keywords) : emoji.keywords,
      emoji.id,
    );
    call.publish({ orgId: call.caller.orgId }, { type: 'OrgCustomEmojiUpdated', emojiId: emoji.id });
  });
  on.delete('/emojis/custom/:emojiId', (call) => {
    requireEmojiKeeper(call);
    const { id } = emojiIn(call);
    call.context.db.run('DELETE FROM custom_emojis WHERE id = ?', id);
    call.publish({ orgId: call.caller.orgId }, { type: 'OrgCustomEmojiDeleted', emojiId: id });
  });
}

function emojisOf({ db }: ServiceContext, orgId: string): EmojiRow[] {
  return db.all<EmojiRow>(`${SELECT_EMOJIS} WHERE org_id = ? ORDER BY name`, orgId);
}

function emojiIn({ context, caller, params }: Call<'emojiId'>): EmojiRow {
  return found(
    context.db.get<EmojiRow>(`${SELECT_EMOJIS} WHERE id = ? AND org_id = ?`, params.emojiId, caller.orgId),
    'There is no such emoji.',
  );
}

const toEmoji = ({ id, name, keywords, created_by, former_names }: EmojiRow) => ({
  id,
  name,
  keywords: JSON.parse(keywords) as readonly string[],
  createdByUserId: created_by,
  formerNames: JSON.parse(former_names) as readonly string[],
});

/** Refuses a name that is in use. A former name of another emoji means the new one from now on. */
function takeName({ context, caller }: Call, name: string): string {
  if (!NAME.test(name)) {
    throw badRequest('The name has to have 2 to 50 lower-case letters, digits, "_" or "-".');
  }
  const taken = [...emojisOf(context, caller.orgId), ...packEmojisOf(context, caller.orgId)];
  if (taken.some((emoji) => emoji.name === name) || isStandardEmoji(name)) {
    throw new HttpError(409, 'There is an emoji of this name.');
  }
  context.db.run('DELETE FROM former_emoji_names WHERE org_id = ? AND name = ?', caller.orgId, name);
  return name;
}

/** Allows a request to owners and admins, and to the people whom the org's settings name. */
function requireEmojiKeeper({ context, caller }: Call): void {
  const org = orgById(context, caller.orgId);
  const isNamed = () =>
    isListed(context, caller.userId, org.userIdsThatCanUploadEmojis, org.userGroupIdsThatCanUploadEmojis);
  const isAllowed =
    org.groupsThatCanUploadEmojis === 'Everyone' ||
    isOwnerOrAdmin(userById(context, caller.userId)) ||
    (org.groupsThatCanUploadEmojis === 'OrgOwnersAdminsAndSpecificUsers' && isNamed());
  if (!isAllowed) {
    throw forbidden();
  }
}
