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

/** A person's status, which they can change and everybody can see. */
export function statusRoutes(on: Endpoints, clock: StatusClock): void {
  on.get('/users/:userId/statuses/current', ({ context, caller, params }) =>
    currentStatus(context, memberOf(context, caller.orgId, params.userId).id),
  );
  on.get('/users/:userId/statuses/recent', (call) => recentStatuses(call.context, self(call).id));
  on.get('/users/:userId/statuses/:statusId', ({ context, caller, params }) =>
    statusById(context, memberOf(context, caller.orgId, params.userId).id, params.statusId),
  );

  on.create('/users/:userId/statuses', (call) => {
    self(call);
    const id = setStatus(call, call.caller, choiceIn(call.body));
    clock.wind();
    return id;
  });
  on.patch('/users/:userId/statuses/:statusId', (call) => {
    self(call);
    changeStatus(call, call.caller, call.params.statusId, choiceIn(call.body));
    clock.wind();
  });
  on.delete('/users/:userId/statuses/:statusId', (call) => {
    self(call);
    clearStatus(call, call.caller, call.params.statusId);
    clock.wind();
  });
  on.delete('/users/:userId/statuses/recent/:statusId', (call) =>
    forgetRecentStatus(call.context, self(call).id, call.params.statusId),
  );
}
