import { DOCUMENT, Service, inject } from '@angular/core';

/** An element outside of the view in which texts are laid out to learn their height. */
export function measuringBox(document: Document): HTMLElement {
  const box = document.createElement('div');
  box.setAttribute('aria-hidden', 'true');
  Object.assign(box.style, {
    position: 'absolute',
    inset: '0 auto auto 0',
    visibility: 'hidden',
    pointerEvents: 'none',
    height: '0',
    overflow: 'hidden',
    zIndex: '-1',
  });
  document.body.append(box);
  return box;
}

/** Tells how high plain texts will be, for parts of messages that say their height before they are drawn. */
@Service()
export class TextMeasure {
  private readonly box = measuringBox(inject(DOCUMENT));

  /** Pixels. `font` is a value of the theme's type scale. */
  measureText(text: string, width: number, font = 'var(--type-text)'): number {
    Object.assign(this.box.style, { width: `${Math.max(1, width)}px`, font, overflowWrap: 'anywhere' });
    this.box.textContent = text;
    const height = this.box.scrollHeight;
    this.box.textContent = '';
    return height;
  }
}
