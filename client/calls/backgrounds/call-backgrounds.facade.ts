/*
 * Loads the pictures for call backgrounds into the state and hands out object URLs of their full
 * sizes. Two loaders fill separate halves of the state, one with the person's own picture and one
 * with the org's list, so neither overwrites the other. Full sizes stay out of the state:
 * PictureUrls gets them on demand and keeps them by key. Changes run through report(), which waits
 * for the request and the refresh after it before it shows a toast.
 */
import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallBackground } from '@common/protocol/call-records';

import { CallBackgroundsApi } from './call-backgrounds-api';
import { PictureUrls } from './picture-urls';

export interface CallBackgroundsState {
  readonly userBackgroundImage: CallBackground | undefined;
  readonly userThumbnailUrl: string | undefined;
  readonly backgroundImages: readonly CallBackground[];
  /** The org's pictures in small by their ids. Those that can't be read are missing. */
  readonly orgThumbnailUrls: Readonly<Record<string, string>>;
}

/**
 * The key of the person's own picture in the URL cache, where the org's pictures are kept by their
 * ids.
 */
const OWN = 'own';

const UPLOAD = { success: 'Background image uploaded', failure: 'Failed to upload background image' };
const DELETION = { success: 'Background image deleted', failure: 'Failed to delete background image' };

/** The pictures that a person can put behind themselves in calls: their own one, and those of the org. */
@Service()
export class CallBackgroundsFacade extends BaseFacade<CallBackgroundsState> {
  private readonly api = inject(CallBackgroundsApi);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  private readonly urls = new PictureUrls();

  readonly state = this.initState({
    userBackgroundImage: undefined,
    userThumbnailUrl: undefined,
    backgroundImages: [],
    orgThumbnailUrls: {},
  });

  private readonly own = this.loader<
    string,
    Pick<CallBackgroundsState, 'userBackgroundImage' | 'userThumbnailUrl'>
  >({
    read: async () => {
      // The service also refuses this where there is no picture.
      const userBackgroundImage = await this.api.getUserBackgroundImage().catch(() => undefined);
      // Without a picture, no thumbnail is requested. If only the thumbnail fails, the picture is
      // still shown in the state, with an undefined URL.
      const userThumbnailUrl =
        userBackgroundImage && (await this.api.getUserBackgroundImageThumbnail().catch(() => undefined));
      // Both keys are present even when their values are undefined. That way patchState() also
      // clears a picture that has been deleted, instead of leaving the old one.
      return { userBackgroundImage, userThumbnailUrl };
    },
    write: (own) => patchState(this.state, own),
  });

  private readonly ofOrg = this.loader<
    string,
    Pick<CallBackgroundsState, 'backgroundImages' | 'orgThumbnailUrls'>
  >({
    read: async () => {
      // Not caught here, unlike the thumbnails below: without the list, the whole load fails.
      const backgroundImages = await this.api.getBackgroundImages();
      // Promise.all would reject the load because of a single thumbnail; allSettled lets the
      // others through. Each URL is paired with its id, since its position means nothing once
      // failed ones are left out.
      const thumbnails = await Promise.allSettled(
        backgroundImages.map(async ({ id }) => [id, await this.api.getBackgroundImageThumbnail(id)] as const),
      );
      // If b fails among the pictures a, b and c, the pairs of a and c remain. The picture b is
      // still in backgroundImages, but has no entry in orgThumbnailUrls.
      const there = thumbnails.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []));
      return { backgroundImages, orgThumbnailUrls: Object.fromEntries(there) };
    },
    write: (ofOrg) => patchState(this.state, ofOrg),
    failure: 'Failed to load background images',
  });

  readonly orgImagesStatus = this.ofOrg.firstStatus;

  override handleOffline(): void {
    this.clearBackgroundImageCache();
  }

  loadUserBackgroundImage(): Promise<void> {
    return this.own.refreshOrJoin();
  }

  loadBackgroundImages(): Promise<void> {
    return this.ofOrg.refreshOrJoin();
  }

  /**
   * Takes the picture as a data URL. Tells whether it has worked, as the other changes do; the toasts show in the
   * window of the given feedback.
   */
  uploadUserBackgroundImage(imageData: string, name: string, feedback = this.feedback): Promise<boolean> {
    return this.report(UPLOAD, feedback, async () => {
      await this.api.uploadUserBackgroundImage(imageData, name);
      // A refused upload throws before this line, so the old URL stays in use. After a success it
      // goes before the refresh, so that whoever reacts to the new state doesn't get the old
      // picture.
      this.urls.drop(OWN);
      await this.own.refresh();
    });
  }

  deleteUserBackgroundImage(feedback = this.feedback): Promise<boolean> {
    return this.report(DELETION, feedback, async () => {
      await this.api.deleteUserBackgroundImage();
      this.urls.drop(OWN);
      await this.own.refresh();
    });
  }

  uploadBackgroundImage(imageData: string, name: string): Promise<boolean> {
    return this.report(UPLOAD, this.feedback, async () => {
      await this.api.uploadBackgroundImage(imageData, name);
      // The pictures that were there before keep their cached URLs; only the list has to be read
      // again.
      await this.ofOrg.refresh();
    });
  }

  deleteBackgroundImage(imageId: string): Promise<boolean> {
    return this.report(DELETION, this.feedback, async () => {
      await this.api.deleteBackgroundImage(imageId);
      // Drops the URL of this picture alone, and only once the service has deleted it.
      this.urls.drop(imageId);
      await this.ofOrg.refresh();
    });
  }

  /** An object URL, which stays valid until the picture changes. Rejects if it can't be had. */
  getUserBackgroundImageUrl(): Promise<string> {
    // The request is passed as a function, so that a cached URL costs none. Calls that come while
    // the first is still under way share its request.
    return this.urls.get(OWN, () => this.api.getUserBackgroundImageFullSize());
  }

  getBackgroundImageUrl(imageId: string): Promise<string> {
    return this.urls.get(imageId, () => this.api.getBackgroundImageFullSize(imageId));
  }

  clearBackgroundImageCache(): void {
    this.urls.clear();
  }

  /**
   * Runs a change and turns its outcome into a boolean and a toast, so that callers have no
   * rejection to catch. A refresh that rejects inside the change counts as a failure too, even
   * though the service has made the change by then.
   */
  private async report(
    { success, failure }: typeof UPLOAD,
    feedback: Feedback,
    change: () => Promise<void>,
  ): Promise<boolean> {
    // Taken before the wait, so that belongs() can tell afterwards whether the command still
    // counts. If it doesn't, the toast is left out, but a failure is still logged and the result
    // still returned.
    const belongs = this.generation.ofCommand();
    try {
      await change();
      if (belongs()) {
        feedback.showSuccess(success);
      }
      return true;
    } catch (error) {
      this.logger.error(`[CallBackgroundsFacade] ${failure}`, error);
      if (belongs()) {
        feedback.showError(failure, error);
      }
      return false;
    }
  }
}
