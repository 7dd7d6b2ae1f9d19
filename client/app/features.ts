import { Feature } from '@client/core/features/features';
import { halvioRoutes } from '@client/shell/routes';

/** Everything that plugs in. Where an entry shows is up to its number. */
export const features: readonly Feature[] = [];

export const signedInRoutes = halvioRoutes(features);
