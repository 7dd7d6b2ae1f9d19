import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { FILE_KIND } from '@client/chat/screen-state/drafts/draft-attachment';

import { FILES_PER_MESSAGE } from '../records/attachment-utils';

/** The kind of the enclosures that link to a file of the org's library. */
export const LIBRARY_FILE_KIND = 'library-file';

export const TOO_MANY_FILES = `You can attach up to ${FILES_PER_MESSAGE} files per message.`;

/** How many more files can be attached to the draft. Uploaded files and library files count together. */
export function roomIn(draft: ChatDraft): number {
  const attached = draft.enclosures().filter(({ kind }) => [FILE_KIND, LIBRARY_FILE_KIND].includes(kind));
  return FILES_PER_MESSAGE - attached.length;
}
