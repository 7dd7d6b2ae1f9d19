/*
 * Joins the open state of the right panel with a feature flag, so a panel left open doesn't count
 * as visible while the flag is off.
 */
import { Service, computed, inject } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { RightPanel } from '@client/core/shell-state/right-panel';

/** Whether the library is open at the right of the shell. */
@Service()
export class OrgLibraryPanelFacade {
  private readonly isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableFileLibrary);
  readonly panel = new RightPanel('org-library', 'org-library-panel-visible');
  readonly isVisible = computed(() => this.panel.isOpen() && this.isOn());

  readonly show = (): void => this.panel.open();
  readonly hide = (): void => this.panel.close();
  /**
   * Goes by `isVisible`: with the flag off, this calls `show` even if the panel is open.
   */
  readonly toggleVisibility = (): void => (this.isVisible() ? this.hide() : this.show());
}
