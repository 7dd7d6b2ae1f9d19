import type { CallRoomSocketMessage } from './call-room-records';
import type { CallSocketMessage } from './call-records';
import type { ChatSocketMessage } from './chat-socket-events';
import type { ConnectionSocketMessage } from './connection-records';
import type { EmojiSocketMessage } from './emoji-records';
import type { IntegrationSocketMessage } from './integration-records';
import type { LibrarySocketMessage } from './library-records';
import type { PeopleSocketMessage } from './people-socket-events';
import type { TodoSocketMessage } from './todo-records';

/** Somebody's role in a place has changed or ended. `scope` is the path of the place. */
interface ScopedRoleMessage {
  readonly type: 'ScopedRoleSet' | 'ScopedRoleRemoved';
  readonly scope: string;
}

/** Clients read the feature flags again. */
interface FlagsMessage {
  readonly type: 'FeatureFlagsChanged';
}

/** Everything that the service tells its clients through the web socket, told apart by `type`. */
export type ServerEvent =
  | CallRoomSocketMessage
  | CallSocketMessage
  | ChatSocketMessage
  | ConnectionSocketMessage
  | EmojiSocketMessage
  | FlagsMessage
  | IntegrationSocketMessage
  | LibrarySocketMessage
  | PeopleSocketMessage
  | ScopedRoleMessage
  | TodoSocketMessage;

export type ServerEventType = ServerEvent['type'];

type Named<Event extends ServerEvent, Type extends ServerEventType> = Event extends unknown
  ? Type extends Event['type']
    ? Event & { readonly type: Type }
    : never
  : never;

/** The event of one type. */
export type ServerEventOf<Type extends ServerEventType> = Named<ServerEvent, Type>;
