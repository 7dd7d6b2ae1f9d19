import { ExternalConnectionInviteView } from './invite-views';

const View = ExternalConnectionInviteView;

/** The orgs that an invitation is about, by name. */
interface Orgs {
  readonly host: string;
  /** The name of the invited org, as the host has written it. */
  readonly recipient: string;
  /** The org that has taken the invitation. */
  readonly invited: string;
}

interface InviteText {
  readonly heading: string;
  readonly text: string;
}

/** The title and text above the controls of a view; nothing before it is known which view to show. */
export function inviteText(
  view: ExternalConnectionInviteView,
  { host, recipient, invited }: Orgs,
): InviteText | undefined {
  switch (view) {
    case View.Loading:
      return undefined;
    case View.Intro:
      return {
        heading: `${host} wants to connect with ${recipient} in Halvio`,
        text: `You've been invited to securely collaborate with ${host} in Halvio. Accept the invite to streamline communication, share files, and work seamlessly accross teams.`,
      };
    case View.SelectOrg:
      return {
        heading: 'Choose Your Organization',
        text: `Select the organization that will establish a connection between ${host} and ${recipient} in Halvio.`,
      };
    case View.ReviewSettings:
      return {
        heading: 'Review Connection Settings',
        text: `Review the settings defined by ${host}. Adjust as needed before accepting the connection.`,
      };
    case View.HostReviewSettings:
      return {
        heading: 'Review Connection Settings',
        text: `Before connecting with ${invited}, review and confirm the proposed settings.`,
      };
    case View.HostSuccess:
      return {
        heading: "You're now connected!",
        text: `${invited} is now connected to ${host}. Your team can start collaborating based on the approved settings.`,
      };
    case View.MemberSuccess:
      return {
        heading: 'Success!',
        text: `You have associated this connection to ${invited}. An admin from ${invited} will now review this connection.`,
      };
    case View.AdminSuccess:
      return {
        heading: 'Success!',
        text: `Your organization has accepted the connection. ${host} will now review and finalize the request.`,
      };
    case View.NonActiveOrgSuccess:
      return {
        heading: `Switch to ${invited} to Continue`,
        text: `You selected ${invited} to accept this connection, but you're not currently logged into that organization. To continue, switch to ${invited} and review the request from there.`,
      };
  }
}
