import { randomUUID } from 'node:crypto';

import type { ConversationKind } from '@common/protocol/chat-enums';
import type { ChatSection } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { Work, tellUsers } from '../../core/work';

interface SectionRow {
  readonly id: string;
  readonly type: ConversationKind;
  readonly space_id: string;
  readonly name: string;
  readonly is_collapsed: number;
  readonly display_order: number;
  readonly built_in: 'catch-all' | 'apps' | null;
  readonly chat_ids: string;
}

/** Selects sections with their chats, except those that are archived or that the person has left. */
const SELECT_SECTIONS = `
  SELECT sections.*, (
    SELECT json_group_array(chats.id ORDER BY position)
    FROM section_chats JOIN chats ON chats.id = chat_id
      JOIN memberships ON place_id = chats.id AND memberships.user_id = sections.user_id
    WHERE section_id = sections.id AND archived_at IS NULL
  ) AS chat_ids
  FROM sections`;

const toSection = (row: SectionRow): ChatSection => ({
  id: row.id,
  type: row.type,
  spaceId: row.space_id || null,
  name: row.name,
  chatIds: JSON.parse(row.chat_ids),
  isCollapsed: row.is_collapsed === 1,
  displayOrder: row.display_order,
  isDefault: row.built_in !== null,
  isAppsSection: row.built_in === 'apps',
});

export function sectionsOf(db: Database, userId: string): ChatSection[] {
  return db
    .all<SectionRow>(`${SELECT_SECTIONS} WHERE user_id = ? ORDER BY display_order, sections.rowid`, userId)
    .map(toSection);
}

export function findSection(db: Database, userId: string, id: string): ChatSection | undefined {
  const row = db.get<SectionRow>(`${SELECT_SECTIONS} WHERE user_id = ? AND sections.id = ?`, userId, id);
  return row && toSection(row);
}

interface NewSection {
  readonly type: ConversationKind;
  readonly spaceId?: string | null;
  readonly name: string;
  readonly builtIn?: SectionRow['built_in'];
}

/** The new section comes last among those of its space. */
export function createSection(work: Work, userId: string, section: NewSection): string {
  const { db } = work.context;
  const id = randomUUID();
  const spaceId = section.spaceId ?? '';
  db.run(
    `INSERT INTO sections (id, user_id, type, space_id, name, built_in, display_order)
     SELECT ?, ?, ?, ?, ?, ?, coalesce(max(display_order) + 1, 0) FROM sections
     WHERE user_id = ? AND type = ? AND space_id = ?`,
    id,
    userId,
    section.type,
    spaceId,
    section.name,
    section.builtIn ?? null,
    userId,
    section.type,
    spaceId,
  );
  const made = findSection(db, userId, id);
  if (made) {
    const { id: sectionId, type: sectionType, ...fields } = made;
    tellUsers(work, [userId], { type: 'ChatSectionCreated', sectionId, sectionType, ...fields });
  }
  return id;
}

/**
 * Clients show chats only in sections. So everybody has built-in ones, one for each space and two for direct
 * messages, that take what no other section lists.
 */
export function ensureBuiltInSections(work: Work, userId: string): void {
  const { db } = work.context;
  const spaces = db.all<{ id: string }>(
    `SELECT spaces.id FROM memberships JOIN spaces ON spaces.id = place_id
     WHERE user_id = ?1 AND archived_at IS NULL AND NOT EXISTS (
       SELECT 1 FROM sections WHERE user_id = ?1 AND space_id = spaces.id AND built_in = 'catch-all')`,
    userId,
  );
  for (const { id: spaceId } of spaces) {
    createSection(work, userId, { type: 'Channel', spaceId, name: 'Channels', builtIn: 'catch-all' });
  }
  if (!db.get(`SELECT 1 FROM sections WHERE user_id = ? AND type = 'Dm' AND built_in = 'apps'`, userId)) {
    createSection(work, userId, { type: 'Dm', name: 'Messages', builtIn: 'catch-all' });
    createSection(work, userId, { type: 'Dm', name: 'Apps', builtIn: 'apps' });
  }
}

export function announceSection(work: Work, userId: string, sectionId: string): void {
  const section = findSection(work.context.db, userId, sectionId);
  if (section) {
    const { name, chatIds, isCollapsed } = section;
    tellUsers(work, [userId], { type: 'ChatSectionUpdated', sectionId, name, chatIds, isCollapsed });
  }
}

/** Makes these the section's chats, in this order. A chat leaves the section it was in before. */
export function setSectionChats(
  work: Work,
  userId: string,
  section: Pick<ChatSection, 'id' | 'type' | 'spaceId'>,
  chatIds: readonly string[],
): void {
  const { db } = work.context;
  const wanted = JSON.stringify(chatIds);
  const formerSections = db.all<{ id: string }>(
    `SELECT DISTINCT section_id AS id FROM section_chats
     WHERE user_id = ? AND section_id <> ? AND chat_id IN (SELECT value FROM json_each(?))`,
    userId,
    section.id,
    wanted,
  );
  db.run('DELETE FROM section_chats WHERE section_id = ?', section.id);
  // Takes only the person's own chats of the section's kind; other ids are ignored.
  db.run(
    `INSERT OR REPLACE INTO section_chats (user_id, chat_id, section_id, position)
     SELECT memberships.user_id, chats.id, ?, wanted.key
     FROM json_each(?) AS wanted JOIN chats ON chats.id = wanted.value
       JOIN memberships ON place_id = chats.id AND memberships.user_id = ?
     WHERE coalesce(chats.space_id, '') = ? AND (chats.type = 'Direct') = (? = 'Dm')`,
    section.id,
    wanted,
    userId,
    section.spaceId ?? '',
    section.type,
  );
  [{ id: section.id }, ...formerSections].forEach(({ id }) => announceSection(work, userId, id));
}

/** Puts a new chat into the section that the person chose. A default section shows it without being told. */
export function addToSection(work: Work, userId: string, sectionId: string, chatId: string): void {
  const section = findSection(work.context.db, userId, sectionId);
  if (section && (!section.isDefault || section.isAppsSection) && !section.chatIds.includes(chatId)) {
    setSectionChats(work, userId, section, [...section.chatIds, chatId]);
  }
}

/**
 * Removes a chat that the person has left from its section: clients would go on listing it there, and put it
 * back there when the person returns.
 */
export function removeFromSection(work: Work, userId: string, chatId: string): void {
  work.context.db
    .all<{ section_id: string }>(
      'DELETE FROM section_chats WHERE user_id = ? AND chat_id = ? RETURNING section_id',
      userId,
      chatId,
    )
    .forEach(({ section_id }) => announceSection(work, userId, section_id));
}

/** Removes a person's sections with their space. Whoever comes back gets new ones. */
export function removeSectionsOf(work: Work, userId: string, spaceId: string): void {
  work.context.db
    .all<{ id: string }>(
      'DELETE FROM sections WHERE user_id = ? AND space_id = ? RETURNING id',
      userId,
      spaceId,
    )
    .forEach(({ id: sectionId }) => tellUsers(work, [userId], { type: 'ChatSectionRemoved', sectionId }));
}
