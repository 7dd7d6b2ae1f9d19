import { Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { debounce, of, timer } from 'rxjs';

const PAUSE_MS = 200;

/** The text of a search field after a pause in typing. When the field is emptied, it changes at once. */
export const searchedText = ({ valueChanges }: FormControl<string>): Signal<string> =>
  toSignal(valueChanges.pipe(debounce((text) => (text ? timer(PAUSE_MS) : of(0)))), { initialValue: '' });
