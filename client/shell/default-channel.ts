import { computed, effect, inject, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { LoggerService } from '@client/core/logging/logger.service';
import { UsersFacade } from '@client/orgs/users/users.facade';

/** Leads from the empty address to the person's last or first chat, if there is one. */
export class DefaultChannel {
  private readonly data = inject(HalvioDataState);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly logger = inject(LoggerService);

  private readonly currentUser = inject(UsersFacade).currentUser;

  /**
   * True when there is no chat to go to. Direct messages are known only once the person's own record is
   * loaded.
   */
  readonly isMissing = computed(
    () => this.data.hasLoadedChannels() && Boolean(this.currentUser()) && !this.data.initialChannel(),
  );

  constructor() {
    effect(() => {
      if (!this.data.hasLoadedChannels()) {
        this.logger.debug('[Feature] Channels not loaded yet, skipping navigation');
        return;
      }
      const isLoading = this.data.loadingChannels();
      const initialId = this.data.initialChannel()?.id;
      // A plain yes or no, because spaces change with every message, and only people without any chat need to know.
      const hasSpace = Boolean(initialId) || this.data.spaceMap().has(this.data.currentSpaceId() ?? '');
      untracked(() => this.lead(isLoading, initialId, hasSpace));
    });
  }

  private lead(isLoading: boolean, initialId: string | undefined, hasSpace: boolean): void {
    const child = this.route.firstChild;
    if (isLoading || child) {
      this.logger.debug(
        `[Feature] Skipping navigation, loading channels: ${isLoading}, has child route: ${child !== null}, full route: ${pathOf(this.router.url)}`,
      );
    } else if (initialId) {
      this.logger.debug(`[Feature] Navigating to initial channel: ${initialId}`);
      // The parameters are kept for code that hasn't read them yet. The address is replaced, so that "back"
      // doesn't return here.
      void this.router.navigate([initialId], {
        relativeTo: this.route,
        queryParamsHandling: 'preserve',
        replaceUrl: true,
      });
    } else {
      this.logger.debug('[Feature] No initial channel, showing zero state');
      if (!hasSpace) {
        const spaceId = this.data.currentSpaceId();
        const reason = !spaceId || spaceId === 'loading' ? 'is loading or undefined' : 'not found';
        this.logger.debug(
          `[Feature] Current space ${reason}: ${spaceId}, setting current space to undefined`,
        );
        this.data.setCurrentSpace(undefined);
      }
    }
  }
}

/** The path without its query, which may contain private data. */
export function pathOf(url: string): string {
  return url.split('?', 1)[0] ?? '';
}
