import { embedRoutes } from '@client/embed/routes';

import { features } from './features';

export { features };

/** The routes of embedded pages, which have the features of the ordinary client but not its shell. */
export const embeddedRoutes = embedRoutes(features);
