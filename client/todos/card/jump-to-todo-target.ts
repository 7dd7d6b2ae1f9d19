import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { TodoSource } from '@common/protocol/todo-records';

/** Leads to the message or chat that a to-do was made from, also in another org. */
@Service()
export class JumpToTodoTarget {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly chats = inject(HalvioDataState);
  private readonly router = inject(Router);
  private readonly addresses = inject(ChatAddresses);
  private readonly logger = inject(LoggerService);

  jump({ orgId, channelId, messageId }: TodoSource): void {
    if (!channelId) {
      return;
    }
    if (orgId !== this.auth.currentOrgId()) {
      const route = this.router.createUrlTree(this.addresses.route(channelId), {
        queryParams: { jumpToMessageId: messageId },
      });
      this.orgs.switchOrgs(orgId, this.router.serializeUrl(route));
    } else if (messageId) {
      void this.chats.jumpToMessageInChat(channelId, messageId);
    } else {
      const chat = this.chats.channelMap().get(channelId);
      if (chat) {
        void this.router.navigate(this.addresses.routeOf(chat));
      } else {
        this.logger.warn(`Cannot jump to the target of a to-do: no chat ${channelId}`);
      }
    }
  }
}
