import { TextOf } from '@common/protocol/text-enum';

/** How a call divides its room between one big picture and the grid of everybody. */
export const CallLayoutMode = { Auto: 'auto', Spotlight: 'spotlight', Compact: 'compact' } as const;
export type CallLayoutMode = TextOf<typeof CallLayoutMode>;
