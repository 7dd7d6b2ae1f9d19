import { announcements } from '@client/announcements/announcements.feature';
import { calls } from '@client/calls/calls.feature';
import { channels } from '@client/channels/channels.feature';
import { appCards } from '@client/chat/app-card/app-cards.feature';
import { calendarCards } from '@client/chat/calendar/calendar-cards.feature';
import { threads } from '@client/chat/conversation/threads/threads.feature';
import { members } from '@client/chat/members/members.feature';
import { Feature } from '@client/core/features/features';
import { embedRoutes } from '@client/embed/routes';
import { files } from '@client/files/files.feature';

/**
 * What people can use in an embed: only conversations. There is no shell for anything else to open in, and the frame
 * gets neither camera nor microphone, so that messages just tell of calls.
 */
export const features: readonly Feature[] = [
  appCards,
  calendarCards,
  members,
  threads,
  channels,
  files,
  ...[announcements, calls].map(({ messageParts = [] }) => ({ messageParts })),
];

export const embeddedRoutes = embedRoutes(features);
