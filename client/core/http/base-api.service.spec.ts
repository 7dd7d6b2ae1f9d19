import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Service } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { BaseApiService } from './base-api.service';
import { etagInterceptor } from './etag.interceptor';

@Service()
class NotesApi extends BaseApiService {
  constructor() {
    super('api', 2);
  }
}

const ORG = '0b1f2f6e-6f3a-4d0e-9d0f-1c2b3a4d5e6f';
const NOTE = '7c9e6679-7425-40de-944b-e07fc1f90ae7';

describe('BaseApiService', () => {
  let api: NotesApi;
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(withInterceptors([etagInterceptor])), provideHttpClientTesting()],
    });
    api = TestBed.inject(NotesApi);
    http = TestBed.inject(HttpTestingController);
  });

  it('speaks its version of the media type, merge patches and multipart bodies', () => {
    void api.get('notes');
    void api.patch('notes/1', { title: null });
    void api.postFormData('files', new FormData());

    const [get, patch, upload] = http.match(() => true).map(({ request }) => request.headers);
    expect(get?.get('Content-Type')).toBe('application/vnd.halvio+json;v=2.0');
    expect(patch?.get('Content-Type')).toBe('application/merge-patch+json');
    expect(upload?.get('Accept')).toBe('application/vnd.quorvel+json;v=2.0');
    expect(upload?.has('Content-Type')).toBe(false);
  });

  it.each([
    ['nothing', null, 'null'],
    ['a text', 'say "hi"', '"say \\"hi\\""'],
    ['a flag', false, 'false'],
    ['a record', { a: 1 }, '{"a":1}'],
  ])('sends %s as JSON', (_, body, sent) => {
    void api.post('notes', body);
    expect(http.expectOne('api/notes').request.serializeBody()).toBe(sent);
  });

  it('takes a new id only from an answer without a body', async () => {
    const headers = { Location: `/api/notes/${NOTE}` };
    const created = api.post('notes', {}, { returnLocationHeader: true });
    http.expectOne('api/notes').flush(null, { status: 204, statusText: 'No Content', headers });
    await expect(created).resolves.toBe(NOTE);

    const answered = api.post('notes', {}, { returnLocationHeader: true });
    http.expectOne('api/notes').flush({}, { status: 201, statusText: 'Created', headers });
    await expect(answered).resolves.toBeUndefined();
  });

  it('gives images the type that browsers know', async () => {
    const image = api.getImageAsDataUrl('photo');
    const headers = { 'Content-Type': 'image/png; v=1.0' };
    http.expectOne('api/photo').flush(new Blob(['x']), { headers });
    await expect(image).resolves.toMatch(/^data:image\/png;base64,/);
  });

  describe('versions', () => {
    const list = `orgs/${ORG}/notes`;
    const ifMatch = (path: string, method: 'put' | 'patch' | 'delete' = 'put') => {
      void (method === 'delete' ? api.delete(path) : api[method](path, {}));
      return http.expectOne(`api/${path}`).request.headers.get('If-Match');
    };
    const answer = (path: string, body: object | null, headers: Record<string, string> = {}) => {
      void api.get(path);
      http.expectOne(`api/${path}`).flush(body, { headers });
    };

    it('come from the records of a list, not from a single record or deeper lists', () => {
      const record = { id: NOTE, rowVersion: '7' };
      answer(list, record);
      answer(list, { page: { items: [record] } });
      expect(ifMatch(`${list}/${NOTE}`)).toBeNull();
      answer(list, { items: [record] });
      expect(ifMatch(`${list}/${NOTE}`)).toBe('7');
      expect(ifMatch(`${list}/${NOTE}`, 'delete')).toBeNull();
    });

    it('come from the header, for what the URL names from its last id on', () => {
      answer(`${list}/${NOTE}/settings`, {}, { ETag: '"3"' });
      expect(ifMatch(`${list}/${NOTE}/settings`, 'patch')).toBe('"3"');
      expect(ifMatch(`${list}/${NOTE}`)).toBeNull();

      answer(`orgs/${ORG}/copies`, null, { ETag: '"4"', Location: `/api/notes/${NOTE}` });
      expect(ifMatch(`${list}/${NOTE}`)).toBe('"4"');
    });

    it('of a list asked for by scope are not those of the scope', () => {
      answer(`users/${NOTE}/scopedRoles?scope=orgs/${ORG}`, [], { ETag: '"5"' });
      expect(ifMatch(`orgs/${ORG}`)).toBeNull();
    });
  });
});
