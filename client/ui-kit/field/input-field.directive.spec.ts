/*
 * Renders a page with three dressed fields and checks what the directive adds around them. The
 * field in the section has a reactive control and can be taken away, the one in the frame is
 * projected into another component, and the one in the footer belongs to a signal form. Each test
 * renders a page of its own, so changes to a control don't carry over.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { FormField, form, required } from '@angular/forms/signals';

import { InputFieldDirective } from './input-field.directive';

/** A component that, like a dialog, puts its projected content into the page later. */
@Component({ selector: 'test-frame', template: '@if (true) { <main><ng-content /></main> }' })
class TestFrame {}

@Component({
  imports: [FormField, InputFieldDirective, ReactiveFormsModule, TestFrame],
  template: `
    <section>
      @if (isShown()) {
        <input
          type="search"
          label="Name"
          description="Everybody sees it"
          [formControl]="control"
          [customErrorMessages]="{ short: 'Too short.' }"
        />
      }
    </section>
    <test-frame><input type="text" label="Inside" /></test-frame>
    <footer><input type="text" label="Topic" [formField]="topic.text" /></footer>
  `,
})
class TestPage {
  readonly isShown = signal(true);
  readonly control = new FormControl('x');
  readonly topic = form(signal({ text: 'Release' }), (path) => required(path.text));
}

describe('InputFieldDirective', () => {
  async function render() {
    const page = TestBed.createComponent(TestPage);
    await page.whenStable();
    const host = page.nativeElement as HTMLElement;
    // Looks the error line up at every call, and gives undefined while it isn't in the page.
    const error = (parent: string) => host.querySelector(`${parent} .input-error`)?.textContent;
    return { page, host, error, test: page.componentInstance };
  }

  it('shows the last error that has a message, once the field was changed', async () => {
    const { error, test } = await render();
    test.control.setErrors({ required: true });
    expect(error('section')).toBeUndefined();

    // This emits no status change, so the message appears only with the next `setErrors`, in the
    // loop.
    test.control.markAsDirty();
    // In the second case `other` has no message, so that of `short` stays; in the third `other` is
    // alone and the generic text is left.
    for (const [errors, message] of [
      [{ required: true, email: true }, 'Please enter a valid email address.'],
      [{ short: true, other: true }, 'Too short.'],
      [{ other: true }, 'There seems to be an error with this field.'],
      [null, undefined],
    ] as const) {
      test.control.setErrors(errors);
      expect(error('section')).toBe(message);
    }
  });

  it('empties the form control with the field', async () => {
    const { host, test } = await render();
    host.querySelector<HTMLButtonElement>('section .clear-button')?.click();
    expect(test.control.value).toBe('');
  });

  it('takes all that it built away with the field', async () => {
    const { page, host, test } = await render();
    expect(host.querySelectorAll('section label, section .input-description, section button')).toHaveLength(
      3,
    );
    test.isShown.set(false);
    await page.whenStable();
    expect(host.querySelector('section')?.children).toHaveLength(0);
  });

  it('dresses a field that another component draws', async () => {
    const { host } = await render();
    expect(host.querySelector('main label')?.nextElementSibling?.tagName).toBe('INPUT');
  });

  it('follows the errors of signal forms as well', async () => {
    const { page, host, error } = await render();
    const field = host.querySelector<HTMLInputElement>('footer input');
    if (!field) {
      throw new Error('The field is missing.');
    }
    field.value = '';
    // The event brings the empty value into the form and makes the field dirty; the message needs
    // both.
    field.dispatchEvent(new Event('input'));
    await page.whenStable();
    expect(error('footer')).toBe('This field is required.');
    // The style sheet hides it until the field is left, or Enter is pressed there.
    expect(field.className).toContain('ng-untouched');
    // Enter takes only the class away; the control itself remains untouched.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    expect(field.className).not.toContain('ng-untouched');
  });
});
