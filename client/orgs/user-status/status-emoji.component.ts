import { Component, computed, input } from '@angular/core';

import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';

const FALLBACK_EMOJI = 'speech_balloon';

/** The emoji of a status. */
@Component({
  selector: 'halvio-status-emoji',
  template: '{{ native() }}',
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      line-height: 1;
    }
  `,
  host: { '[style.font-size.px]': 'size()' },
})
export class StatusEmojiComponent {
  readonly emoji = input<string>();
  readonly size = input(24);

  protected readonly native = computed(() => {
    const { baseId, skinTone } = parseEmojiName(this.emoji() || FALLBACK_EMOJI);
    return nativeEmojiFor(baseId, skinTone) ?? nativeEmojiFor(FALLBACK_EMOJI);
  });
}
