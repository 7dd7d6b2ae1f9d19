import { describe, expect, it } from 'vitest';

import { defaultSettings, readSettings } from './settings';

const defaults = defaultSettings({ width: 1920, height: 1050 });

describe('settings', () => {
  it('fit a small display', () => {
    expect(defaultSettings({ width: 1024, height: 600 })).toMatchObject({ width: 1024, popupHeight: 600 });
  });

  it.each([
    ['a level alone', '{"logLevel":"debug"}', { ...defaults, logLevel: 'debug' }],
    ['members of another version', '{"zoom":{"level":2}}', { ...defaults, zoom: { level: 2 } }],
    ['values of wrong types', '{"logLevel":"loud","width":"wide","isMaximized":1,"x":null}', defaults],
    ['something else than a record', '[1]', defaults],
  ])('are read from %s', (_, text, settings) => expect(readSettings(text, defaults)).toEqual(settings));
});
