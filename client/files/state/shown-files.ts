import { untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { withFields } from '@client/chat/store/with-fields';
import { withEntities, withReplaced, withoutIds } from '@client/core/facade/collection-state';

import { FileEntity } from '../records/file-records';
import { FilesState } from './files-state';

/**
 * The records of the files on screen. Only this class creates and revokes the object URLs of registered
 * files; each lives as long as a record has it. Late answers change only their own fields, and nothing if the
 * file has been removed.
 */
export class ShownFiles {
  constructor(private readonly state: SignalState<FilesState>) {}

  get(id: string): FileEntity | undefined {
    return untracked(this.state.files.entityMap).get(id);
  }

  /** Replaces the whole record of a file. */
  set(id: string, make: (known: FileEntity | undefined) => FileEntity): FileEntity {
    const known = this.get(id);
    const file = make(known);
    patchState(this.state, ({ files }) => ({
      files: known ? withReplaced(files, id, () => file) : withEntities(files, [...files.entities, file]),
    }));
    revokeUnused(known, file);
    return file;
  }

  change(id: string, change: (file: FileEntity) => Partial<FileEntity>): void {
    const known = this.get(id);
    if (known) {
      this.set(id, () => withFields(known, change(known)));
    }
  }

  remove(ids: readonly string[]): void {
    const files = ids.map((id) => this.get(id));
    patchState(this.state, (state) => ({ files: withoutIds(state.files, ids) }));
    files.forEach((file) => revokeUnused(file, undefined));
  }

  removeWhere(isGone: (file: FileEntity) => boolean): void {
    this.remove(
      untracked(this.state.files.entities)
        .filter(isGone)
        .map(({ id }) => id),
    );
  }
}

const urlsOf = (file: FileEntity | undefined) => [file?.thumbnailSrc, file?.fullSrc];

function revokeUnused(before: FileEntity | undefined, after: FileEntity | undefined): void {
  const used = urlsOf(after);
  new Set(urlsOf(before)).forEach((url) => {
    if (url && !used.includes(url)) {
      URL.revokeObjectURL(url);
    }
  });
}
