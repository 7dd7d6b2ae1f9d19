import { TestBed } from '@angular/core/testing';

import { Generation } from '@client/core/facade/generation';
import { FeedbackRecorder, provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LoggerService } from '@client/core/logging/logger.service';
import { AuditPeriod, AuditSearchRequest } from '@common/protocol/audit-records';

import { AuditCriteria, AuditList, sortedBy } from './audit-list';

interface Entry {
  readonly auditEventId: string;
}

const criteria = (searchText: string): AuditCriteria<AuditPeriod> => ({
  filter: { searchText, fromDateTime: '', toDateTime: '' },
  sortBy: sortedBy('eventDateTime', { sortProperty: '', sortDirection: 'desc' }),
});
const rows = (count: number, first = 0): Entry[] =>
  Array.from({ length: count }, (_, index) => ({ auditEventId: String(first + index) }));

describe('AuditList', () => {
  let requests: { request: AuditSearchRequest; answer: (entries: Entry[]) => void; fail: () => void }[];
  let list: AuditList<Entry, AuditPeriod>;
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  const asked = () => requests.map(({ request }) => `${request.filter.searchText} ${request.skip}`);

  beforeEach(() => {
    requests = [];
    const read = (request: AuditSearchRequest) =>
      new Promise<Entry[]>((resolve, reject) =>
        requests.push({ request, answer: resolve, fail: () => reject(new Error('No')) }),
      );
    TestBed.configureTestingModule({
      providers: [
        provideFeedbackRecorder(new FeedbackRecorder()),
        { provide: LoggerService, useValue: { error: vi.fn() } },
      ],
    });
    list = TestBed.runInInjectionContext(() => new AuditList({ read, failure: 'No luck' }, new Generation()));
  });

  it('asks for the first page that is missing, and shows nothing twice', async () => {
    list.search(criteria('a'));
    requests[0]?.answer(rows(100));
    await settled();
    list.loadMore();
    list.loadMore();
    requests[1]?.fail();
    await settled();
    expect([list.status(), list.entries().length]).toEqual(['failed', 100]);

    list.loadMore();
    // Somebody has signed in meanwhile, so that the last entry has moved to this page.
    requests[2]?.answer(rows(99, 99));
    await settled();
    list.loadMore();
    expect([asked(), list.status(), list.entries().length]).toEqual([
      ['a 0', 'a 100', 'a 100'],
      'there',
      198,
    ]);
  });

  it('drops what was on its way to an older search', async () => {
    list.search(criteria('a'));
    list.search(criteria('b'));
    requests[0]?.answer(rows(5));
    await settled();
    expect([list.status(), list.entries()]).toEqual(['loading', []]);
    requests[1]?.answer(rows(1, 7));
    await settled();
    expect(list.entries()).toEqual(rows(1, 7));
  });
});
