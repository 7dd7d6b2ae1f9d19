import { Endpoints } from '../core/endpoints';
import { isCount, isOneOf, isText, orNull, readFields } from '../core/fields';
import { self } from './user-routes';
import { StatusClock } from './status-clock';
import {
  StatusChoice,
  changeStatus,
  clearStatus,
  currentStatus,
  forgetRecentStatus,
  recentStatuses,
  setStatus,
  statusById,
} from './statuses';
import { memberOf } from './users';

const choiceIn = (body: unknown): StatusChoice =>
  readFields(body, {
    statusText: orNull(isText),
    statusEmoji: orNull(isText),
    presence: orNull(isOneOf('Active', 'Away')),
    clearAfterDateTime: orNull(isText),
    statusDurationInMinutes: orNull(isCount),
  });

/** A person's status: theirs to change, everybody's to see. */
export function statusRoutes({ get, create, patch, delete: remove }: Endpoints, clock: StatusClock): void {
  get('/users/:userId/statuses/current', ({ context, caller, params }) =>
    currentStatus(context, memberOf(context, caller.orgId, params.userId).id),
  );
  get('/users/:userId/statuses/recent', (call) => recentStatuses(call.context, self(call).id));
  get('/users/:userId/statuses/:statusId', ({ context, caller, params }) =>
    statusById(context, memberOf(context, caller.orgId, params.userId).id, params.statusId),
  );

  create('/users/:userId/statuses', (call) => {
    self(call);
    const id = setStatus(call.context, call.caller, choiceIn(call.body), call.publish);
    clock.wind();
    return id;
  });
  patch('/users/:userId/statuses/:statusId', (call) => {
    self(call);
    changeStatus(call.context, call.caller, call.params.statusId, choiceIn(call.body), call.publish);
    clock.wind();
  });
  remove('/users/:userId/statuses/:statusId', (call) => {
    self(call);
    clearStatus(call.context, call.caller, call.params.statusId, call.publish);
    clock.wind();
  });
  remove('/users/:userId/statuses/recent/:statusId', (call) =>
    forgetRecentStatus(call.context, self(call).id, call.params.statusId),
  );
}
