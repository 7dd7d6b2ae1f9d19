import { ChatTypes, FileAccessIntent, PreviewStatus } from '@common/protocol/chat-enums';
import { ChatFile } from '@common/protocol/chat-records';

/** Says where a file lies: in a chat unless it belongs to an announcement or to the org's library. */
export interface FileReference {
  readonly id: string;
  readonly fileName: string;
  readonly mimeType?: string;
  /** Undefined for files that were never part of a message. */
  readonly messageId?: string;
  readonly channelId?: string;
  /** The channel or conversation of the thread that the file was sent in. */
  readonly parentChannelId?: string;
  readonly spaceId?: string;
  readonly chatType?: ChatTypes;
  readonly isAnnouncementFile?: boolean;
  /** True for a linked copy of a library file. */
  readonly isLibraryFile?: boolean;
}

/** A document's preview. The service converts all documents but PDFs to PDF. */
export interface GeneratedFile {
  readonly id: string;
  readonly fileType: 'unsupported' | 'pdf';
  readonly mimeType: string;
  readonly blob: Blob;
  readonly name: string;
  readonly size: number;
  readonly failedToLoad: boolean;
}

/** A file that a screen displays, with the content loaded so far. */
export interface FileEntity extends ChatFile, FileReference {
  /** An object URL of the thumbnail, or of the picture that the person is uploading. */
  readonly thumbnailSrc?: string;
  /** The thumbnail couldn't be loaded. */
  readonly hasThumbnailFailed?: boolean;
  /** An object URL of the whole content. */
  readonly fullSrc?: string;
  /**
   * The purpose for which `fullSrc` was requested. Undefined for a file that the person has uploaded here.
   */
  readonly fullSrcIntent?: FileAccessIntent;
  readonly generatedFile?: GeneratedFile;
  readonly libraryVersion?: number;
}

/** The progress of an upload. */
export interface UploadProgress {
  /** The service's id of the file. */
  readonly id: string;
  /** "announcement" for the files of an announcement. */
  readonly chatId: string;
  /** In whole percent. */
  readonly progress: number;
  readonly displayName: string;
  /** The number of the upload in its chat. The lowest one shows first. */
  readonly index: number;
  /** Only for announcements: whether the service is still making the preview. */
  readonly previewStatus?: PreviewStatus;
}
