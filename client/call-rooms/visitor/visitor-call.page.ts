import { Component, computed, effect, inject } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute, Router } from '@angular/router';

import { AuthIntroComponent } from '@client/auth/frame/auth-intro.component';
import { AuthWrapperComponent } from '@client/auth/frame/auth-wrapper.component';
import { CallShellComponent } from '@client/calls/dock/call-shell.component';
import { STEERED_CALL } from '@client/calls/state/steered-call';
import { CallRoomOrg } from '@client/core/records/call-room-records';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { VisitorCall } from './visitor-call';
import { VisitorCallFacade } from './visitor-call.facade';
import { VisitorDevicePreview } from './visitor-device-preview';
import { visitorEndCopy } from './visitor-end-copy';
import { VisitorEntryComponent } from './visitor-entry.component';
import { VisitorSocket } from './visitor-socket';

/** Lets somebody without an account ask to join a room's call, and shows them the call. */
@Component({
  selector: 'halvio-visitor-call-page',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    CallShellComponent,
    EmojiPanelHostComponent,
    FocusOnShowDirective,
    LoaderComponent,
    VisitorEntryComponent,
  ],
  template: `
    @if (state.phase() === 'InCall') {
      <div class="call theme-dark">
        <halvio-call-shell />
        <vyn-emoji-panel-host />
      </div>
    } @else {
      <halvio-auth-wrapper [superWideContainer]="true">
        @if (end(); as end) {
          <div class="view" role="status">
            <halvio-auth-intro tabindex="-1" vynFocusOnShow [heading]="end.title">{{
              end.message
            }}</halvio-auth-intro>
            @if (end.canAskAgain) {
              <div class="action">
                <button class="vyn-button vyn-primary large-button" (click)="visit.askAgain()">
                  Ask again
                </button>
              </div>
            }
          </div>
        } @else {
          <div class="view">
            <halvio-auth-intro heading="Join Call Room">{{ state.orgName() }}</halvio-auth-intro>
            @if (state.phase() === 'Loading') {
              <div class="loading" role="status" aria-label="Looking for the call room"><vyn-loader /></div>
            } @else {
              <halvio-visitor-entry />
            }
          </div>
        }
      </halvio-auth-wrapper>
    }
  `,
  styleUrl: '../../auth/frame/auth-view.scss',
  styles: `
    :host {
      display: block;
      height: 100%;
    }

    .call {
      height: 100%;
      background: var(--color-surface-flat-inverse);
    }
  `,
  providers: [
    VisitorCall,
    VisitorCallFacade,
    VisitorDevicePreview,
    VisitorSocket,
    { provide: STEERED_CALL, useExisting: VisitorCall },
  ],
})
export class VisitorCallPage {
  protected readonly visit = inject(VisitorCallFacade);
  protected readonly state = this.visit.state;
  protected readonly end = computed(() => {
    const reason = this.state.endReason();
    return reason && visitorEndCopy[reason];
  });

  constructor() {
    const title = inject(Title);
    effect(() => {
      const orgName = this.state.orgName();
      title.setTitle(orgName ? `Call in ${orgName}` : 'Join Call Room');
    });
    const { roomId } = inject(ActivatedRoute).snapshot.params;
    const known = inject(Router).currentNavigation()?.extras.state ?? (history.state as object | null);
    const { roomOrg } = { ...known } as { readonly roomOrg?: CallRoomOrg };
    void this.visit.init(roomId as string, roomOrg?.orgId ? roomOrg : undefined);
  }
}
