import { Drawings } from './drawing';
import { brands } from './set/brands';
import { calls } from './set/calls';
import { composer } from './set/composer';
import { files } from './set/files';
import { glyphs } from './set/glyphs';
import { marks } from './set/marks';
import { people } from './set/people';
import { pictograms } from './set/pictograms';

/** Every icon of the set by its name. */
export const icons: Drawings = {
  ...marks,
  ...pictograms,
  ...composer,
  ...glyphs,
  ...people,
  ...calls,
  ...files,
  ...brands,
};
