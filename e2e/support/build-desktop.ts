import { buildHost, buildStandIn } from '../../desktop/build';

/** Runs once for all workers, because several may use the desktop app at the same time. */
export default async function buildDesktop(): Promise<void> {
  await Promise.all([buildHost(), buildStandIn()]);
}
