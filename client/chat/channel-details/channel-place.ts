import { ChatSectionUtils, ViewSpace } from '../screen-state/chat-section-utils';

/** Where a new channel will stand. */
export interface ChannelPlace {
  readonly spaceId: string;
  readonly sectionId: string;
}

/**
 * Fills in the space and section that aren't chosen yet: those from which the channel was asked for or, once
 * another space is chosen, the default section of that space.
 */
export function placeFor(
  chosen: ChannelPlace,
  spaces: readonly ViewSpace[],
  asked: Partial<ChannelPlace>,
): ChannelPlace {
  const chosenSpace = spaces.find(({ id }) => id === chosen.spaceId);
  const space = chosenSpace ?? spaces.find(({ id }) => id === asked.spaceId) ?? spaces[0];
  const sections = space?.sections ?? [];
  const section =
    sections.find(({ id }) => id === chosen.sectionId) ??
    (chosenSpace ? undefined : sections.find(({ id }) => id === asked.sectionId)) ??
    sections.find(ChatSectionUtils.isCatchAllDefaultSection);
  return { spaceId: space?.id ?? '', sectionId: section?.id ?? '' };
}
