import { Component, DestroyRef, afterNextRender, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { Observable, fromEvent, of } from 'rxjs';

import { AuthIntroComponent } from '@client/auth/frame/auth-intro.component';
import { AuthWrapperComponent } from '@client/auth/frame/auth-wrapper.component';
import { chosenRoom } from '@client/chat/store/calls/chosen-room';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Globe_Fill, Guest_Duotone, Mark } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { buildProtocolCallUrl, isValidCallRoomId } from '@common/desktop/deep-links';
import { CallRoomOrg } from '@common/protocol/call-room-records';

import { RoomLookup } from '../links/room-lookup';

const LOOKUP_PATIENCE_MS = 3000;
const OWN_PROTOCOL = /^halvio[a-z0-9]*$/;

/** The page of a room's link. It opens the desktop app, and offers the other ways into the call beside that. */
@Component({
  selector: 'halvio-call-room-landing',
  imports: [AuthIntroComponent, AuthWrapperComponent, ButtonComponent, LoaderComponent, RouterLink],
  templateUrl: './call-room-landing.page.html',
  styleUrls: ['../../auth/frame/auth-view.scss', './call-room-landing.page.scss'],
})
export class CallRoomLandingPage {
  private readonly auth = inject(AuthFacade);
  private readonly signIn = inject(StytchAuthService);
  private readonly lookup = inject(RoomLookup);
  private readonly router = inject(Router);
  private readonly location = inject(LocationConfigService);
  private readonly window = inject(WindowToken);
  private readonly destroyRef = inject(DestroyRef);
  private readonly route = inject(ActivatedRoute).snapshot;

  private readonly roomId = this.route.paramMap.get('roomId') ?? '';
  protected readonly icons = { Globe_Fill, Guest_Duotone, Mark };
  protected readonly error = signal('');
  protected readonly isLookingUp = signal(true);
  private readonly roomOrg = signal<CallRoomOrg | undefined>(undefined);

  protected readonly launchUrl = buildProtocolCallUrl(this.protocol(), this.roomId);
  protected readonly downloadUrl = this.location.appDownloadLocation;
  protected readonly isSignedOut = computed(() => !this.auth.isAuthenticated() && !this.auth.isResuming());
  protected readonly canJoinAsVisitor = computed(
    () => this.isSignedOut() && this.roomOrg()?.allowVisitors === true,
  );

  constructor() {
    if (isValidCallRoomId(this.roomId)) {
      afterNextRender(() => void this.start());
    } else {
      this.error.set("This call room isn't valid.");
    }
  }

  protected joinInBrowser(): void {
    const org = this.roomOrg();
    if (org && this.isSignedOut()) {
      this.signIn.setPendingLoginOrg(org);
    }
    chosenRoom.leave(this.roomId);
    void this.router.navigate(['/'], { queryParams: { callRoom: this.roomId } });
  }

  protected joinAsVisitor(): void {
    void this.router.navigate(['/call', this.roomId, 'visitor'], { state: { roomOrg: this.roomOrg() } });
  }

  private async start(): Promise<void> {
    const org = await this.lookup.find(this.roomId, LOOKUP_PATIENCE_MS);
    this.isLookingUp.set(false);
    if (org === 'NotFound') {
      this.error.set("This call room doesn't exist or has been removed.");
      return;
    }
    this.roomOrg.set(org);
    this.openApp();
  }

  /** Opens the app once the page has loaded, since browsers may stop loading a page that leads elsewhere. */
  private openApp(): void {
    const isLoaded = this.window.document.readyState === 'complete';
    const loaded$: Observable<unknown> = isLoaded ? of(true) : fromEvent(this.window, 'load');
    loaded$
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(() => this.window.location.assign(this.launchUrl));
  }

  /** The scheme of the app's links. A preview build has one of its own. */
  private protocol(): string {
    const named = this.route.queryParamMap.get('electron_protocol') ?? '';
    return OWN_PROTOCOL.test(named) ? named : this.location.electronProtocol;
  }
}
