import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Announcement } from '@common/protocol/chat-records';

import { AnnouncementEdit } from './announcement-edit';

const NEW = '';

/** Announcements with changes that aren't saved yet. They are still there when somebody comes back. */
@Service()
export class AnnouncementEdits {
  private readonly edits = new Map<string, AnnouncementEdit>();

  constructor() {
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.edits.clear());
  }

  /** The edit of an announcement; without an id, that of a new one. `saved` is what it begins with. */
  of(announcementId = NEW, saved?: Announcement): AnnouncementEdit {
    const edit = this.edits.get(announcementId) ?? new AnnouncementEdit(saved);
    this.edits.set(announcementId, edit);
    return edit;
  }

  /** Called when the new announcement has got its id. Its author goes on writing. */
  saveAs(announcementId: string): void {
    this.edits.set(announcementId, this.of());
    this.edits.delete(NEW);
  }

  forget(announcementId: string): void {
    this.edits.delete(announcementId);
  }
}
