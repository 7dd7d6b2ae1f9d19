import { Service } from '@angular/core';

import { Port } from './port';

export interface FileSearch {
  /** Opens the search among all files of the org. */
  openWithQuery(text: string): void;
}

/** The file search registers here, so that file lists can offer to search the whole org. */
@Service()
export class FileSearchRegistry extends Port<FileSearch> {}
