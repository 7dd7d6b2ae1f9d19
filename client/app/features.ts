import { appCards } from '@client/chat/app-card/app-cards.feature';
import { threads } from '@client/chat/conversation/threads/threads.feature';
import { Feature } from '@client/core/features/features';

/** Everything that plugs in. Where an entry shows is up to its number. */
export const features: readonly Feature[] = [appCards, threads];
