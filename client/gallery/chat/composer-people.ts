import { Service, signal } from '@angular/core';

import { ComposerDirectory, GroupMatch, SlashCommands } from '@client/chat/composer/composer-directory';
import { MentionChannel } from '@client/chat/composer/suggestions/channel-suggestions';
import { ChannelResolution } from '@client/chat/format/message-format.types';
import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';
import { Group_Fill, Guest_Fill } from '@client/ui-kit/icons';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { ChatTypes } from '@common/protocol/chat-enums';
import { UserType } from '@common/protocol/people-records';

import { PEOPLE } from '../people';

export const CHANNELS: readonly MentionChannel[] = [
  { id: 'c1', name: 'general', type: ChatTypes.Public, channelColor: 8 },
  {
    id: 'c2',
    name: 'release notes and everything that has to be true before the 24th',
    type: ChatTypes.Public,
    channelColor: 11,
  },
  { id: 'c3', name: 'pricing', type: ChatTypes.Private, channelColor: 20 },
];

const PIXELS =
  'data:image/svg+xml,' +
  encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path d="M1 1h6v6H1z" fill="#7ac74f"/><path d="M2 3h1v1H2zm3 0h1v1H5zM2 5h4v1H2z" fill="#16360a"/></svg>',
  );

/** A few people and channels for composers outside the client. */
@Service({ autoProvided: false })
export class SampleDirectory implements ComposerDirectory {
  readonly people = signal<ReadonlyMap<string, OrgUser>>(
    new Map(
      PEOPLE.map(({ id, name, email }, index) => [
        id,
        {
          id,
          email,
          fullName: name,
          displayName: name,
          userType: UserType.Internal,
          isOwner: false,
          isAdmin: false,
          isGuestUser: index === 2,
        },
      ]),
    ),
  );
  readonly channelResolutions = signal<ReadonlyMap<string, ChannelResolution>>(
    new Map(CHANNELS.map(({ id, name }) => [id, { status: 'resolved', name }])),
  );
  readonly customEmojis = signal<ReadonlyMap<string, CustomEmoji>>(
    new Map([['thumbot', { name: 'thumbot', imageUrl: PIXELS, keywords: ['robot'] }]]),
  );

  readonly slashCommands: SlashCommands = {
    of: () => [
      {
        command: '/deploy',
        description: 'Start a deployment',
        match: { avatarName: 'Deploy', avatarColor: 4 },
      },
      { command: '/remind', description: 'Remind somebody', match: { avatarName: 'Remind', avatarColor: 7 } },
    ],
    load: () => Promise.resolve(),
    run: (_chatId, _command, text) => Promise.resolve(text !== 'fail'),
  };

  personMatch({ id, displayName, email, isGuestUser }: OrgUser): MentionMatch {
    return {
      avatarName: displayName,
      avatarColor: 1 + (Number(id.slice(1)) % 8),
      secondaryValue: email,
      isGuestUser,
      statusSvg: isGuestUser ? Guest_Fill : '',
    };
  }

  groupsOf(): GroupMatch[] {
    return ['Design', 'Benefits', 'Everybody who looks after the release'].map((value, index) => ({
      id: `g${index}`,
      value,
      secondaryValue: `${index + 2} members`,
      svgIcon: Group_Fill,
      avatarColor: index,
    }));
  }

  loadGroups(): undefined {
    return undefined;
  }
}
