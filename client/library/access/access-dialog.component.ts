/*
 * Lets a person pick a kind of audience and, for a specific one, its members, then saves that as
 * the folder's rule. `mode` and `selected` hold the choice; the rule to save, the permission to
 * save and the warning are all computed from them. Saving first reads the folder again and merges
 * the person's changes into its current rule, so that changes made by others in the meantime
 * survive.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import { AudiencePickerComponent } from '@client/orgs/audience/audience-picker.component';
import { AudienceSourceRegistry } from '@client/orgs/audience/audience-source-registry';
import { ChoiceCard, ChoiceCardsComponent } from '@client/ui-kit/choice-list/choice-cards.component';
import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { IconComponent, Lock_Outline, Warning_Outline } from '@client/ui-kit/icons';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { LibraryFolder } from '@common/protocol/library-records';

import { libraryErrorText, readLibraryError } from '../api/library-errors';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { describeAccessRule } from './access-phrases';
import {
  LibraryAccessMode,
  accessSelection,
  isSameAccess,
  mergedAccess,
  toFolderAccess,
} from './folder-access';

const CHANGED_MEANWHILE =
  'Somebody else has just changed who can see this folder. Close this and open it again to see the new choice.';

export interface LibraryAccessDialogData extends DialogData {
  readonly folder: LibraryFolder;
}

/** Decides who can see a folder of the library and everything inside it. */
@Component({
  selector: 'halvio-library-access-dialog',
  imports: [AudiencePickerComponent, ChoiceCardsComponent, DialogComponent, IconComponent],
  templateUrl: './access-dialog.component.html',
  styleUrl: './access-dialog.component.scss',
})
export class AccessDialogComponent {
  protected readonly folder = inject<LibraryAccessDialogData>(MAT_DIALOG_DATA).folder;
  protected readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  private readonly library = inject(OrgLibraryFacade);
  private readonly auth = inject(AuthFacade);
  /**
   * A signal that may hold no source yet, which is why `includesSelf` reads it with care.
   */
  private readonly source = inject(AudienceSourceRegistry).source;
  private readonly toasts = inject(NotificationService);
  protected readonly icons = { Lock_Outline, Warning_Outline };

  /**
   * Built once, with the org's name as it is at that moment, so `library` has to be injected
   * above.
   */
  protected readonly cards: readonly ChoiceCard<LibraryAccessMode>[] = [
    {
      value: 'Everyone',
      title: `Everyone in ${this.library.orgName()}`,
      description:
        'Everyone in the org, including guests and connected users, can find and open these files.',
    },
    {
      value: 'EveryoneExceptGuests',
      title: 'Everyone, except guests and connected users',
      description: 'Guests and connected users can’t find or open these files.',
    },
    {
      value: 'Specific',
      title: 'Specific groups and people',
      description: 'Hidden from everyone else, including in search.',
    },
  ];
  /** The rules of the folders above, the top-level folder first. */
  protected readonly parentRestrictions = this.folder.accessSummary
    .filter(({ folderId }) => folderId !== this.folder.id)
    .toReversed()
    .map((entry) => `${entry.folderName}: ${describeAccessRule(entry)}`);

  /**
   * A folder without a rule of its own has `null` here, which stands for everyone.
   */
  protected readonly mode = signal<LibraryAccessMode>(this.folder.access?.audienceType ?? 'Everyone');
  protected readonly initialSelection = accessSelection(this.folder);
  /**
   * Stays as it is when the mode changes, so going to another card and back doesn't lose the
   * members.
   */
  protected readonly selected = signal(this.initialSelection);
  protected readonly isSaving = signal(false);
  protected readonly serverError = signal<string | undefined>(undefined);

  /**
   * Uses the members only in the mode `Specific`; for everyone it is `null`.
   */
  private readonly access = computed(() => toFolderAccess(this.mode(), this.selected()));
  /**
   * An empty specific audience can't be saved, nor can a choice equal to the rule at opening. Ids
   * are compared as sets, so taking a member out and adding them again turns saving off.
   */
  protected readonly canSave = computed(
    () =>
      !this.isSaving() &&
      (this.mode() !== 'Specific' || this.selected().length > 0) &&
      !isSameAccess(this.access(), this.folder.access),
  );
  /** Whether the person would lock themselves out. That only shows a warning: the service decides. */
  protected readonly excludesSelf = computed(
    () =>
      this.mode() === 'Specific' &&
      !this.auth.currentUserIsOwner() &&
      this.selected().length > 0 &&
      !this.selected().some((entry) => this.includesSelf(entry)),
  );

  /**
   * A message from the last attempt no longer fits a changed choice, so it goes away here and in
   * `setSelected`.
   */
  protected setMode(mode: LibraryAccessMode): void {
    this.mode.set(mode);
    this.serverError.set(undefined);
  }

  protected setSelected(selected: readonly AudienceEntry[]): void {
    this.selected.set(selected);
    this.serverError.set(undefined);
  }

  protected async save(): Promise<void> {
    // Also stops a second call while the first is under way, since `canSave` is false as long as
    // `isSaving` is set.
    if (!this.canSave()) {
      return;
    }
    // `before` is the rule at opening, the base against which the person's changes are measured.
    const { id, name, access: before } = this.folder;
    this.isSaving.set(true);
    this.serverError.set(undefined);
    try {
      const now = await this.library.getFolderDetail(id);
      // If the rule was Ann and Ben, the person swaps Ben for Cleo and somebody else has added
      // Dora, the result is Ann, Dora and Cleo.
      const access = mergedAccess(before, this.access(), now.access);
      // Only `undefined` means a conflict. `null` is a valid result, everyone, so a plain falsy
      // check would refuse it.
      if (access === undefined) {
        this.serverError.set(CHANGED_MEANWHILE);
        return;
      }
      await this.library.setFolderAccess(this.folder, access);
      this.toasts.showSuccess(access ? `Access to "${name}" limited` : `"${name}" is visible to everyone`);
      // Reached only after the service has accepted the rule. After a conflict or an error the
      // dialog stays open with the choice intact.
      this.dialog.close(true);
    } catch (error) {
      // A refusal with status 422 is shown inside the dialog, and any other failure as a toast.
      // Errors from reading the folder again end up here too.
      if (readLibraryError(error).status === 422) {
        this.serverError.set(libraryErrorText(error));
      } else {
        this.toasts.showError(libraryErrorText(error));
      }
    } finally {
      // Runs after the early return as well, so saving becomes possible again.
      this.isSaving.set(false);
    }
  }

  /** Whether an entry may let the person in. Nobody's groups are looked up here, so any group may. */
  private includesSelf({ kind, id }: AudienceEntry): boolean {
    const source = this.source();
    switch (kind) {
      case 'User':
        return id === this.auth.currentUserId();
      case 'UserGroup':
        return true;
      default:
        // Spaces and channels count if they are among those of the source. Without a source the
        // answer is no, and the warning may show.
        return Boolean(
          (kind === 'Space' ? source?.spaces() : source?.channels())?.some((own) => own.id === id),
        );
    }
  }
}
