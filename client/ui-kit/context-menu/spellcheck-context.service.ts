import { Service, inject, signal } from '@angular/core';

import { EditTarget } from '@client/core/desktop-bridge/edit-target';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import type { ContextMenuData } from '@common/desktop/desktop-bridge';

/**
 * What the desktop's spell checker says about the last right click. It has to be created before the first
 * one.
 */
@Service()
export class SpellcheckContextService {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly editTarget = inject(EditTarget);
  private readonly found = signal<ContextMenuData | undefined>(undefined);

  readonly spellcheckData = this.found.asReadonly();

  constructor() {
    this.desktop.onContextMenuData((data) =>
      this.found.set(data.misspelledWord || data.suggestions.length ? data : undefined),
    );
  }

  applySuggestion(word: string): void {
    this.editTarget.returnTo(() => this.desktop.replaceMisspelling(word));
    this.found.set(undefined);
  }

  addToDictionary(word: string): void {
    this.desktop.addToDictionary(word);
    this.found.set(undefined);
  }
}
