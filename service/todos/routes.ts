import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { groupRoutes } from './group-routes';
import { Reminders } from './reminders';
import { taskRoutes } from './task-routes';
import { todoRoutes } from './todo-routes';

/** People's to-dos. They belong to the person, whichever org they are in. */
export function todosRoutes(app: FastifyInstance, context: ServiceContext): void {
  const reminders = new Reminders(context);
  app.addHook('onReady', async () => reminders.wind());
  app.addHook('onClose', async () => reminders.stop());

  const on = endpoints(app, context, '/api/v1/todogroups');
  groupRoutes(on);
  todoRoutes(on);
  taskRoutes(on);
}
