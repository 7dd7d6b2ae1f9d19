import { InjectionToken } from '@angular/core';

/** The page's window, handed in so that tests can bring their own. */
export const WindowToken = new InjectionToken<Window & typeof globalThis>('WindowToken');
