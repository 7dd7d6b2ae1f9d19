import { isSameEmail } from '@common/connections/needs-attention';
import { ExternalConnection } from '@common/protocol/org-records';

/** The views of an invitation's dialog. */
export const ExternalConnectionInviteView = {
  Loading: 'Loading',
  Intro: 'Intro',
  SelectOrg: 'SelectOrg',
  ReviewSettings: 'ReviewSettings',
  HostReviewSettings: 'HostReviewSettings',
  HostSuccess: 'HostSuccess',
  AdminSuccess: 'Success',
  MemberSuccess: 'MemberSuccess',
  NonActiveOrgSuccess: 'NonActiveOrgSuccess',
} as const;
export type ExternalConnectionInviteView =
  (typeof ExternalConnectionInviteView)[keyof typeof ExternalConnectionInviteView];

type Invitation = Pick<ExternalConnection, 'orgId' | 'externalOrgId' | 'recipientEmail'>;

/** Who looks at an invitation, and in which org. */
export interface Viewer {
  readonly orgId: string | undefined;
  readonly email: string | undefined;
  readonly canApprove: boolean;
}

const View = ExternalConnectionInviteView;

export function firstView(
  { orgId, externalOrgId }: Invitation,
  viewer: Viewer,
): ExternalConnectionInviteView {
  if (externalOrgId && orgId === viewer.orgId && viewer.canApprove) {
    return View.HostReviewSettings;
  }
  return externalOrgId === viewer.orgId && !viewer.canApprove ? View.MemberSuccess : View.Intro;
}

/** The view behind "View Invite"; none for people who can't do anything about the invitation. */
export function viewAfterIntro(
  { orgId, externalOrgId, recipientEmail }: Invitation,
  viewer: Viewer,
): ExternalConnectionInviteView | undefined {
  const isInvited = isSameEmail(recipientEmail, viewer.email);
  if (!externalOrgId) {
    return isInvited ? View.SelectOrg : undefined;
  }
  if (externalOrgId === viewer.orgId) {
    return viewer.canApprove ? View.ReviewSettings : View.MemberSuccess;
  }
  if (orgId === viewer.orgId) {
    return viewer.canApprove ? View.HostReviewSettings : undefined;
  }
  // The person has taken the invitation into another of their orgs.
  return isInvited ? View.NonActiveOrgSuccess : undefined;
}
