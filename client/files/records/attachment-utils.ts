import { FileChunk } from '@client/core/api/chat/file-uploads-api';
import {
  FileTypes_Excel,
  FileTypes_Generic,
  FileTypes_Gif,
  FileTypes_Image,
  FileTypes_PDF,
  FileTypes_Powerpoint,
  FileTypes_Text,
  FileTypes_Zip,
  Icon,
} from '@client/ui-kit/icons';
import { endingOf, kindOf, safeTypeOf } from '@common/files/file-types';
import { ChatFile } from '@common/protocol/chat-records';

const MIB = 1024 * 1024;
/** The maximum size of a file in a chat or an announcement. */
export const UPLOAD_SIZE_LIMIT = 200 * MIB;
export const UPLOAD_CHUNK_SIZE = 4 * MIB;
export const FILES_PER_MESSAGE = 5;

/**
 * The icons by a part of the MIME type, checked in order: the types of spreadsheets also contain "document".
 */
const TYPE_ICONS: readonly (readonly [RegExp, Icon])[] = [
  [/sheet|numbers/, FileTypes_Excel],
  [/presentation|keynote/, FileTypes_Powerpoint],
  [/document/, FileTypes_Text],
  [/zip|compressed/, FileTypes_Zip],
  [/pdf/, FileTypes_PDF],
  [/gif/, FileTypes_Gif],
  [/image/, FileTypes_Image],
];

const ANIMATED_IMAGES = ['gif', 'webp'];

export type FileApproval = { readonly approved: true } | { readonly approved: false; readonly error: string };

/** Derives kind, icon and pieces of a file from its name, type and size. */
export class AttachmentUtils {
  static fileTypeIcon(mimeType = ''): Icon {
    return TYPE_ICONS.find(([type]) => type.test(mimeType))?.[1] ?? FileTypes_Generic;
  }

  /** The type in words, such as "PDF file". */
  static typeLabel({ fileName, mimeType }: Pick<ChatFile, 'fileName' | 'mimeType'>): string {
    const ending = /[^.].*\.([^.]+)$/.exec(fileName)?.[1];
    return ending ? `${ending.toUpperCase()} file` : mimeType || 'File';
  }

  static hasImageExtension(fileName = ''): boolean {
    return kindOf(fileName) === 'picture';
  }

  static isAnimatedImage(fileName = ''): boolean {
    return ANIMATED_IMAGES.includes(endingOf(fileName) ?? '');
  }

  static hasVideoExtension(fileName = ''): boolean {
    return kindOf(fileName) === 'video';
  }

  static hasAudioExtension(fileName = ''): boolean {
    return kindOf(fileName) === 'sound';
  }

  /**
   * Gives an object URL, which the caller has to revoke. Browsers open such an address in a tab of its own, within this
   * site: whatever type the sender has named, it must not run as a page there.
   */
  static viewUrl(content: Blob, fileName: string): string {
    return URL.createObjectURL(content.slice(0, content.size, safeTypeOf(fileName)));
  }

  /** Cuts the file into slices, which take no memory until they are sent. */
  static chunkFile(file: Blob): readonly FileChunk[] {
    return Array.from({ length: Math.ceil(file.size / UPLOAD_CHUNK_SIZE) }, (_, chunkIndex) => ({
      chunkIndex,
      chunk: file.slice(chunkIndex * UPLOAD_CHUNK_SIZE, (chunkIndex + 1) * UPLOAD_CHUNK_SIZE),
    }));
  }

  static fileListHasLength(files: ArrayLike<File>): boolean {
    return files.length > 0;
  }

  static overUploadLimit(files: ArrayLike<File>): boolean {
    return Array.from(files).some(({ size }) => size > UPLOAD_SIZE_LIMIT);
  }

  static filesAreValid(files: ArrayLike<File> | null | undefined): FileApproval {
    if (files && !this.fileListHasLength(files)) {
      return { approved: false, error: 'Only files may be uploaded.' };
    }
    return files && this.overUploadLimit(files)
      ? { approved: false, error: 'File(s) too large. Please reduce file size or number of files.' }
      : { approved: true };
  }
}
