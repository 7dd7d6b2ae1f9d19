import { inject } from '@angular/core';

import '@client/chat/conversation/message/actions/message-actions';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { Todos_Duotone, Todos_Fill, Todos_Outline } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

import { createTodoFrom, prepareTodoDialog } from './create-todo-from';
import { TodoDueFacade } from './due/todo-due.facade';
import { TodosPanel } from './todos-panel';

const flags = [FeatureFlag.EnableTodos];

const chatOf = ({ chatId }: ChatMessage) => inject(HalvioDataState).channelMap().get(chatId);

/** The person's to-dos, beside the messages from which they were made. */
export const todos: Feature = {
  listeners: [{ order: 60, flags, start: prepareTodoDialog }],
  sidePanels: [
    {
      order: 30,
      flags,
      id: 'todos',
      name: 'To Dos',
      width: 380,
      minWidth: 380,
      isVisible: () => inject(TodosPanel).isVisible(),
      load: () =>
        importAgain(() => import('./panel/todos-sidebar.component')).then((m) => m.TodosSidebarComponent),
      button: {
        icon: Todos_Duotone,
        shortcut: 'todos',
        badge: () => inject(TodoDueFacade).dueBadgeCount(),
        badgeColor: () => inject(TodoDueFacade).dueBadgeColor(),
        run: () => inject(TodosPanel).toggleVisibility(),
      },
    },
  ],
  destinations: [
    {
      order: 10,
      flags,
      name: 'To Dos',
      icon: Todos_Fill,
      description: 'Open the To Dos sidebar',
      keywords: ['todos', 'tasks', 'to-do'],
      run: () => inject(TodosPanel).show(),
    },
  ],
  messageCommands: [
    {
      order: 25,
      flags,
      name: 'Create To Do',
      icon: Todos_Outline,
      isShown: ({ message, place }) => !place().isParentChannelMessage && chatOf(message()) !== undefined,
      run: ({ message }) => {
        const chat = chatOf(message());
        if (chat) {
          createTodoFrom(chat, message().id);
        }
      },
    },
  ],
  chatCommands: [
    {
      order: 15,
      flags,
      name: 'Create To Do',
      icon: Todos_Outline,
      run: (chat) => createTodoFrom(chat),
    },
  ],
};
