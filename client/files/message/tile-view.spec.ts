/*
 * Checks two promises about the space a file takes. A measured picture has its final size before
 * its upload ends, so the list doesn't jump, and a chip in an editor is 64 pixels wide for a
 * picture and 240 for anything else.
 */
import { MessageAttachment } from '@common/protocol/chat-records';

import { FileEntity } from '../records/file-records';
import { rowsOf, tileSizeOf } from './attachment-layout';
import { chipSizeOf, chipViewOf } from './tile-view';

const attachment = (fields: Partial<MessageAttachment>): MessageAttachment => ({
  chatFileId: 'file',
  fileName: 'photo.jpg',
  ...fields,
});

/**
 * A size depends on the row, so the file goes through the layout as the only one of its message.
 */
const sizeOf = (fields: Partial<MessageAttachment>) => {
  const file = attachment(fields);
  return rowsOf([file]).map((row) => tileSizeOf(file, row))[0];
};

describe('the tile of a file', () => {
  it('has its final size while a measured picture is still on its way', () => {
    const measured = { thumbnailWidth: 360, thumbnailHeight: 480 };
    const final = sizeOf({ ...measured, uploadStatus: 'Completed', hasThumbnail: true });
    expect(final).toEqual({ width: 360, height: 480 });
    expect(sizeOf({ ...measured, uploadStatus: 'InProgress', hasThumbnail: false })).toEqual(final);
  });

  it.each([
    ['a picture', 'photo.jpg', { thumbnailSrc: 'blob:1' }, 'picture', 64],
    ['a picture that is loading', 'photo.jpg', {}, 'loading', 64],
    ['a picture without a thumbnail', 'photo.jpg', { hasThumbnailFailed: true }, 'chip', 240],
    ['a film', 'film.mp4', { thumbnailSrc: 'blob:1' }, 'chip', 240],
    ['a sound', 'song.mp3', {}, 'chip', 240],
  ] as const)('shows %s as a small chip in an editor', (_, fileName, file, view, width) => {
    // Each attachment claims a thumbnail. An image without a source is therefore `loading`, and
    // only `hasThumbnailFailed` makes it a `chip`. The film is a `chip` despite its source, since
    // the extension is asked first.
    const shown = chipViewOf(
      attachment({ fileName, hasThumbnail: true }),
      { id: 'file', fileName, ...file } as FileEntity,
      false,
    );
    expect(shown).toBe(view);
    expect(chipSizeOf(shown)).toEqual({ width, height: 64 });
  });
});
