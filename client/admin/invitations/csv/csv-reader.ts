import { Service, inject } from '@angular/core';

import { UsersFacade } from '@client/orgs/users/users.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { ColumnMapperData, CsvColumnMapperDialogComponent } from './csv-column-mapper-dialog.component';
import { ColumnMapping, autoMapColumns } from './csv-columns';
import { csvText, parseCsvRows } from './csv-rows';
import {
  CsvValidationErrorsDialogComponent,
  ValidationErrorsData,
  ValidationErrorsResult,
} from './csv-validation-errors-dialog.component';
import { CheckedRow, buildUsers, emailKeys, hasErrors, validateTeammateRows } from './import-rows';

/** The result of reading a file: people without errors, and the addresses that the org has already. */
export interface ImportedFile {
  readonly fileName: string;
  readonly users: readonly CheckedRow[];
  readonly existingEmails: ReadonlySet<string>;
}

/** The reason why a file can't be used, for the person who has chosen it. */
class UnusableFile extends Error {}

/** Reads people from a CSV file, and asks where columns or rows aren't right. */
@Service()
export class CsvReader {
  private readonly people = inject(UsersFacade);
  private readonly dialogs = inject(DialogService);
  private readonly toasts = inject(NotificationService);

  /** Reads a file. Gives nothing if it can't be used, which a toast tells, or if the person doesn't want to go on. */
  async read(file: File, isGuestInvite: boolean): Promise<ImportedFile | undefined> {
    try {
      const bytes = await file.arrayBuffer().catch(() => {
        throw new UnusableFile('Failed to read CSV file.');
      });
      return await this.process(csvText(bytes), file.name, isGuestInvite);
    } catch (error) {
      if (!(error instanceof UnusableFile)) {
        throw error;
      }
      this.toasts.showError(error.message);
      return undefined;
    }
  }

  private async process(
    text: string,
    fileName: string,
    isGuestInvite: boolean,
  ): Promise<ImportedFile | undefined> {
    const [headers = [], ...lines] = parseCsvRows(text);
    if (!lines.length) {
      throw new UnusableFile('CSV file must have a header row and at least one data row.');
    }
    if (headers.some((header) => header.includes('@'))) {
      throw new UnusableFile('CSV is missing a header row.');
    }
    const rows = lines.filter((cells) => cells.some(Boolean));
    if (!rows.length) {
      throw new UnusableFile('CSV file contains no data rows.');
    }
    const mapping = await this.mapColumns(headers);
    if (!mapping) {
      return undefined;
    }
    if (![...mapping.values()].includes('email')) {
      throw new UnusableFile('An email column must be mapped.');
    }
    // If that fails, the service still adds nobody twice.
    await this.people.loadAllUsers();
    const existingEmails = emailKeys(this.people.users());
    const checked = validateTeammateRows(buildUsers(headers, rows, mapping, isGuestInvite), existingEmails);
    const users = checked.some(hasErrors)
      ? await this.correct({ users: checked, existingEmails, fileName })
      : checked;
    if (users && !users.length) {
      throw new UnusableFile('No valid users remaining after validation.');
    }
    return users && { fileName, existingEmails, users: validateTeammateRows(users, existingEmails) };
  }

  private async mapColumns(headers: readonly string[]): Promise<ColumnMapping | undefined> {
    const autoMapping = autoMapColumns(headers);
    if (headers.every((header) => autoMapping.has(header))) {
      return autoMapping;
    }
    let mapping: ColumnMapping | undefined;
    const data: ColumnMapperData = { headers, autoMapping };
    await this.dialogs.open<unknown, ColumnMapping>(
      CsvColumnMapperDialogComponent,
      { data },
      (chosen) => (mapping = chosen),
    );
    return mapping;
  }

  private async correct(data: ValidationErrorsData) {
    let result: ValidationErrorsResult | undefined;
    await this.dialogs.open<unknown, ValidationErrorsResult>(
      CsvValidationErrorsDialogComponent,
      { data, width: '1100px', maxWidth: '95vw' },
      (chosen) => (result = chosen),
    );
    return result?.action === 'continue' ? result.users : undefined;
  }
}
