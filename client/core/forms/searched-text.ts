import { Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { debounce, of, timer } from 'rxjs';

const PAUSE_MS = 200;

/** What a search field looks for: its text after a pause in typing. Emptied, it shows everybody at once. */
export const searchedText = ({ valueChanges }: FormControl<string>): Signal<string> =>
  toSignal(valueChanges.pipe(debounce((text) => (text ? timer(PAUSE_MS) : of(0)))), { initialValue: '' });
