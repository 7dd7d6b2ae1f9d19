import { computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { ChatMembership, MemberPerson } from '@common/protocol/chat-records';
import { NameDisplayPreference } from '@common/protocol/people-records';

export interface NamingRules {
  /** The signed-in person. */
  readonly userId?: string;
  readonly prefersNicknames: boolean;
  readonly zibUserId?: string;
}

/** A direct message is called after the people in it. */
export function directMessageName(members: readonly ChatMembership[], rules: NamingRules): string {
  const [first] = members;
  if (first && members.length === 1 && first.user.id === rules.userId) {
    return `${personName(first.user, rules)} (you)`;
  }
  return members
    .filter(({ user }) => user.id !== rules.userId)
    .map(({ user }) => memberName(user, rules))
    .join(', ');
}

function memberName(user: MemberPerson, rules: NamingRules): string {
  if (user.isActive === false) {
    return 'Deleted User';
  }
  return rules.prefersNicknames && user.id === rules.zibUserId
    ? (user.firstName ?? user.email ?? '')
    : personName(user, rules);
}

function personName(
  { nickname, firstName, lastName, email }: MemberPerson,
  { prefersNicknames }: NamingRules,
) {
  const fullName = firstName && lastName ? `${firstName} ${lastName}` : firstName;
  return (prefersNicknames && nickname) || fullName || email || '';
}

/** Names direct messages by the rules of the signed-in person. */
export class DirectMessageNames {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly settings = inject(PersonSettingsFacade);

  readonly rules = computed(
    (): NamingRules => ({
      userId: this.auth.currentUserId(),
      prefersNicknames: this.settings.nameDisplayPreference() === NameDisplayPreference.Nickname,
      zibUserId: this.orgs.zibUserId(),
    }),
    { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
  );

  /** Names by list of members, which is never changed in place: they hold as long as the rules do. */
  private known = { rules: undefined as NamingRules | undefined, names: new WeakMap<object, string>() };

  readonly nameOf = (members: readonly ChatMembership[]): string => {
    const rules = this.rules();
    if (this.known.rules !== rules) {
      this.known = { rules, names: new WeakMap() };
    }
    const name = this.known.names.get(members) ?? directMessageName(members, rules);
    this.known.names.set(members, name);
    return name;
  };
}
