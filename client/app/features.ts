import { activity } from '@client/activity/activity.feature';
import { admin } from '@client/admin/admin.feature';
import { apps } from '@client/admin/apps/apps.feature';
import { announcements } from '@client/announcements/announcements.feature';
import { audit } from '@client/audit/audit.feature';
import { callRooms } from '@client/call-rooms/call-rooms.feature';
import { calls } from '@client/calls/calls.feature';
import { channels } from '@client/channels/channels.feature';
import { appCards } from '@client/chat/app-card/app-cards.feature';
import { calendarCards } from '@client/chat/calendar/calendar-cards.feature';
import { threads } from '@client/chat/conversation/threads/threads.feature';
import { members } from '@client/chat/members/members.feature';
import { pins } from '@client/chat/pins/pins.feature';
import { connections } from '@client/connections/connections.feature';
import { Feature } from '@client/core/features/features';
import { files } from '@client/files/files.feature';
import { library } from '@client/library/library.feature';
import { requests } from '@client/requests/requests.feature';
import { search } from '@client/search/search.feature';
import { preferences } from '@client/settings/preferences.feature';
import { settings } from '@client/settings/settings.feature';
import { splitView } from '@client/split-view/split-view.feature';
import { todos } from '@client/todos/todos.feature';

/** All features of the client. Their entries are sorted by `order`, not by this list. */
export const features: readonly Feature[] = [
  appCards,
  calendarCards,
  members,
  pins,
  threads,
  channels,
  files,
  requests,
  search,
  splitView,
  activity,
  calls,
  todos,
  callRooms,
  library,
  settings,
  preferences,
  admin,
  apps,
  audit,
  announcements,
  connections,
];
