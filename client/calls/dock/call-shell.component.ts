/*
 * Connects the view of the call with the store behind `STEERED_CALL` and with the dialogs opened
 * from there. State is read from the store's signals, and what the person does goes back as calls
 * to the same store. Dialogs that need an answer come first, and the store is told afterwards.
 */
import { Component, computed, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { ObjectUtils } from '@client/core/utils/object-utils';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { CallPerson } from '../controls/participant-rows';
import { CallGuests } from '../invite/call-guests';
import { offerScreens } from '../screen-share/offer-screens';
import { callAttempts } from '../state/call-attempts';
import { STEERED_CALL } from '../state/steered-call';
import { CallLayoutMode } from '../view/call-layout-mode';
import { CallComponent } from '../view/call.component';
import { showVisitorRequests } from '../visitors/show-visitor-requests';

/**
 * Shows the call, and passes on what is done there. It keeps nothing of the call itself. Its content is what belongs
 * to the call at this place, such as an edge to drag.
 */
@Component({
  selector: 'halvio-call-shell',
  imports: [CallComponent, LoaderComponent],
  templateUrl: './call-shell.component.html',
  styles: `
    :host {
      display: block;
      height: 100%;
    }

    .loading {
      display: flex;
      flex-direction: column;
      gap: 12px;
      align-items: center;
      justify-content: center;
      height: 100%;
      color: var(--color-text-secondary);
      font: var(--type-text);
    }
  `,
  host: { role: 'region', 'aria-label': 'Call' },
})
export class CallShellComponent {
  protected readonly calls = inject(STEERED_CALL);
  protected readonly attempt = callAttempts();
  /**
   * Looks emojis up by name; if two share a name, the later one counts.
   */
  protected readonly customEmojiMap = computed<CustomEmojiMap>(
    () => new Map(this.calls.customEmojis().map((emoji) => [emoji.name, emoji])),
  );
  protected readonly modes = CallLayoutMode;

  private readonly dialogs = inject(LoadedDialogs);
  private readonly questions = inject(DialogService);
  private readonly guests = inject(CallGuests);
  /**
   * Participants can change without anybody coming or going. Comparing the ids deeply keeps the
   * old array then, so whoever reads this signal isn't notified for nothing.
   */
  private readonly userIdsInCall = computed(() => this.calls.participants().map(({ userId }) => userId), {
    equal: ObjectUtils.deepEqual,
  });

  constructor() {
    offerScreens(this.calls);
    showVisitorRequests(this.calls);
  }

  protected removeVisitor({ userId, displayName }: CallPerson): void {
    // The removal is in the callback, so it is left to the dialog to run it. Where the store has
    // no `visitors`, it does nothing.
    void this.questions.confirm(
      {
        title: 'Remove visitor?',
        message: `${displayName} will be removed from the call and can't rejoin with this request.`,
        dangerButton: 'Remove',
        secondaryButton: 'Cancel',
      },
      () => this.calls.visitors?.removeVisitor(userId),
    );
  }

  protected openSettings(): void {
    // Read once at the click: without settings no dialog opens, and an open one got the settings
    // of that moment.
    const settings = this.calls.settings();
    if (settings) {
      void this.dialogs.ask(
        () =>
          importAgain(() => import('../settings/call-settings-dialog.component')).then(
            (m) => m.CallSettingsDialog,
          ),
        {
          width: '528px',
          data: { title: 'Call Settings', primaryButton: 'Save', secondaryButton: 'Cancel', settings },
        },
      );
    }
  }

  protected async addPeople(): Promise<void> {
    const otherOrg = this.calls.inviteOrgMismatch();
    if (otherOrg) {
      // The method is passed without its object, so it has to work when called on its own.
      this.guests.offerOrgSwitch(otherOrg.orgName, this.calls.switchToCallOrg);
      return;
    }
    // Not awaited: the dialog opens at once and gets the candidates as a source to read, not as a
    // finished list. The check of the org comes before this, so nothing is loaded for a call of
    // another org.
    this.calls.loadInviteCandidates();
    const userIds = await this.guests.choose({
      candidates: this.calls.inviteCandidates,
      excludeUserIds: this.userIdsInCall,
    });
    await this.calls.inviteToCall(userIds);
  }
}
