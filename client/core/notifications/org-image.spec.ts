import { afterEach, expect, it, vi } from 'vitest';

import { fallbackAvatarImage } from './org-image';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  document.body.removeAttribute('style');
});

it("draws the letter of an org in the theme's colours", async () => {
  document.body.style.setProperty('--scheme-3-bg', '#abcdef');
  document.body.style.setProperty('--scheme-3-text', '#123456');
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('');
  const drawn: string[] = [];
  vi.stubGlobal(
    'Image',
    class {
      onload?: () => void;
      set src(address: string) {
        drawn.push(decodeURIComponent(address));
        this.onload?.();
      }
    },
  );

  await fallbackAvatarImage(3, 'northwind');
  expect(drawn.join()).toMatch(/<rect[^>]+#abcdef.*<text[^>]+#123456[^>]*>N</s);
});
