import { FileTypes_Excel, FileTypes_Generic, FileTypes_Text } from '@client/ui-kit/icons';

import { AttachmentUtils, UPLOAD_CHUNK_SIZE, UPLOAD_SIZE_LIMIT } from './attachment-utils';

/** A file that reports this size without having any content. */
const fileOf = (size: number) => Object.defineProperty(new File([], 'a'), 'size', { value: size });

it('knows files by their last extension', () => {
  const kindsOf = (name: string) =>
    (['hasImageExtension', 'isAnimatedImage', 'hasVideoExtension', 'hasAudioExtension'] as const).filter(
      (kind) => AttachmentUtils[kind](name),
    );
  expect(kindsOf('photo.JPEG')).toEqual(['hasImageExtension']);
  expect(kindsOf('wave.old.gif')).toEqual(['hasImageExtension', 'isAnimatedImage']);
  expect(kindsOf('song.mp3.zip')).toEqual([]);
  expect(kindsOf('README')).toEqual([]);
});

it('shows a spreadsheet as one, though its type also speaks of documents', () => {
  const office = 'application/vnd.openxmlformats-officedocument.';
  expect(AttachmentUtils.fileTypeIcon(`${office}spreadsheetml.sheet`)).toBe(FileTypes_Excel);
  expect(AttachmentUtils.fileTypeIcon(`${office}wordprocessingml.document`)).toBe(FileTypes_Text);
  expect(AttachmentUtils.fileTypeIcon('text/plain')).toBe(FileTypes_Generic);
});

it('takes files up to the limit, and says why it refuses others', () => {
  expect(AttachmentUtils.filesAreValid([fileOf(UPLOAD_SIZE_LIMIT)])).toEqual({ approved: true });
  expect(AttachmentUtils.filesAreValid([fileOf(1), fileOf(UPLOAD_SIZE_LIMIT + 1)])).toMatchObject({
    error: 'File(s) too large. Please reduce file size or number of files.',
  });
  expect(AttachmentUtils.filesAreValid([])).toMatchObject({ error: 'Only files may be uploaded.' });
});

it('cuts a file into pieces that cover it', () => {
  const chunks = AttachmentUtils.chunkFile(new Blob([new Uint8Array(2 * UPLOAD_CHUNK_SIZE + 5)]));
  expect(chunks.map(({ chunkIndex, chunk }) => [chunkIndex, chunk.size])).toEqual([
    [0, UPLOAD_CHUNK_SIZE],
    [1, UPLOAD_CHUNK_SIZE],
    [2, 5],
  ]);
  expect(AttachmentUtils.chunkFile(new Blob([]))).toEqual([]);
});
