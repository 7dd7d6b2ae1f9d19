import { halvioRoutes } from '@client/shell/routes';

import { features } from './features';

export { features };

/** The routes of the shell. They are a module of their own, so that the sign-in page loads without them. */
export const signedInRoutes = halvioRoutes(features);
