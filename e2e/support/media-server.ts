import { TestJanus, hasJanus } from '../../service/calls/media/testing';
import { startService } from '../../service/service';
import { test as base } from './fixtures';

interface Fixtures {
  /** Off for calls between the browsers, to compare. */
  hasMediaServer: boolean;
  janus: TestJanus;
}

/** Each test has a media server of its own, whose calls go over it. */
export const test = base.extend<Fixtures>({
  hasMediaServer: [true, { option: true }],
  janus: async ({}, use) => {
    const janus = await TestJanus.start();
    await use(janus);
    await janus.remove();
  },
  service: async ({ template, hasMediaServer, janus }, use) => {
    const service = await startService({
      port: 0,
      data: 'memory',
      copyOf: template,
      ...(hasMediaServer && { mediaServer: janus.options }),
    });
    await use(service);
    await service.close();
  },
});

test.skip(!hasJanus, 'Janus is not installed');

export { expect } from './fixtures';
