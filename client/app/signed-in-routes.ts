import { halvioRoutes } from '@client/shell/routes';

import { features } from './features';

export { features };

/** What shows to people who are signed in. It comes after the sign-in page, which has to be quick. */
export const signedInRoutes = halvioRoutes(features);
