/*
 * Registers the endpoints through which announcements are written, published, deleted and read. A
 * change to an existing one passes through openForChange, which checks the right and finds the
 * row; writtenIn checks what a request wants to store. Then the row is saved, its files are
 * attached and the users are told. Publishing fixes the recipients in a table of their own, whose
 * due rows are the work of the deliveries. Deleting keeps the row under another status and makes
 * recipients due again where a message has to go.
 */
import { FastifyInstance } from 'fastify';
import { randomUUID } from 'node:crypto';

import type { Announcement, MessageBlock } from '@common/protocol/chat-records';

import { hasPermission, requirePermission } from '../accounts/rights';
import { nextTime } from '../chat/clock';
import { contentOf, isWrittenBody } from '../chat/messages/posting';
import { ServiceContext } from '../core/context';
import { Call, endpoints } from '../core/endpoints';
import { isFlag, isIdList, isName, readFields, required, requiredField } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { afterwards } from '../core/work';
import { Uploads } from '../files/uploads';
import { teammateIdsOf, usersOfOrg } from '../people/users';
import {
  StoredAnnouncement,
  attachFiles,
  findAnnouncementFiles,
  findAnnouncements,
  fullRecord,
  publicRecord,
  saveAnnouncement,
} from './announcement';
import { changeCopies } from './copies';
import { Deliveries } from './deliveries';
import { announcementFileRoutes } from './file-routes';
import { announcementShelf } from './file-shelf';
import { WRITES_ANNOUNCEMENTS, tellAnnouncement } from './telling';

const MOST_FILES = 5;
const NOT_THERE = 'There is no such announcement.';

/** News for everybody in an org, which its product's own persona brings to each of them. */
export function announcementRoutes(app: FastifyInstance, context: ServiceContext): void {
  const deliveries = new Deliveries(context);
  const uploads = new Uploads(context, announcementShelf(context));
  app.addHook('onClose', async () => {
    deliveries.stop();
    uploads.stop();
  });
  const on = endpoints(app, context, '/api/v1/announcements');
  announcementFileRoutes(on, app, context, uploads);

  on.get('', (call) => recordsFor(call, 'true'));
  on.post('/search', (call) => {
    // The list travels as one JSON parameter that json_each unfolds, so the SQL text is the same
    // for two ids or two hundred.
    const ids = JSON.stringify(requiredField(call.body, 'announcementIds', isIdList));
    return recordsFor(call, 'id IN (SELECT value FROM json_each(?))', ids);
  });
  // An unknown id, a deleted announcement and one that wasn't published to the caller all leave
  // the list empty, so they get the same answer.
  on.get('/:id', (call) => found(recordsFor(call, 'id = ?', call.params.id)[0], NOT_THERE));

  on.create('', (call) => {
    const { db } = call.context;
    requirePermission(call.context, call.caller, WRITES_ANNOUNCEMENTS);
    const { fileIds, ...fields } = writtenIn(call);
    const announcement: StoredAnnouncement = {
      ...fields,
      id: randomUUID(),
      orgId: call.caller.orgId,
      status: 'Draft',
      createdBy: call.caller.userId,
      createdAt: nextTime(),
      publishedAt: null,
    };
    saveAnnouncement(db, announcement);
    // The rows of the files refer to the announcement by a foreign key, so its own row has to be
    // there first.
    attachFiles(db, announcement.id, fileIds);
    tellAnnouncement(call, 'AnnouncementCreated', announcement);
    return announcement.id;
  });

  on.put('/:id', (call) => {
    const { db } = call.context;
    const before = openForChange(call);
    // With the id, files that this announcement has already may be named again. A request without
    // fileIds hands an empty list to attachFiles below.
    const { fileIds, isForPrimaryUsers, ...fields } = writtenIn(call, before.id);
    const announcement = {
      ...before,
      ...fields,
      // Fixed after the publication, since the announcement has gone out to those whom it concerned.
      ...(before.status === 'Draft' && { isForPrimaryUsers }),
    };
    saveAnnouncement(db, announcement);
    attachFiles(db, announcement.id, fileIds);
    changeCopies(db, announcement);
    tellAnnouncement(call, 'AnnouncementUpdated', announcement);
  });

  on.post('/:id/publish', (call) => {
    const { db } = call.context;
    const draft = openForChange(call);
    // Also protects the insert below: publishing twice would add the same pairs of announcement
    // and user again and break the primary key.
    if (draft.status !== 'Draft') {
      throw badRequest('This announcement is published already.');
    }
    const files = findAnnouncementFiles(db, 'announcement_id = ?', draft.id);
    if (files.some(({ record }) => record.uploadStatus !== 'Completed')) {
      throw badRequest('Some files have not arrived yet.');
    }
    const announcement: StoredAnnouncement = { ...draft, status: 'Published', publishedAt: nextTime() };
    saveAnnouncement(db, announcement);
    // Fixes the audience at this moment; somebody who joins the org later isn't added. The join
    // drops ids of people who aren't registered. is_due isn't named, so it takes its default of 1
    // and each row waits for its message.
    db.run(
      `INSERT INTO announcement_recipients (announcement_id, user_id)
       SELECT ?, users.id FROM json_each(?) JOIN users ON users.id = value WHERE users.is_registered`,
      announcement.id,
      JSON.stringify(recipientsFor(call, announcement)),
    );
    // Has to follow the insert, since tellAnnouncement reads the recipients from the table. Before
    // it, only the writers would hear of the publication.
    tellAnnouncement(call, 'AnnouncementUpdated', announcement);
    afterwards(call, () => deliveries.start());
  });

  on.delete('/:id', (call) => {
    const { db } = call.context;
    const before = openForChange(call);
    const announcement: StoredAnnouncement = { ...before, body: [], status: 'Deleted' };
    saveAnnouncement(db, announcement);
    attachFiles(db, announcement.id, []);
    changeCopies(db, announcement);
    tellAnnouncement(call, 'AnnouncementUpdated', announcement);
    // Recipients who have a message become due again, so that it gets removed; the others drop to
    // 0, so that none is written for them any more. With three recipients and two messages
    // delivered, two rows end at 1 and one at 0.
    db.run(
      'UPDATE announcement_recipients SET is_due = message_id IS NOT NULL WHERE announcement_id = ?',
      announcement.id,
    );
    afterwards(call, () => deliveries.start());
  });
}

