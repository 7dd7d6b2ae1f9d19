import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { InternalChat } from '@common/protocol/chat-records';
import { TodoType } from '@common/protocol/todo-records';

const loadDialog = () =>
  importAgain(() => import('./add/create-todo-dialog.component')).then((m) => m.CreateTodoDialogComponent);

export const prepareTodoDialog = (): void => inject(LoadedDialogs).prepare(loadDialog);

/** Opens the dialog in which a to-do is made from a chat, or from one of its messages. */
export function createTodoFrom({ id: channelId, spaceId }: InternalChat, messageId?: string): void {
  const type = messageId ? TodoType.Message : TodoType.Channel;
  const data = { type, orgId: inject(AuthFacade).currentOrgId(), spaceId, channelId, messageId };
  void inject(LoadedDialogs).ask(loadDialog, { data });
}
