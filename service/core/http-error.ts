/** Ends a request with a status and a body that the client can read. */
export class HttpError extends Error {
  constructor(
    readonly statusCode: number,
    message: string,
    readonly body: object = { error_message: message },
  ) {
    super(message);
  }
}

export const badRequest = (message: string) => new HttpError(400, message);
/** Refuses what somebody has entered. Clients show the message. */
export const wrongField = (name: string, message: string) =>
  new HttpError(400, message, { [name]: [message] });
export const unauthorized = (message = 'The session is missing or over.') => new HttpError(401, message);
export const forbidden = (message = 'You may not do this.') => new HttpError(403, message);
export const outdated = () => new HttpError(412, 'Somebody else has changed this meanwhile.');
export const notFound = (message = 'There is nothing here.') => new HttpError(404, message);

/** For what somebody else's deed rules out. Clients tell the reasons apart by the code. */
export const conflict = (code: string, message: string) =>
  new HttpError(409, message, { error_message: message, code });

/** The value; answers 404 if there is none. */
export function found<T>(value: T | null | undefined, message?: string): T {
  if (value === null || value === undefined) {
    throw notFound(message);
  }
  return value;
}
