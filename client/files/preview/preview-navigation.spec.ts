import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { FilePreviewData, PreviewEntry, PreviewSequence } from './file-preview-data';
import { PreviewNavigation } from './preview-navigation';

const entriesOf = (ids: string): PreviewEntry[] => [...ids].map((id) => ({ key: `in ${id}`, fileId: id }));

/** Files "a", "b" … of a list that can grow. */
function open(ids: string, startingFileId: string) {
  const present = signal(new Set(ids));
  const sequence = {
    items: signal(entriesOf(ids)),
    hasMore: signal(false),
    isLoadingMore: signal(false),
    loadMore: vi.fn(() => Promise.resolve()),
    prepare: vi.fn((_key: string) => Promise.resolve()),
  } satisfies PreviewSequence;
  const data: FilePreviewData = { startingFileId, startingKey: `in ${startingFileId}`, sequence };
  TestBed.configureTestingModule({
    providers: [
      { provide: MAT_DIALOG_DATA, useValue: data },
      { provide: HalvioFilesFacade, useValue: { fileMap: present } },
    ],
  });
  const onEmpty = vi.fn();
  const navigation = TestBed.runInInjectionContext(() => new PreviewNavigation(() => undefined, onEmpty));
  TestBed.tick();
  const shown = () => navigation.current().fileId;
  const remove = async (id: string) => {
    present.update((files) => new Set([...files].filter((file) => file !== id)));
    sequence.items.update((items) => items.filter(({ fileId }) => fileId !== id));
    TestBed.tick();
    await settled();
  };
  return { navigation, sequence, present, shown, remove, onEmpty };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

describe('PreviewNavigation', () => {
  it('shows only the last of several quick steps', async () => {
    const { navigation, sequence, shown } = open('abc', 'b');
    const slow = Promise.withResolvers<void>();
    sequence.prepare.mockImplementation((key) => (key === 'in c' ? slow.promise : Promise.resolve()));
    navigation.handleGoNext();
    navigation.handleGoPrevious();
    await settled();
    expect(shown()).toBe('a');
    slow.resolve();
    await settled();
    expect(shown()).toBe('a');
  });

  it('goes on to what the next page brings', async () => {
    const { navigation, sequence, present, shown } = open('a', 'a');
    expect(navigation.canGoNext()).toBe(false);
    const page = Promise.withResolvers<void>();
    sequence.loadMore.mockReturnValue(page.promise);
    sequence.hasMore.set(true);
    TestBed.tick();
    expect(sequence.loadMore).toHaveBeenCalledOnce();

    navigation.handleGoNext();
    expect(shown()).toBe('a');
    present.set(new Set('ab'));
    sequence.items.set(entriesOf('ab'));
    page.resolve();
    await settled();
    expect(shown()).toBe('b');
  });

  it('follows the list when what it shows is removed, and ends with the last file', async () => {
    const { shown, remove, onEmpty } = open('abc', 'b');
    await remove('b');
    expect(shown()).toBe('c');
    await remove('c');
    expect(shown()).toBe('a');
    expect(onEmpty).not.toHaveBeenCalled();
    await remove('a');
    expect(onEmpty).toHaveBeenCalled();
  });
});
