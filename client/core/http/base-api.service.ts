import {
  HttpClient,
  HttpContext,
  HttpErrorResponse,
  HttpEventType,
  HttpHeaders,
  HttpParams,
  HttpResponse,
} from '@angular/common/http';
import { inject } from '@angular/core';
import {
  NEVER,
  Observable,
  catchError,
  filter,
  firstValueFrom,
  fromEvent,
  map,
  of,
  takeUntil,
  tap,
} from 'rxjs';

import { dataUrlOf } from '../utils/web/data-url';
import { HttpStatus, isHttpErrorResponse } from './http-errors';
import { ResponseHeaderUtils } from './response-header-utils';

/** `api` serves the features, `adminapi` accounts and administration, `auditapi` audit searches. */
export type ApiBase = 'api' | 'adminapi' | 'auditapi';

type Params = HttpParams | Record<string, string | number | boolean | readonly (string | number | boolean)[]>;
type Headers = HttpHeaders | Record<string, string>;

export interface RequestOptions {
  readonly params?: Params;
  readonly headers?: Headers;
  readonly context?: HttpContext;
}

export interface UploadOptions extends Pick<RequestOptions, 'context'> {
  /** Called with the number of bytes sent so far. */
  readonly onProgress?: (bytes: number) => void;
  /** Aborts the request, which then fails. */
  readonly signal?: AbortSignal;
}

/** Resolves to the whole response, if its status is 200 or 204. */
interface ForResponse {
  readonly returnResponse: true;
}

/** Resolves to the id of the record that the service has just created. */
interface ForNewId {
  readonly returnLocationHeader: true;
}

/**
 * Base of every REST client: relative paths on one of the service's bases, in one version of its media
 * type. `[org]` and `[user]` in a path are filled in on the way out.
 */
export abstract class BaseApiService {
  protected readonly http = inject(HttpClient);

  protected constructor(
    private readonly base: ApiBase,
    private readonly version = 1,
  ) {}

  getVersionHeaders(headers?: Headers): HttpHeaders {
    return toHttpHeaders(headers).set('Content-Type', `application/vnd.halvio+json;v=${this.version}.0`);
  }

  get<T>(path: string, { params, headers, context }: RequestOptions = {}): Promise<T> {
    const options = { params, context, headers: this.getVersionHeaders(headers) };
    return firstValueFrom(this.http.get<T>(this.url(path), options));
  }

  getById<T>(path: string, id: string, { params }: Pick<RequestOptions, 'params'> = {}): Promise<T> {
    return this.get<T>(`${path}/${encodeURIComponent(id)}`, { params });
  }

  getWithResponse<T>(path: string, { params, headers }: RequestOptions = {}): Promise<HttpResponse<T>> {
    const options = { params, headers: this.getVersionHeaders(headers), observe: 'response' as const };
    return firstValueFrom(this.http.get<T>(this.url(path), options));
  }

  getBlob(path: string, { params }: RequestOptions = {}): Promise<HttpResponse<Blob>> {
    const headers = this.getVersionHeaders();
    return firstValueFrom(
      this.http
        .get(this.url(path), { params, headers, observe: 'response', responseType: 'blob' })
        .pipe(catchError(readRefusal)),
    );
  }

  /** Returns the file with a media type that browsers understand. */
  async getFile(path: string, options: RequestOptions = {}): Promise<Blob> {
    return fileOf(await this.getBlob(path, options));
  }

  /** Gives an object URL, which the caller has to revoke. */
  async getImage(path: string, options: RequestOptions = {}): Promise<string> {
    return URL.createObjectURL(await this.getFile(path, options));
  }

  async getImageAsDataUrl(path: string): Promise<string> {
    return dataUrlOf(await this.getFile(path));
  }

  post(path: string, body: unknown, options: RequestOptions & ForNewId): Promise<string | undefined>;
  post<T>(path: string, body: unknown, options: RequestOptions & ForResponse): Promise<HttpResponse<T>>;
  post<T>(path: string, body: unknown, options?: RequestOptions): Promise<T>;
  post(
    path: string,
    body: unknown,
    { params, headers, context, ...wanted }: RequestOptions & Partial<ForNewId & ForResponse> = {},
  ): Promise<unknown> {
    const options = { params, context, headers: this.getVersionHeaders(headers) };
    return this.send('POST', path, { ...options, body: json(body) }, wanted);
  }

  postFormData<T>(
    path: string,
    form: FormData,
    { context, onProgress, signal }: UploadOptions = {},
  ): Promise<HttpResponse<T>> {
    const headers = { Accept: `application/vnd.quorvel+json;v=${this.version}.0` };
    const options = { headers, context, reportUploadProgress: true, observe: 'events' as const };
    return firstValueFrom(
      this.http.post<T>(this.url(path), form, options).pipe(
        takeUntil(endOf(signal)),
        tap((event) => {
          if (event.type === HttpEventType.UploadProgress) {
            onProgress?.(event.loaded);
          }
        }),
        filter((event): event is HttpResponse<T> => event instanceof HttpResponse),
      ),
    );
  }

