/** A message of the web socket. Its other fields depend on the type. */
export interface SocketMessage {
  readonly type: string;
  readonly [field: string]: unknown;
}
