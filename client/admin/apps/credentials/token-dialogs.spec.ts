import { TestBed } from '@angular/core/testing';

import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { TokenDialogs } from './token-dialogs';

it('shows all credentials, one after the other', async () => {
  const { promise: closed, resolve: close } = Promise.withResolvers<void>();
  const open = vi.fn((_dialog: unknown, _options: object) => closed);
  TestBed.configureTestingModule({ providers: [{ provide: DialogService, useValue: { open } }] });
  const credentials = TestBed.inject(TokenDialogs);
  credentials.show({ token: 'first' });
  credentials.show({ token: 'second' });
  const shown = () => open.mock.calls.map(([, options]) => options);
  await vi.waitFor(() => expect(shown()).toMatchObject([{ data: { token: 'first' } }]));
  close();
  await vi.waitFor(() => expect(shown()).toMatchObject([{}, { data: { token: 'second' } }]));
});