  put<T>(path: string, body: unknown, { params, headers }: RequestOptions = {}): Promise<T> {
    const options = { params, headers: this.getVersionHeaders(headers) };
    return firstValueFrom(this.http.put<T>(this.url(path), json(body), options));
  }

  /** Sends a merge patch: fields that it doesn't name stay, and `null` removes one. */
  patch<T>(path: string, body: unknown, { params, headers }: RequestOptions = {}): Promise<T> {
    const options = {
      params,
      headers: toHttpHeaders(headers).set('Content-Type', 'application/merge-patch+json'),
    };
    return firstValueFrom(this.http.patch<T>(this.url(path), json(body), options));
  }

  delete<T>(
    path: string,
    options: RequestOptions & ForResponse & { readonly body?: unknown },
  ): Promise<HttpResponse<T>>;
  delete<T>(path: string, options?: RequestOptions & { readonly body?: unknown }): Promise<T>;
  delete(
    path: string,
    {
      params,
      headers,
      context,
      body,
      ...wanted
    }: RequestOptions & Partial<ForResponse> & { readonly body?: unknown } = {},
  ): Promise<unknown> {
    const options = { params, context, headers: this.getVersionHeaders(headers) };
    return this.send('DELETE', path, { ...options, body: json(body) }, wanted);
  }

  /** The usual operations on one collection. `params` may differ between reading all, one, and writing. */
  registerCRUDMethods<T extends object>(
    path: string,
    params: { readonly get?: Params; readonly getById?: Params; readonly post?: Params } = {},
    headers: { readonly post?: Headers } = {},
  ) {
    const writing = { params: params.post, headers: headers.post };
    const pathOf = (id: string) => `${path}/${encodeURIComponent(id)}`;
    return {
      getById: (id: string) => this.getById<T>(path, id, { params: params.getById }),
      get: (context?: HttpContext) => this.get<T[]>(path, { params: params.get, context }),
      post: (body: Partial<T>) => this.post(path, body, { ...writing, returnLocationHeader: true }),
      put: (id: string, body: T) => this.put<T>(pathOf(id), body, writing),
      patch: (id: string, body: Partial<T>) => this.patch<T>(pathOf(id), body, writing),
      delete: (id: string) => this.delete<T>(pathOf(id), writing),
    };
  }

  private url(path: string): string {
    return `${this.base}/${path}`;
  }

  private send(
    method: 'POST' | 'DELETE',
    path: string,
    options: RequestOptions & { readonly body: unknown },
    wanted: Partial<ForNewId & ForResponse>,
  ): Promise<unknown> {
    const response = this.http.request<unknown>(method, this.url(path), { ...options, observe: 'response' });
    if (wanted.returnLocationHeader) {
      return firstValueFrom(response.pipe(map(ResponseHeaderUtils.getIdFromLocationHeader)));
    }
    if (wanted.returnResponse) {
      const isComplete = ({ status }: HttpResponse<unknown>) =>
        Object.values<number>(HttpStatus).includes(status);
      return firstValueFrom(response.pipe(filter(isComplete)));
    }
    return firstValueFrom(response.pipe(map(({ body }) => body)));
  }
}

/** The HTTP client sends a text as it is and drops `null`; here both are sent as JSON. */
function json(body: unknown): unknown {
  return body === null || typeof body === 'string' ? JSON.stringify(body) : body;
}

function toHttpHeaders(headers: Headers = {}): HttpHeaders {
  return headers instanceof HttpHeaders ? headers : new HttpHeaders(headers);
}

function endOf(signal: AbortSignal | undefined): Observable<unknown> {
  if (!signal) {
    return NEVER;
  }
  return signal.aborted ? of(undefined) : fromEvent(signal, 'abort');
}

/** A file that is refused comes with a blob too. Its text tells why, as with every other request. */
async function readRefusal(refusal: unknown): Promise<never> {
  if (!isHttpErrorResponse(refusal) || !(refusal.error instanceof Blob)) {
    throw refusal;
  }
  const { headers, status, statusText } = refusal;
  const text = await refusal.error.text();
  let error: unknown = text;
  try {
    error = JSON.parse(text);
  } catch {
    // What stands before the service may answer with a page.
  }
  throw new HttpErrorResponse({ headers, status, statusText, url: refusal.url ?? undefined, error });
}

/** The service adds its version to the media type of a file, and browsers don't know such types. */
function fileOf({ body, headers }: HttpResponse<Blob>): Blob {
  const type = (headers.get('Content-Type') ?? body?.type ?? '').replace(/;?\s*v=\d+\.\d+/i, '');
  return new Blob(body ? [body] : [], { type });
}