/** What the caller may read: everything, or what was published to them. */
function recordsFor({ context, caller }: Call, where: string, ...values: string[]): Announcement[] {
  const { db } = context;
  // The condition goes into the SQL as it stands, so callers must pass fixed text and put what
  // comes from a request into values. The placeholders count by position: first those values, then
  // the org, then the user for readers.
  const isThere = `${where} AND org_id = ? AND status <> 'Deleted'`;
  return hasPermission(context, caller.userId, WRITES_ANNOUNCEMENTS)
    ? findAnnouncements(db, isThere, ...values, caller.orgId).map((one) => fullRecord(context, one))
    : findAnnouncements(
        db,
        `${isThere} AND id IN (SELECT announcement_id FROM announcement_recipients WHERE user_id = ?)`,
        ...values,
        caller.orgId,
        caller.userId,
      ).map((one) => publicRecord(db, one));
}

function openForChange({ context, caller, params }: Call<'id'>): StoredAnnouncement {
  // Comes before the lookup, so that a caller without the right can't learn which ids exist.
  requirePermission(context, caller, WRITES_ANNOUNCEMENTS);
  const [announcement] = findAnnouncements(
    context.db,
    `id = ? AND org_id = ? AND status <> 'Deleted'`,
    params.id,
    caller.orgId,
  );
  return found(announcement, NOT_THERE);
}

/** The announcement in a request. Its files are new ones, or belong to this announcement already. */
function writtenIn({ context, caller, body }: Call, announcementId = '') {
  const fields = readFields(body, {
    name: isName,
    body: isText,
    sendToPrimaryUsersOnly: isFlag,
    fileIds: isIdList,
  });
  // Duplicates have to go before the counts are compared: [a, a, b] would ask for three files and
  // find only two. A missing list becomes an empty one.
  const fileIds = [...new Set(fields.fileIds)];
  // A file passes if it belongs to no announcement or to this one: coalesce puts ?2 in place of
  // NULL, which then equals ?2. The bare ? is parameter 1, so the numbers go on from there.
  const known = findAnnouncementFiles(
    context.db,
    `org_id = ? AND coalesce(announcement_id, ?2) = ?2 AND record ->> 'uploadStatus' <> 'InError'
       AND id IN (SELECT value FROM json_each(?3))`,
    caller.orgId,
    announcementId,
    JSON.stringify(fileIds),
  );
  // One id that is unknown, from another org, attached elsewhere or in error makes known shorter
  // and refuses the whole request. Five files pass, six don't. Files that are still uploading pass
  // here, and publishing waits for them.
  if (known.length < fileIds.length || fileIds.length > MOST_FILES) {
    throw badRequest('These files can’t be attached.');
  }
  return {
    name: required(fields.name, 'name').trim(),
    body: contentOf(required(fields.body, 'body'), false),
    isForPrimaryUsers: fields.sendToPrimaryUsersOnly ?? true,
    fileIds,
  };
}

const isText = (value: unknown): value is readonly MessageBlock[] =>
  isWrittenBody(value) && value.every(({ type }) => type === 'TextMessageBlock');

const recipientsFor = ({ context }: Call, { orgId, isForPrimaryUsers }: StoredAnnouncement) =>
  isForPrimaryUsers
    ? teammateIdsOf(context, orgId)
    : usersOfOrg(context, orgId)
        .filter(({ userType }) => userType === 'Internal')
        .map(({ id }) => id);
