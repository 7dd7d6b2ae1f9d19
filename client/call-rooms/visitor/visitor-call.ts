import { Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';

import { CallSettings } from '@client/calls/settings/call-settings.service';
import { OwnCall } from '@client/calls/state/own-call';
import { SteeredCall } from '@client/calls/state/steered-call';

const nothing = () => undefined;

/** The call on a visitor's page, which it fills. Visitors can't bring anybody in. */
@Service({ autoProvided: false })
export class VisitorCall extends OwnCall implements SteeredCall {
  readonly controls = 'Visitor';
  readonly settings = signal(inject(CallSettings)).asReadonly();
  readonly isPoppedOut = signal(true).asReadonly();
  readonly joinAsVisitor = this.lifecycle.joinAsVisitor;
  readonly end = this.lifecycle.leaveCall;

  private readonly left = new Subject<void>();
  /**
   * Emits when the visitor wants to leave. Their request has to be withdrawn as well, so this alone doesn't end the
   * call.
   */
  readonly left$ = this.left.asObservable();
  override readonly leaveCall = async () => this.left.next();

  readonly canInvite = signal(false).asReadonly();
  readonly inviteCandidates = signal([]).asReadonly();
  readonly inviteOrgMismatch = signal(undefined).asReadonly();
  readonly loadInviteCandidates = nothing;
  readonly inviteToCall = nothing;
  readonly switchToCallOrg = nothing;
  readonly popOut = nothing;
  readonly dockCall = nothing;
}
