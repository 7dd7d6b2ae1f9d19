import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Features } from '@client/core/features/features';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';

import { LibraryFileStore } from '../library-store/library-file-store';
import { FileEntity } from '../records/file-records';
import { libraryCommands } from './library-commands';

it('offers the actions of the library that suit the file', () => {
  const entry = { path: [{ id: 'root-folder' }, { id: 'logos' }] };
  TestBed.configureTestingModule({
    providers: [
      { provide: LaunchDarklyFacade, useValue: {} },
      { provide: LibraryFileStore, useValue: { fileMap: signal(new Map([['logo', entry]])) } },
    ],
  });
  const file = signal<FileEntity>({ id: 'plan', fileName: 'plan.pdf', messageId: 'm', channelId: 'c' });
  const onLeave = vi.fn();
  const commands = TestBed.runInInjectionContext(() => libraryCommands(file, onLeave));
  const names = () => commands().map(({ name }) => name);
  expect(names()).toEqual([]);

  const canSaveToLibrary = signal(true);
  const library = { openInLibrary: vi.fn(), share: vi.fn(), saveToLibrary: vi.fn(), canSaveToLibrary };
  TestBed.inject(Features).use([{ libraryActions: [{ order: 10, forFiles: () => library }] }]);
  expect(names()).toEqual(['Save to library…']);
  commands()[0]?.run();
  expect(library.saveToLibrary).toHaveBeenCalledWith(
    expect.objectContaining({ chatId: 'c', messageId: 'm', chatFileId: 'plan' }),
  );
  file.update((known) => ({ ...known, uploadStatus: 'InProgress' }));
  expect(names()).toEqual([]);
  file.update((known) => ({ ...known, uploadStatus: 'Completed' }));
  canSaveToLibrary.set(false);
  expect(names()).toEqual([]);

  file.set({ id: 'logo', fileName: 'logo.png', isLibraryFile: true });
  expect(names()).toEqual(['Share…', 'Open in library']);
  commands()[1]?.run();
  expect(library.openInLibrary).toHaveBeenCalledWith('logos');
  expect(onLeave).toHaveBeenCalled();
});
