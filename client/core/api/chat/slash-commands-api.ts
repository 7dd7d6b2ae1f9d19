import { Service } from '@angular/core';

import { SlashCommand, SlashCommandInvocation } from '@common/protocol/org-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';

/** The REST client of the commands that apps offer in chats. */
@Service()
export class SlashCommandsApi extends FeatureApi {
  getSlashCommands(): Promise<SlashCommand[]> {
    return this.get('v1/orgs/[org]/slashCommands');
  }

  getChannelSlashCommands(chatId: string): Promise<SlashCommand[] | null> {
    return this.get(path`v1/orgs/[org]/channels/${chatId}/slashCommands`);
  }

  invokeSlashCommand(chatId: string, invocation: SlashCommandInvocation): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/channels/${chatId}/slashCommands`, invocation);
  }
}
