import { Announcement, MessageAttachment } from '@common/protocol/chat-records';

import { AnnouncementEdit } from './announcement-edit';

const file = (chatFileId: string) => ({ chatFileId, fileName: chatFileId }) as MessageAttachment;
const saved = (fields: Partial<Announcement> = {}): Announcement => ({
  id: 'a',
  name: 'Party',
  body: [{ type: 'TextMessageBlock', text: 'On Friday' }],
  sendToPrimaryUsersOnly: true,
  attachments: [file('plan')],
  status: 'Draft',
  ...fields,
});

describe('an announcement that is being written', () => {
  let edit: AnnouncementEdit;

  beforeEach(() => {
    edit = new AnnouncementEdit();
    edit.follow(saved());
  });

  it('keeps what is written when a copy from elsewhere arrives, and takes over the rest', () => {
    edit.change({ text: 'On Saturday' });
    edit.follow(saved({ name: 'Summer party', body: [{ type: 'TextMessageBlock', text: 'On Sunday' }] }));
    expect(edit.written()).toMatchObject({ name: 'Summer party', text: 'On Saturday' });
    expect([edit.newText(), edit.hasChanged()]).toEqual(['On Friday', true]);

    edit.follow(saved({ body: [{ type: 'TextMessageBlock', text: 'On Saturday' }] }));
    expect(edit.hasChanged()).toBe(false);
  });

  it('names each file once, whenever its upload has begun', () => {
    edit.addFiles([file('map')]);
    edit.addFiles([file('menu')]);
    expect(edit.toRequest().fileIds).toEqual(['plan', 'map', 'menu']);
    edit.follow(saved({ attachments: ['plan', 'map'].map(file) }));
    edit.removeFile('plan');
    expect(edit.toRequest().fileIds).toEqual(['map', 'menu']);
  });

  it('is complete with a name and a text that can be seen', () => {
    const isComplete = (changes: object) => {
      edit.change({ name: 'Party', text: 'Now', ...changes });
      return edit.isComplete();
    };
    expect([{}, { name: ' ' }, { text: '\u200B\n' }].map(isComplete)).toEqual([true, false, false]);
  });
});
