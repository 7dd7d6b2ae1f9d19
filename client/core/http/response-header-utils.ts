import { HttpResponse } from '@angular/common/http';

import { HttpStatus } from './http-errors';

/** Reads headers of the service's answers. */
export class ResponseHeaderUtils {
  /** The id of the record that was just created. Only answers without a body name it. */
  static getIdFromLocationHeader(response: HttpResponse<unknown>): string | undefined {
    if (response.status !== HttpStatus.successNoContent || response.body) {
      return undefined;
    }
    return response.headers.get('location')?.split('/').at(-1) || undefined;
  }

  static getFromHeader(response: HttpResponse<unknown>, name: string): string | undefined {
    const isRead = Object.values<number>(HttpStatus).includes(response.status);
    return (isRead && response.headers.get(name)) || undefined;
  }

  static getListWithTotalCountFromHeader<T>(response: HttpResponse<T[]>): {
    readonly list: T[] | undefined;
    readonly totalCount: number;
  } {
    const total = response.headers.get('total-count') ?? response.headers.get('x-total-count');
    return { list: response.body ?? undefined, totalCount: Number.parseInt(total ?? '', 10) || 0 };
  }
}
