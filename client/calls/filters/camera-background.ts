import { LoggerService } from '@client/core/logging/logger.service';

import { Call } from '../port/call-port';
import { Background, BackgroundFilter } from './background-filter';

/** What a call needs to have its camera's picture changed. */
export type FilteredCall = Pick<Call, 'camera'>;

/** Puts one background after the other into a camera's picture. */
export class CameraBackground {
  private current: { readonly call: FilteredCall; readonly filter: BackgroundFilter } | undefined;

  constructor(
    /** The folder of the filter's files. */
    private readonly folder: string,
    private readonly logger: LoggerService,
    /**
     * Called when the background breaks. The camera is off by then, and goes on without a background when the person
     * switches it on.
     */
    private readonly onFailure: () => void,
  ) {}

  /**
   * Shows a background. Until it is there, the camera shows nothing; afterwards it is on if it was on before. Resolves
   * to false if that has failed, or another background has replaced this one meanwhile.
   */
  async show(call: FilteredCall, background: Background): Promise<boolean> {
    const filter = new BackgroundFilter({
      folder: this.folder,
      background,
      onFailure: (error) => void this.fail(filter, error),
    });
    const previous = this.current;
    this.current = { call, filter };
    const changed = call.camera.setFilter(filter.start);
    previous?.filter.close();
    // The filter reports its own failures; only those of the camera count here.
    await Promise.allSettled([filter.prepare(), changed]);
    return this.current?.filter === filter;
  }

  /** Takes the background away, so that the room shows again. */
  async clear(): Promise<void> {
    const { current } = this;
    this.current = undefined;
    const changed = current?.call.camera.setFilter(undefined);
    current?.filter.close();
    await changed;
  }

  /** Called when the call is over, and its camera off for good. */
  end(): void {
    this.current?.filter.close();
    this.current = undefined;
  }

  private async fail(filter: BackgroundFilter, error: unknown): Promise<void> {
    this.logger.error('Background filter error', error);
    if (this.current?.filter !== filter) {
      return;
    }
    const { camera } = this.current.call;
    this.end();
    await camera.disable();
    await camera.setFilter(undefined);
    this.onFailure();
  }
}
