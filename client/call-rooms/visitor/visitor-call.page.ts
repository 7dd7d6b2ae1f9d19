/*
 * Shows one of four views for a visit to a call room: the call, the reason why the visit ended, a
 * loader, or the form for asking to join. The phase 'InCall' wins over an end reason, and an end
 * reason wins over the loader and the form. The providers give each page its own facade, call,
 * device preview and socket, which live as long as the page; STEERED_CALL is another name for the
 * same VisitorCall, not a second call. The constructor sets up the title and the announcement, and
 * then hands the room's id to the facade, whose state the template follows.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute, Router } from '@angular/router';

import { AuthIntroComponent } from '@client/auth/frame/auth-intro.component';
import { AuthWrapperComponent } from '@client/auth/frame/auth-wrapper.component';
import { CallShellComponent } from '@client/calls/dock/call-shell.component';
import { STEERED_CALL } from '@client/calls/state/steered-call';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { IconComponent, Mark } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { CallRoomOrg } from '@common/protocol/call-room-records';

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
    IconComponent,
    LoaderComponent,
    VisitorEntryComponent,
  ],
  template: `
    @if (state.phase() === 'InCall') {
      <div class="call theme-dark">
        <halvio-call-shell tabindex="-1" vynFocusOnShow />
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
          <div class="view entry">
            <header>
              <vyn-icon class="color-zib-theme" [icon]="mark" />
              <h1>Join Call Room</h1>
              <p>{{ state.orgName() }}</p>
            </header>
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

    // Low, so that the whole form has room in the windows of small laptops.
    .entry {
      gap: 20px;
    }

    header {
      --vyn-icon-size: 40px;

      display: grid;
      grid-template-columns: 40px auto;
      column-gap: 12px;
      align-items: center;
      justify-content: center;
      overflow-wrap: anywhere;
    }

    vyn-icon {
      grid-row: 1 / span 2;
    }

    h1 {
      font-size: 20px;
      line-height: 24px;
    }

    header p {
      color: var(--color-text-secondary);
      line-height: 20px;
    }

    halvio-call-shell {
      outline: none;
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
  protected readonly mark = Mark;
  /**
   * Undefined while there is no end reason, and the template then takes its other branch. With
   * 'Expired' it is the entry titled "No one let you in", whose canAskAgain is true, so the button
   * shows as well.
   */
  protected readonly end = computed(() => {
    const reason = this.state.endReason();
    return reason && visitorEndCopy[reason];
  });

  constructor() {
    const title = inject(Title);
    // Runs again when the org's name changes, because the name may come later than the page.
    // Without a name the title is "Join Call Room"; with the name "North" it becomes "Call in
    // North".
    effect(() => {
      const orgName = this.state.orgName();
      title.setTitle(orgName ? `Call in ${orgName}` : 'Join Call Room');
    });
    const announcer = inject(LiveAnnouncer);
    // The entry form gets this same instance from the page's providers, so the announcement tells
    // what the visitor last chose there.
    const { microphoneOn } = inject(VisitorDevicePreview);
    effect(() => {
      if (this.state.phase() === 'InCall') {
        // Untracked, so that the effect depends on the phase alone. If it were tracked, a change
        // of the switch while the phase is 'InCall' would announce the entry into the call once
        // more.
        const microphone = untracked(microphoneOn) ? 'on' : 'off';
        void announcer.announce(`You are in the call now. Your microphone is ${microphone}.`, 'assertive');
      }
    });
    const { roomId } = inject(ActivatedRoute).snapshot.params;
    // The state of the navigation that is under way comes first. Where there is none, the
    // browser's history entry is asked, which outlives a reload of the page.
    const known = inject(Router).currentNavigation()?.extras.state ?? (history.state as object | null);
    // Spreading null or undefined gives an empty object, so this line also holds when neither
    // source has a state; roomOrg is then undefined.
    const { roomOrg } = { ...known } as { readonly roomOrg?: CallRoomOrg };
    // The cast above proves nothing at runtime, since history state can hold anything. Only a
    // roomOrg with an orgId is passed on; otherwise the facade starts from the room's id alone.
    void this.visit.init(roomId as string, roomOrg?.orgId ? roomOrg : undefined);
  }
}
