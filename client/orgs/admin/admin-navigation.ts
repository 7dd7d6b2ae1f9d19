import { Service, signal } from '@angular/core';

import { AdminNavAliases } from './admin-pages';

/** The inputs of a page, besides `rightSideBuffer`. */
export type AdminPageInputs = Readonly<Record<string, unknown>>;

/** Leads from one page of the admin panel to another. Each showing of the panel has its own. */
@Service({ autoProvided: false })
export class AdminNavigation {
  private readonly alias = signal<AdminNavAliases | undefined>(undefined);
  readonly currentNavAlias = this.alias.asReadonly();
  private readonly inputs = signal<ReadonlyMap<AdminNavAliases, AdminPageInputs>>(new Map());

  /** Shows a page. Without inputs it gets those that it had the last time. */
  goTo(alias: AdminNavAliases, inputs?: AdminPageInputs): void {
    if (inputs) {
      this.inputs.update((all) => new Map(all).set(alias, inputs));
    }
    this.alias.set(alias);
  }

  inputsOf(alias: AdminNavAliases): AdminPageInputs | undefined {
    return this.inputs().get(alias);
  }
}
