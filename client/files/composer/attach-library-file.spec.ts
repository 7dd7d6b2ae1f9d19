import { TestBed } from '@angular/core/testing';

import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { attachLibraryFile } from './attach-library-file';

it('links up to five files of the library to a draft, each once', () => {
  const toasts = { showError: vi.fn() };
  TestBed.configureTestingModule({ providers: [{ provide: NotificationService, useValue: toasts }] });
  const draft = new ChatDraft('northwind/ann/c', undefined, () => undefined);
  const attach = (libraryFileId: string) =>
    TestBed.runInInjectionContext(() =>
      attachLibraryFile({ libraryFileId, fileName: 'logo.png', fileSize: 1 }, draft),
    );
  ['1', '2', '2', '3', '4', '5'].forEach(attach);
  expect(draft.enclosures().map(({ id }) => id)).toEqual(['1', '2', '3', '4', '5']);
  expect(toasts.showError).not.toHaveBeenCalled();
  attach('6');
  expect(draft.enclosures()).toHaveLength(5);
  expect(toasts.showError).toHaveBeenCalledWith('You can attach up to 5 files per message.');
});
