import { libraryShape } from '../library';
import { area, box } from '../shape';

/** A round speech bubble, its tail at the lower left. */
export const roundBubble = libraryShape('chat-circle', 'fill').fit(2, 2, 22, 22);

/** A square one, its tail at the middle of the lower edge. */
export const squareBubble = box(3, 3, 21, 17.5, 3)
  .plus(area('M8 17L12 21.5L16 17z').shrink(0.5).grow(0.5))
  .fit(3, 3, 21, 21);
