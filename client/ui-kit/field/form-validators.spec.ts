/*
 * Checks the validators by calling them on bare controls, without a form or a page. A table runs
 * one value per row through a validator and compares the keys of the errors. `validateWhen` has a
 * test of its own, because its result depends on what a condition has emitted before and on the
 * life of an owner.
 */
import { DestroyRef } from '@angular/core';
import { FormControl, ValidatorFn } from '@angular/forms';
import { Subject } from 'rxjs';

import { FormValidators } from './form-validators';

/**
 * An empty string means valid. Two errors at once would give both keys with a blank between them,
 * so a row also proves that no other error occurred.
 */
const errorKeys = (validator: ValidatorFn, value: unknown) =>
  Object.keys(validator(new FormControl(value)) ?? {}).join(' ');

describe('FormValidators', () => {
  const twoAddresses = FormValidators.emailCsv({ maxLength: 2 });
  const names = FormValidators.NotInStringListValidator(() => ['Team']);
  const oneToThree = FormValidators.requiredArrayLength(1, 3);
  const zeroWidth = '\u200B';

  it.each<[string, ValidatorFn, unknown, string]>([
    ['blanks are no text', FormValidators.requireNonWs, ' \n', 'requireNonWs'],
    ['a number is no text', FormValidators.requireNonWs, 7, 'requireNonWs'],
    ['another case is another name', names, 'team', ''],
    ['blanks around a taken name', names, ' Team ', 'duplicate'],
    ['an empty name', names, '', ''],
    ['phone with brackets', FormValidators.phone, '(555) 123-4567', ''],
    ['phone with dots', FormValidators.phone, '555.123.4567', ''],
    ['phone with a blank behind', FormValidators.phone, '5551234567 ', 'phone'],
    ['no phone', FormValidators.phone, null, 'phone'],
    ['no website', FormValidators.website, '', ''],
    ['localhost with a port', FormValidators.website, 'localhost:4200', ''],
    ['a whole address', FormValidators.website, 'https://www.northwind.example/a?b', ''],
    ['a single word', FormValidators.website, 'northwind', 'invalidWebsite'],
    ['a single label behind www', FormValidators.website, 'www.northwind', 'invalidWebsite'],
    ['a bare scheme', FormValidators.website, 'https://', 'invalidWebsite'],
    ['an empty piece among three addresses', twoAddresses, 'a@b.co, ,c@d.co,e@f.co', 'tooManyEmails'],
    ['a word among addresses', twoAddresses, 'a@b.co, nobody', 'invalidEmails'],
    ['no address', twoAddresses, '  ', ''],
    ['an empty list', FormValidators.requiredArrayItems, [], 'requiredArrayItems'],
    ['a list within the bounds', oneToThree, [1, 2, 3], ''],
    ['a text where a list belongs', oneToThree, 'ab', 'requiredArrayLength'],
    ['invisible text', FormValidators.requireQuillText, `${zeroWidth}\n${zeroWidth}`, 'requireQuillText'],
    ['an embedded item alone', FormValidators.requireQuillText, '[{"insert":{"emoji":"x"}}]', ''],
    ['operations without text', FormValidators.requireQuillText, '[{"insert":"\\n"}]', 'requireQuillText'],
    ['broken operations', FormValidators.requireQuillText, '[{"insert":"a"', 'requireQuillText'],
    ['markdown that begins with a link', FormValidators.requireQuillText, '[Notes](https://a.example)', ''],
    ['a text that happens to be a list', FormValidators.requireQuillText, '[1]', ''],
  ])('%s', (_, validator, value, expected) => {
    expect(errorKeys(validator, value)).toBe(expected);
  });

  it('validates only while the condition holds, and checks again when it changes', () => {
    const condition = new Subject<boolean>();
    const destroyed: (() => void)[] = [];
    const owner = { destroyed: false, onDestroy: (run: () => void) => destroyed.push(run) };
    // Creating the control validates it once, which is how the validator learns which control to
    // check again later.
    const control = new FormControl(
      '',
      FormValidators.validateWhen(condition, owner as unknown as DestroyRef),
    );
    expect(control.valid).toBe(true);

    // No validators were passed, so `Validators.required` applies and refuses the empty value.
    condition.next(true);
    expect(control.errors).toEqual({ required: true });
    condition.next(false);
    expect(control.valid).toBe(true);

    // Plays the destruction of the owner, after which the subject must have no subscriber left.
    destroyed.forEach((run) => run());
    expect(condition.observed).toBe(false);
  });
});
