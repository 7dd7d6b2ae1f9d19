import { InjectionToken } from '@angular/core';

const embedRoot = new URL('embed', document.baseURI).pathname;

/**
 * Whether another site shows this page in a frame, so that it shares neither storage nor session with the
 * client's other pages. Decided once when the page loads: a later change of the route changes nothing.
 */
export const isEmbeddedPage = `${location.pathname}/`.startsWith(`${embedRoot}/`);

/** The same answer, handed in so that tests can give another one. */
export const EmbeddedPage = new InjectionToken<boolean>('EmbeddedPage', { factory: () => isEmbeddedPage });
