/*
 * Lists, reads, searches, writes and publishes announcements over REST, with one request to a
 * method. The addresses start from one constant, and single announcements are named by an id that
 * path escapes. Creating and publishing are two separate requests; publishing sends nothing but
 * the id in its address.
 */
import { Service } from '@angular/core';

import { Announcement, MessageBlock } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';

const ANNOUNCEMENTS = 'v1/announcements';

/** An announcement as its author writes it, without the fields that the service adds. */
export interface AnnouncementRequest {
  readonly name: string;
  readonly body: readonly MessageBlock[];
  readonly sendToPrimaryUsersOnly: boolean;
  readonly fileIds: readonly string[];
}

/** The REST client of announcements. Their files have one of their own. */
@Service()
export class AnnouncementsApi extends FeatureApi {
  getAnnouncements(): Promise<Announcement[]> {
    return this.get(ANNOUNCEMENTS);
  }

  getAnnouncement(id: string): Promise<Announcement | null> {
    return this.getById(ANNOUNCEMENTS, id);
  }

  searchAnnouncements(announcementIds: readonly string[]): Promise<Announcement[]> {
    // The ids travel in the body of a POST, so a long list does not lengthen the address.
    return this.post(`${ANNOUNCEMENTS}/search`, { announcementIds });
  }

  createAnnouncement(announcement: AnnouncementRequest): Promise<string | undefined> {
    return this.post(ANNOUNCEMENTS, announcement, { returnLocationHeader: true });
  }

  updateAnnouncement(id: string, announcement: AnnouncementRequest): Promise<unknown> {
    // The constant stays outside the path template, which would escape its slash to %2F. With the
    // id a/b the result is v1/announcements/a%2Fb.
    return this.put(ANNOUNCEMENTS + path`/${id}`, announcement);
  }

  publishAnnouncement(id: string): Promise<unknown> {
    return this.post(ANNOUNCEMENTS + path`/${id}/publish`, null);
  }

  deleteAnnouncement(id: string): Promise<unknown> {
    return this.delete(ANNOUNCEMENTS + path`/${id}`);
  }
}
