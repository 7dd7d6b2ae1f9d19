import { FileEntity, GeneratedFile } from '../records/file-records';

/** Stands in for a document that is on its way, or that can't be had. */
export function placeholderOf({ id, fileName }: FileEntity, failedToLoad = false): GeneratedFile {
  return {
    id,
    fileType: 'unsupported',
    mimeType: '',
    blob: new Blob(),
    name: fileName,
    size: 0,
    failedToLoad,
  };
}

/** An empty document is none that anybody can read. */
export function generatedFileOf(file: FileEntity, blob: Blob): GeneratedFile {
  const { id, fileName } = file;
  return blob.size > 0
    ? {
        id,
        fileType: 'pdf',
        mimeType: blob.type,
        blob,
        name: fileName,
        size: blob.size,
        failedToLoad: false,
      }
    : placeholderOf(file, true);
}

export function isPreviewLoaded(file: GeneratedFile | undefined): boolean {
  return file !== undefined && !file.failedToLoad && file.size > 0;
}
