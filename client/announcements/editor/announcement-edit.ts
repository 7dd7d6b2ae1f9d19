import { computed, signal } from '@angular/core';

import { AnnouncementRequest } from '@client/core/api/chat/announcements-api';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { Announcement, MessageAttachment } from '@common/protocol/chat-records';

/** The part of an announcement that its author writes. */
interface Written {
  readonly name: string;
  readonly text: string;
  readonly isForPrimaryUsers: boolean;
  readonly files: readonly MessageAttachment[];
}

const NOTHING: Written = { name: '', text: '', isForPrimaryUsers: true, files: [] };

/** Characters that can't be seen: a text of nothing else is empty. */
const INVISIBLE = /[\s\u200B-\u200D\uFEFF]/g;

const writtenIn = ({ name = '', body, sendToPrimaryUsersOnly, attachments = [] }: Announcement): Written => ({
  name,
  text: body.find(({ text }) => text !== undefined)?.text ?? '',
  isForPrimaryUsers: sendToPrimaryUsersOnly ?? true,
  files: attachments,
});

const idsOf = (files: readonly MessageAttachment[]) => files.map(({ chatFileId }) => chatFileId);
const isSame = (field: keyof Written, a: Written, b: Written): boolean =>
  field === 'files' ? idsOf(a.files).join() === idsOf(b.files).join() : a[field] === b[field];
const FIELDS = Object.keys(NOTHING) as (keyof Written)[];

/**
 * An announcement that is being written, beside what is saved of it. Changes from elsewhere come in only where the
 * person hasn't changed anything.
 */
export class AnnouncementEdit {
  private readonly saved;
  private readonly current;
  readonly written;
  /** The text as somebody else has saved it, which the composer has to take over. */
  private readonly fromElsewhere = signal<string | undefined>(undefined);
  readonly newText = this.fromElsewhere.asReadonly();

  readonly hasChanged = computed(() => FIELDS.some((field) => !isSame(field, this.current(), this.saved())));
  readonly isComplete = computed(() => {
    const { name, text } = this.current();
    return name.trim() !== '' && text.replace(INVISIBLE, '') !== '';
  });

  constructor(announcement?: Announcement) {
    const written = announcement ? writtenIn(announcement) : NOTHING;
    this.saved = signal(written);
    this.current = signal(written);
    this.written = this.current.asReadonly();
  }

  change(changes: Partial<Written>): void {
    this.current.update((before) => ({ ...before, ...changes }));
  }

  /** Takes over what is saved now. */
  follow(announcement: Announcement): void {
    const [before, next] = [this.saved(), writtenIn(announcement)];
    const untouched = FIELDS.filter((field) => isSame(field, this.current(), before));
    if (untouched.includes('text') && next.text !== this.current().text) {
      this.fromElsewhere.set(next.text);
    }
    this.saved.set(next);
    this.change(Object.fromEntries(untouched.map((field) => [field, next[field]])));
  }

  addFiles(files: readonly MessageAttachment[]): void {
    this.change({ files: [...this.current().files, ...files] });
  }

  removeFile(fileId: string): void {
    this.change({ files: this.current().files.filter(({ chatFileId }) => chatFileId !== fileId) });
  }

  toRequest(): AnnouncementRequest {
    const { name, text, isForPrimaryUsers, files } = this.current();
    return {
      name: name.trim(),
      body: [{ type: MessageBlockType.Text, text }],
      sendToPrimaryUsersOnly: isForPrimaryUsers,
      fileIds: idsOf(files),
    };
  }
}
