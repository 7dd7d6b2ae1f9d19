/*
 * Turns failures into texts for people: join failures are looked up by their reason, failed
 * changes by their HTTP status.
 */
import type { CallRoomJoinReason } from '@client/calls/state/call-room-join-error';
import { isHttpErrorResponse } from '@client/core/http/http-errors';

/**
 * The key type demands a text for each join reason, so a newly added reason fails to compile until
 * it has one here.
 */
export const callRoomJoinErrorMessages: Readonly<Record<CallRoomJoinReason, string>> = {
  Forbidden:
    "You don't have access to this call room. Ask the person who shared it to invite you to the organization.",
  NotInAudience: 'This call room is private. Ask the person who shared it with you to add you.',
  NotFound: "This call room doesn't exist or has been removed.",
  Revoked: 'This call room is no longer active.',
  Unknown: "We couldn't join the call. Please try again.",
};

/**
 * Statuses not listed give undefined, so callRoomErrorText uses the caller's fallback: 409 gets
 * the text below, 500 the fallback.
 */
const CHANGE_ERRORS: Readonly<Record<number, string>> = {
  403: "Only the room's creator or an org admin can change this room.",
  409: "You can't change the call type while a call is in progress.",
  410: 'This call room is no longer active.',
};

/** Why a room couldn't be changed. */
export const callRoomErrorText = (error: unknown, fallback: string): string =>
  (isHttpErrorResponse(error) && CHANGE_ERRORS[error.status]) || fallback;
