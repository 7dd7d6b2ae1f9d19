/*
 * Registers the routes through which a caller lists, reads, creates, changes, deletes and reorders
 * chat sections. The handlers work with the caller's own user id, so somebody else's section is
 * answered like an unknown one. Changes are written to the database first and then announced to
 * the caller alone, either here or by the helpers that do the writing.
 */
import { Endpoints } from '../../core/endpoints';
import {
  isFlag,
  isIdList,
  isName,
  isOneOf,
  isText,
  readFields,
  required,
  requiredField,
} from '../../core/fields';
import { badRequest, found } from '../../core/http-error';
import { tellUsers } from '../../core/work';
import { requireSpace } from '../spaces/space';
import {
  announceSection,
  createSection,
  ensureBuiltInSections,
  findSection,
  sectionsOf,
  setSectionChats,
} from './sections';

const SECTIONS = '/user/internalchats/sections';
const SECTION = `${SECTIONS}/:sectionId` as const;

const isKind = isOneOf('Channel', 'Dm');

export function sectionRoutes(on: Endpoints): void {
  on.get(SECTIONS, (call) => {
    // This read may write: missing built-in sections are inserted first, so the list below already
    // holds them.
    ensureBuiltInSections(call, call.caller.userId);
    return sectionsOf(call.context.db, call.caller.userId);
  });

  on.get(SECTION, ({ context, caller, params }) => {
    return found(findSection(context.db, caller.userId, params.sectionId));
  });

  on.create(SECTIONS, (call) => {
    const { name, type, spaceId } = readFields(call.body, { name: isName, type: isKind, spaceId: isText });
    const kind = required(type, 'type');
    // A Channel section needs a space that the caller belongs to. For a Dm section, a spaceId in
    // the body is dropped and null is passed on.
    if (kind === 'Channel') {
      requireSpace(call, required(spaceId, 'spaceId'));
    }
    return createSection(call, call.caller.userId, {
      name: required(name, 'name'),
      type: kind,
      spaceId: kind === 'Channel' ? spaceId : null,
    });
  });

  on.patch(SECTION, (call) => {
    const { context, caller, params } = call;
    const section = found(findSection(context.db, caller.userId, params.sectionId));
    const changes = readFields(call.body, { name: isName, isCollapsed: isFlag, chatIds: isIdList });
    // An empty chatIds list is refused here too, since an empty array is truthy. Collapsing a
    // built-in section stays possible.
    if (section.isDefault && (changes.name !== undefined || (changes.chatIds && !section.isAppsSection))) {
      throw badRequest('This section keeps its name and takes whatever no other section lists.');
    }
    context.db.run(
      'UPDATE sections SET name = ?, is_collapsed = ? WHERE id = ?',
      changes.name ?? section.name,
      Number(changes.isCollapsed ?? section.isCollapsed),
      section.id,
    );
    // setSectionChats announces this section itself, so only the other branch has to. Both run
    // after the UPDATE, so the event carries the new name.
    if (changes.chatIds) {
      setSectionChats(call, caller.userId, section, changes.chatIds);
    } else {
      announceSection(call, caller.userId, section.id);
    }
    return findSection(context.db, caller.userId, section.id);
  });

  on.delete(SECTION, (call) => {
    const { context, caller, params } = call;
    const section = found(findSection(context.db, caller.userId, params.sectionId));
    if (section.isDefault) {
      throw badRequest('This section stays.');
    }
    context.db.run('DELETE FROM sections WHERE id = ?', section.id);
    tellUsers(call, [caller.userId], { type: 'ChatSectionRemoved', sectionId: section.id });
  });

  on.post(`${SECTIONS}/reorder`, (call) => {
    const ids = requiredField(call.body, 'sectionIds', isIdList);
    // The index becomes the order: for ['b', 'a'], b gets 0 and a gets 1. A section that isn't
    // listed keeps its number.
    ids.forEach((id, position) =>
      call.context.db.run(
        'UPDATE sections SET display_order = ? WHERE id = ? AND user_id = ?',
        position,
        id,
        call.caller.userId,
      ),
    );
    tellUsers(call, [call.caller.userId], { type: 'ChatSectionReordered', sectionIds: ids });
  });
}
