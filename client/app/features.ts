import { channels } from '@client/channels/channels.feature';
import { appCards } from '@client/chat/app-card/app-cards.feature';
import { threads } from '@client/chat/conversation/threads/threads.feature';
import { Feature } from '@client/core/features/features';

/** All features of the client. Their entries are sorted by `order`, not by this list. */
export const features: readonly Feature[] = [appCards, threads, channels];
