import { Observable, distinctUntilChanged, filter, map } from 'rxjs';

import { Call } from '../port/call-port';

/** Whether the person is the only one in the call, even with several windows. Emits nothing until they are in it. */
export function isAlone({ state }: Call): Observable<boolean> {
  return state.participants$.pipe(
    map((participants) => ({ participants, me: participants.find((one) => one.isLocalParticipant)?.userId })),
    filter(({ me }) => me !== undefined),
    map(({ participants, me }) => participants.every(({ userId }) => userId === me)),
    distinctUntilChanged(),
  );
}
