import { Service, inject } from '@angular/core';

import { environment } from '@client/core/environment/environment';

import { GiphyGif } from './gif';

export interface GiphyList {
  readonly data: readonly GiphyGif[];
  readonly pagination: { readonly total_count: number };
}

const ATTEMPTS = 3;
const FIRST_DELAY_MS = 150;
const LONGEST_DELAY_MS = 1000;
const TIME_LIMIT_MS = 10_000;

/** Asks the GIF service. */
@Service()
export class GiphyApiService {
  private readonly environment = inject(environment);

  search(term: string, limit: number, offset: number, rating: string): Promise<GiphyList> {
    return this.ask('search', { q: term, limit, offset, rating });
  }

  trending(limit: number, offset: number, rating: string): Promise<GiphyList> {
    return this.ask('trending', { limit, offset, rating });
  }

  private async ask(list: string, query: Readonly<Record<string, string | number>>): Promise<GiphyList> {
    const { giphyApiKey, uri } = this.environment;
    for (let attempt = 1; ; attempt++) {
      const address = new URL(list, uri.gifs);
      // The time makes each address a new one, so that no stored answer is taken.
      const fields = { api_key: giphyApiKey, ...query, _cb: Date.now() };
      Object.entries(fields).forEach(([name, value]) => address.searchParams.set(name, String(value)));
      const answer = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT_MS) }).catch(
        () => undefined,
      );
      if (answer?.ok) {
        return (await answer.json()) as GiphyList;
      }
      // Whether the service would only refuse the request again.
      const isFinal = answer && answer.status < 500 && answer.status !== 429;
      if (isFinal || attempt === ATTEMPTS) {
        throw new Error(`The GIF service doesn't answer (${answer?.status ?? 'not reached'}).`);
      }
      const delay = Math.min(LONGEST_DELAY_MS, FIRST_DELAY_MS * 4 ** (attempt - 1));
      await new Promise((resolve) => setTimeout(resolve, delay));
    }
  }
}
