import { dataUrlOf } from '@client/core/utils/web/data-url';
import { takeFile } from '@client/core/utils/web/take-file';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

/** A picture that the person has picked, as a data URL. */
export interface PickedPicture {
  readonly base64: string;
  readonly name: string;
}

/** What somebody has picked in a file field, unless it can't be read. */
export async function takePicture(
  field: HTMLInputElement,
  notifications: NotificationService,
): Promise<PickedPicture | undefined> {
  const file = takeFile(field);
  try {
    return file && { base64: await dataUrlOf(file), name: file.name };
  } catch {
    notifications.showError("This file can't be read.");
    return undefined;
  }
}
