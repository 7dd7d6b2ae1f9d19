/*
 * Works out what became of a call from its session, and puts that into a title and a sentence for
 * the reader. The status comes first, from the end time and the participants' statuses; it then
 * decides which people the sentence names and which verb it uses. Without a session there is no
 * status, no title and an empty sentence.
 */
import { CallParticipantStatus, CallSession, CallSessionParticipant } from '@common/protocol/call-records';
import { TextOf, textEnum } from '@common/protocol/text-enum';

/** What became of a call, as its message in the conversation tells it. */
export const CallStatus = textEnum('Happening', 'Declined', 'Missed', 'Ended');
export type CallStatus = TextOf<typeof CallStatus>;

type Session = Pick<CallSession, 'participants' | 'startedDateTime' | 'endedDateTime'>;
type Names = ReadonlyMap<string, string>;

/**
 * The type demands a title for each status, so a new status doesn't compile without one.
 */
const TITLES: Readonly<Record<CallStatus, string>> = {
  Happening: 'Call happening',
  Declined: 'Call declined',
  Missed: 'Call missed',
  Ended: 'Call ended',
};

export function getCallStatus(session: Session | undefined): CallStatus | undefined {
  if (!session) {
    return undefined;
  }
  if (!session.endedDateTime) {
    return CallStatus.Happening;
  }
  const members = membersOf(session);
  // True if all members but exactly one have the status, whoever that one is. With one `Left` and
  // two `Rejected`, 2 equals 3 - 1, so the call was declined. With one `Rejected` and one `Missed`
  // neither count reaches 2, and the call just ended. `count > 0` matters for a single member,
  // where 0 would equal 1 - 1.
  const areAllOthers = (status: CallParticipantStatus) => {
    const count = withStatus(members, status).length;
    return count > 0 && count === members.length - 1;
  };
  if (areAllOthers(CallParticipantStatus.Rejected)) {
    return CallStatus.Declined;
  }
  return areAllOthers(CallParticipantStatus.Missed) ? CallStatus.Missed : CallStatus.Ended;
}

export function getCallStatusDescription(session: Session | undefined): string | undefined {
  const status = getCallStatus(session);
  return status && TITLES[status];
}

/** One sentence on who did what; empty while nobody's name is known. */
export function getCallStatusBody(
  session: Session | undefined,
  userNames: Names,
  currentUserId: string | undefined,
  callerUserId: string | undefined,
): string {
  const status = getCallStatus(session);
  if (!session || !status) {
    return '';
  }
  const sentence = (who: readonly CallSessionParticipant[], tell: (isOneOther: boolean) => string) => {
    const names = getParticipantNameString(who, userNames, currentUserId);
    // Without any known name the result stays empty, so that no sentence lacks its subject. The
    // singular is for exactly one person who isn't the reader, as "You" takes "are" and "were".
    return names && `${names} ${tell(who.length === 1 && who[0]?.userId !== currentUserId)}.`;
  };
  const caller = callerUserId === currentUserId ? 'you' : userNames.get(callerUserId ?? '');
  const call = caller ? `the call from ${caller}` : 'the call';
  // Here people who were rung into the call count too, unlike for declined and missed calls.
  const everybody = session.participants ?? [];
  switch (status) {
    case CallStatus.Declined:
      return sentence(withStatus(membersOf(session), 'Rejected'), () => `declined ${call}`);
    case CallStatus.Missed:
      return sentence(withStatus(membersOf(session), 'Missed'), () => `missed ${call}`);
    case CallStatus.Happening:
      return sentence(
        withStatus(everybody, 'Active'),
        (isOneOther) => `${isOneOther ? 'is' : 'are'} in a call`,
      );
    case CallStatus.Ended:
      return sentence(
        withStatus(everybody, 'Left'),
        (isOneOther) => `${isOneOther ? 'was' : 'were'} in a call for ${durationOf(session)}`,
      );
  }
}

/** The names in one text. "You" comes first; people without a known name are left out. */
export function getParticipantNameString(
  participants: readonly CallSessionParticipant[],
  userNames: Names,
  currentUserId: string | undefined,
): string {
  const userIds = participants.map(({ userId }) => userId);
  const names = [
    ...(currentUserId && userIds.includes(currentUserId) ? ['You'] : []),
    ...userIds.flatMap((id) => (id !== currentUserId && userNames.get(id)) || []),
  ];
  const [first = '', second, third] = names;
  switch (names.length) {
    case 0:
    case 1:
      return first;
    case 2:
      return `${first} and ${second}`;
    case 3:
      return `${first}, ${second}, and ${third}`;
    default:
      // At least four names get here, so the number is 2 or more and "others" is always right.
      return `${first}, ${second}, and ${names.length - 2} others`;
  }
}

/** The people who decide what became of a call: not those who were rung into it. */
const membersOf = ({ participants = [] }: Session) => participants.filter(({ isInvitee }) => !isInvitee);

const withStatus = (participants: readonly CallSessionParticipant[], status: CallParticipantStatus) =>
  participants.filter(({ participantStatus }) => participantStatus === status);

function durationOf({ startedDateTime, endedDateTime }: Session): string {
  const end = endedDateTime ? Date.parse(endedDateTime) : Date.now();
  const start = startedDateTime ? Date.parse(startedDateTime) : end;
  // Whole seconds, never below 0 even if the end lies before the start. Without a start the length
  // is 0.
  const total = Math.max(0, Math.floor((end - start) / 1000));
  const [minutes, seconds] = [Math.floor(total / 60), total % 60];
  const inSeconds = `${seconds} ${seconds === 1 ? 'sec' : 'secs'}`;
  if (!minutes) {
    return inSeconds;
  }
  // Seconds are left out when they are 0: 61 gives "1 min 1 sec", and 120 gives "2 mins".
  return `${minutes} ${minutes > 1 ? 'mins' : 'min'}${seconds ? ` ${inSeconds}` : ''}`;
}
