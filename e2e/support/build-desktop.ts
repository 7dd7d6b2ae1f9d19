import { buildHost, buildStandIn } from '../../desktop/build';

/** Once for all workers: several may run the desktop app at the same time. */
export default async function buildDesktop(): Promise<void> {
  await Promise.all([buildHost(), buildStandIn()]);
}
