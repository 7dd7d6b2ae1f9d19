import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { GuidUtils } from '../utils/guid-utils';

/** A record with a version, as the service sends them. */
interface VersionedRecord {
  readonly id: string;
  readonly rowVersion: string;
}

/** Remembers the version of every record that the page has seen, so that a write can say which one it changes. */
@Service()
export class EtagService {
  /** Versions by record id, or by the part of a URL from its last id on. */
  private readonly etags = new Map<string, string>();

  getEtag(url: string): string | undefined {
    return this.etags.get(this.getIdFromUrl(url));
  }

  setEtag(key: string, version: string): void {
    this.etags.set(key, version);
  }

  processResponse(response: HttpResponse<unknown>): void {
    for (const { id, rowVersion } of this.findRecords(response.body)) {
      this.setEtag(id, rowVersion);
    }
    const etag = response.headers.get('ETag');
    if (!etag) {
      return;
    }
    const location = response.headers.get('Location');
    const key = this.getIdFromUrl(location ?? response.url ?? '');
    if (key) {
      this.setEtag(key, etag);
    }
  }

  /** The versioned records of a list, or of the lists in an object. */
  findRecords(body: unknown): readonly VersionedRecord[] {
    if (Array.isArray(body)) {
      return body.filter((value) => this.isRecord(value));
    }
    if (typeof body !== 'object' || body === null) {
      return [];
    }
    return Object.values(body).flatMap((value) =>
      Array.isArray(value) ? value.filter((item) => this.isRecord(item)) : [],
    );
  }

  isRecord(value: unknown): value is VersionedRecord {
    const { id, rowVersion } = (value ?? {}) as Partial<VersionedRecord>;
    return typeof id === 'string' && typeof rowVersion === 'string';
  }

  /**
   * The last id in a URL with all that follows it, or nothing. Ids in the query don't count: a list that
   * is asked for with an org's scope has another version than the org.
   */
  getIdFromUrl(url: string): string {
    const [path = '', ...query] = url.split('?');
    const segments = path.split('/');
    const start = segments.findLastIndex((segment) => GuidUtils.isGuid(segment));
    const tail = segments.slice(start);
    return start < 0 || tail.includes('') ? '' : [tail.join('/'), ...query].join('?');
  }
}
