import { ChatTypes, FileAccessIntent, PreviewStatus } from '@client/core/records/chat-enums';
import { ChatFile } from '@client/core/records/chat-records';

/** Says where a file lies: in a chat unless it belongs to an announcement or to the org's library. */
export interface FileReference {
  readonly id: string;
  readonly fileName: string;
  readonly mimeType?: string;
  /** Absent for what was never in a message. */
  readonly messageId?: string;
  readonly channelId?: string;
  readonly spaceId?: string;
  readonly chatType?: ChatTypes;
  readonly isAnnouncementFile?: boolean;
  /** A linked copy: the file itself is the library's. */
  readonly isLibraryFile?: boolean;
}

/** A document as the previewer shows it: the service makes a PDF of whatever isn't one. */
export interface GeneratedFile {
  readonly id: string;
  readonly fileType: 'unsupported' | 'pdf';
  readonly mimeType: string;
  readonly blob: Blob;
  readonly name: string;
  readonly size: number;
  readonly failedToLoad: boolean;
}

/** A file that a screen displays, with as much of its content as has been wanted so far. */
export interface FileEntity extends ChatFile, FileReference {
  readonly displayOrder?: number;
  /** An object URL: of the picture that the service made, or of the person's own file. */
  readonly thumbnailSrc?: string;
  /** The thumbnail can't be had. */
  readonly hasThumbnailFailed?: boolean;
  /** An object URL of the whole content. */
  readonly fullSrc?: string;
  /** What the service was told when it gave the whole content; nothing for the person's own file. */
  readonly fullSrcIntent?: FileAccessIntent;
  readonly generatedFile?: GeneratedFile;
  readonly libraryVersion?: number;
}

/** A file on its way to the service. */
export interface UploadProgress {
  /** The service's id of the file. */
  readonly id: string;
  /** "announcement" for the files of an announcement. */
  readonly chatId: string;
  /** Whole percent. */
  readonly progress: number;
  readonly displayName: string;
  /** Counts the files of a chat: the lowest one shows first. */
  readonly index: number;
  /** Announcements only: the service still works on what has arrived. */
  readonly previewStatus?: PreviewStatus;
}
