import { TestBed } from '@angular/core/testing';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { BackgroundFiltersService } from './background-filters.service';
import { FilteredCall } from './camera-background';

const KEY = 'ann-background-filter';

function start(stored: string) {
  localStorage.setItem(KEY, stored);
  const log: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [
      { provide: LocationConfigService, useValue: { assetsLocation: 'assets' } },
      { provide: LoggerService, useValue: { error: () => undefined } },
      { provide: NotificationService, useValue: { showError: () => log.push('toast') } },
    ],
  });
  const camera = {
    setFilter: async (filter: unknown) => log.push(filter ? 'filter' : 'no filter'),
    disable: async () => log.push('off'),
  };
  const call = { camera } as unknown as FilteredCall;
  return { call, log, filters: TestBed.inject(BackgroundFiltersService) };
}

it.each([
  ['blur-medium', 'blur-medium'],
  ['image-org-gone', 'image-org-gone'],
  ['image-of-the-sea', 'none'],
  ['', 'none'],
])('reads the stored choice "%s" as %s', (stored, read) => {
  const { filters } = start(stored);
  expect([filters.loadStoredFilter('ann'), filters.filter()]).toEqual([read, read]);
});

it('gives up a background that can not be shown, and leaves the camera off', async () => {
  const { filters, call, log } = start('blur-high');
  filters.loadStoredFilter('ann');
  // This browser has no way to change pictures.
  await filters.enableBlur(call, 'blur-high', 'ann');
  await vi.waitFor(() => expect(log).toEqual(['filter', 'off', 'no filter', 'toast']));
  expect([filters.filter(), localStorage.getItem(KEY)]).toEqual(['none', 'none']);
});

it.each([
  [false, 'none'],
  [true, 'image-user-1'],
])('lets the choice go with its picture, and shows no room in a call (%s)', (isInCall, shown) => {
  const { filters } = start('image-user-1');
  filters.loadStoredFilter('ann');
  filters.forget('image-user-2', isInCall, 'ann');
  expect(localStorage.getItem(KEY)).toBe('image-user-1');
  filters.forget('image-user-1', isInCall, 'ann');
  expect([filters.filter(), localStorage.getItem(KEY)]).toEqual([shown, 'none']);
});
