/*
 * Picks a heading and a text from the query parameters of the return address, and hands them to
 * the message component.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute, ParamMap } from '@angular/router';

import { ReturnMessageComponent } from './return-message.component';

/** The last page of the window in which somebody has connected their own account with an app. */
@Component({
  selector: 'halvio-connected-apps-return',
  imports: [ReturnMessageComponent],
  template: `<halvio-return-message [heading]="outcome.heading" [text]="outcome.text" />`,
})
export class ConnectedAppsReturnPage {
  /**
   * Read once from the snapshot, so a later change of the query wouldn't alter the message.
   */
  protected readonly outcome = outcomeOf(inject(ActivatedRoute).snapshot.queryParamMap);
}

function outcomeOf(query: ParamMap) {
  // Anything but 'error' counts as completed, including a missing `connect`.
  if (query.get('connect') !== 'error') {
    return { heading: 'App connection has been completed', text: 'You can now close this window.' };
  }
  // This reason gets its own advice, because trying again won't help until the current account is
  // disconnected.
  return query.get('reason') === 'ConnectionLimitReached'
    ? {
        heading: 'A different account is already connected',
        text: 'Disconnect the current account first from Settings → Connected apps in Halvio, then connect again. You can close this window.',
      }
    : {
        heading: 'App connection failed',
        text: 'You can close this window and try again from Settings → Connected apps in Halvio.',
      };
}
