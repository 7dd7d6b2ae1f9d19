import { ServiceContext } from '../../core/context';
import { unreadOfUser } from '../reading/unread';

/**
 * Takes direct messages out of the lists of a person in which nobody has written for as long as they have chosen.
 * What is unread stays, and so do notes to oneself and messages of the product itself, which nobody can hide.
 * Returns the ids of those that have just gone.
 */
export function hideQuietChats({ db }: ServiceContext, userId: string): readonly string[] {
  const quiet = db.all<{ id: string }>(
    `SELECT chats.id FROM users
       JOIN persons ON persons.id = person_id
       JOIN memberships ON user_id = users.id
       JOIN chats ON chats.id = place_id
     WHERE users.id = ? AND type = 'Direct' AND archived_at IS NULL AND is_hidden = 0
       AND settings ->> 'autoHideInactiveDmsDays' IS NOT NULL
       AND people_key <> users.id
       AND NOT EXISTS (
         SELECT 1 FROM memberships AS others JOIN users AS other ON other.id = others.user_id
         WHERE others.place_id = chats.id AND other.record ->> 'userType' = 'Zib'
       )
       AND max(chats.created_at, coalesce((
         SELECT max(messages.created_at) FROM messages JOIN chats AS talks ON talks.id = chat_id
         WHERE talks.members_id = place_id
       ), '')) < strftime('%Y-%m-%dT%H:%M:%fZ', 'now', -(settings ->> 'autoHideInactiveDmsDays') || ' days')`,
    userId,
  );
  if (quiet.length === 0) {
    return [];
  }
  const unread = new Set(
    unreadOfUser(db, userId)
      .filter(({ information }) => information.unreadMessageCount > 0)
      .map(({ information }) => information.parentChannelId ?? information.internalChatId),
  );
  const ids = quiet.map(({ id }) => id).filter((id) => !unread.has(id));
  db.run(
    'UPDATE memberships SET is_hidden = 1 WHERE user_id = ? AND place_id IN (SELECT value FROM json_each(?))',
    userId,
    JSON.stringify(ids),
  );
  return ids;
}
