import { Service, inject } from '@angular/core';
import { Subscription } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LocationConfigService } from '@client/core/location/location-config.service';

import { CallBackgroundsFacade } from '../../backgrounds/call-backgrounds.facade';
import { CallHelpers } from '../../events/call-helpers';
import { BackgroundFilterKey, isBlurFilter, pictureOf } from '../../filters/background-filter-key';
import { BackgroundFiltersService } from '../../filters/background-filters.service';
import { cannedBackgroundUrl } from '../../filters/canned-call-backgrounds';
import { Call } from '../../port/call-port';
import { CallStore } from '../call-store';

/** The background that the person has chosen for the call. */
@Service()
export class CallFilter {
  private readonly state = inject(CallStore).state;
  private readonly filters = inject(BackgroundFiltersService);
  private readonly backgrounds = inject(CallBackgroundsFacade);
  private readonly location = inject(LocationConfigService);
  private readonly userId = inject(AuthFacade).currentUserId;

  readonly filter = this.filters.filter;

  /** The owner of the stored choice. A visitor has a new id each time, so theirs belongs to the browser. */
  private get owner(): string | undefined {
    return this.state.isVisitor() ? undefined : (this.state.ownUserId() ?? this.userId());
  }

  /** Takes the camera before anybody can switch it on, so that not a single picture shows the room. */
  follow(call: Call): Subscription {
    // A visitor's choice was made on this page just before, and the browser may refuse to store it.
    const key = this.state.isVisitor() ? this.filter() : this.filters.loadStoredFilter(this.owner);
    if (key !== 'none' && !CallHelpers.isAudioOnlyCall(call)) {
      void this.apply(call, key);
    }
    return new Subscription(() => this.filters.end());
  }

  /** Reads the choice for the next call. During a call it is known. */
  readonly recall = (): void => {
    if (!this.state.call()) {
      this.filters.loadStoredFilter(this.owner);
    }
  };

  readonly updateFilter = async (key: BackgroundFilterKey): Promise<void> => {
    const call = this.state.call();
    if (call) {
      await this.apply(call, key);
    } else {
      this.filters.choose(key, this.owner);
    }
  };

  /** Called when the person's own picture is deleted, since a choice of it goes with it. */
  readonly forgetPicture = (id: string): void =>
    this.filters.forget(`image-user-${id}`, !!this.state.call(), this.owner);

  /** The address of a picture in full size; nothing for other keys. Rejects if the picture can't be had. */
  readonly resolveImageUrl = async (key: BackgroundFilterKey): Promise<string | undefined> => {
    const { owner, id = '' } = pictureOf(key) ?? {};
    switch (owner) {
      case 'canned':
        return cannedBackgroundUrl(id, this.location.assetsLocation);
      case 'org':
        return this.backgrounds.getBackgroundImageUrl(id);
      case 'user':
        return this.backgrounds.getUserBackgroundImageUrl();
      default:
        return undefined;
    }
  };

  private apply(call: Call, key: BackgroundFilterKey): Promise<void> {
    const { owner } = this;
    if (key === 'none') {
      return this.filters.disable(owner);
    }
    return isBlurFilter(key)
      ? this.filters.enableBlur(call, key, owner)
      : this.filters.enableImage(call, this.resolveImageUrl(key), key, owner);
  }
}
