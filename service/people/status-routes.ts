import { Endpoints } from '../core/endpoints';
import { isCount, isOneOf, isText, orNull, readFields } from '../core/fields';
import { acquaintance, self } from './user-routes';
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
  on.get('/users/:userId/statuses/current', (call) => currentStatus(call.context, acquaintance(call).id));
  on.get('/users/:userId/statuses/recent', (call) => recentStatuses(call.context, self(call).id));
  on.get('/users/:userId/statuses/:statusId', (call) =>
    statusById(call.context, acquaintance(call).id, call.params.statusId),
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
