import type { Publish } from '../people/people-extension';
import { ServiceContext } from './context';

/** One change in the making: what it works with, and how it tells others once it has succeeded. */
export interface Work {
  readonly context: ServiceContext;
  readonly publish: Publish;
}
