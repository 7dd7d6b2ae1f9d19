import { Service, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';

import { CallLink, isValidCallRoomId } from '@common/desktop/deep-links';

import { AuthFacade } from '../auth/auth.facade';
import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { LoggerService } from '../logging/logger.service';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { WritingGate } from '../window/writing-gate';
import { ElectronServiceBus } from './electron-service-bus';

const STORAGE_KEY = 'pending-deep-link';
const PATIENCE_MS = 600_000;

interface PendingCallLink {
  readonly link: CallLink;
  readonly expiresAt: number;
}

/** Brings call links of the desktop app to the shell once somebody is signed in, also after a reload. */
@Service()
export class DeepLinkService {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly auth = inject(AuthFacade);
  private readonly bus = inject(ServiceBus);
  private readonly router = inject(Router);
  private readonly logger = inject(LoggerService);
  private readonly writing = inject(WritingGate);

  private readonly pending = signal<CallLink | undefined>(undefined);
  readonly pendingDeepLink = this.pending.asReadonly();

  private isInitialized = false;

  /** Runs once a page and does nothing outside the desktop app. Call it in a constructor. */
  init(): void {
    if (this.isInitialized || !this.desktop.isElectronApp) {
      return;
    }
    this.isInitialized = true;
    this.hydratePending();
    effect(() => {
      const link = this.desktop.deepLink();
      if (link) {
        untracked(() => this.capture(link));
      }
    });
    this.bus
      .on('Logout')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.clearPending());
    this.bus
      .on('TokenReceived')
      .pipe(takeUntilDestroyed())
      // Waits until the sign-in page has gone on to its own target.
      .subscribe(() => setTimeout(() => this.tryDispatch()));
    this.tryDispatch();
  }

  private capture(link: CallLink): void {
    this.desktop.clearDeepLink();
    this.logger.debug('[DeepLink] Captured deep link', link.kind);
    this.pending.set(link);
    const record: PendingCallLink = { link, expiresAt: Date.now() + PATIENCE_MS };
    BrowserStorageService.setSessionStorageItem(STORAGE_KEY, JSON.stringify(record));
    this.tryDispatch();
  }

  private tryDispatch(): void {
    const link = this.pending();
    if (link && this.auth.isAuthenticated()) {
      this.clearPending();
      this.writing.leadOn();
      this.logger.debug('[DeepLink] Navigating to call room');
      void this.router.navigate(['/'], { queryParams: { callRoom: link.roomId } });
    }
  }

  private clearPending(): void {
    this.pending.set(undefined);
    BrowserStorageService.removeSessionStorageItem(STORAGE_KEY);
  }

  private hydratePending(): void {
    const link = restored(BrowserStorageService.getSessionStorageItem(STORAGE_KEY));
    if (link) {
      this.pending.set(link);
    } else {
      this.clearPending();
    }
  }
}

function restored(json: string | null): CallLink | undefined {
  try {
    const { link, expiresAt } = JSON.parse(json ?? '{}') as Partial<PendingCallLink>;
    const isGood = link?.kind === 'Call' && isValidCallRoomId(link.roomId) && Number(expiresAt) > Date.now();
    return isGood ? link : undefined;
  } catch {
    return undefined;
  }
}
