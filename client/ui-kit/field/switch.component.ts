import { Component, input, model, output } from '@angular/core';
import { FormCheckboxControl } from '@angular/forms/signals';

let count = 0;

/** A switch with its label and an optional description. */
@Component({
  selector: 'vyn-switch',
  template: `
    <div>
      <label [for]="id">{{ label() }}</label>
      @if (description()) {
        <p class="input-description" [id]="id + '-description'">{{ description() }}</p>
      }
    </div>
    <input
      #field
      type="checkbox"
      toggle
      [id]="id"
      [attr.aria-describedby]="description() ? id + '-description' : null"
      [checked]="checked()"
      [disabled]="disabled()"
      (change)="checked.set(field.checked)"
      (blur)="touch.emit()"
    />
  `,
  styles: `
    :host {
      display: flex;
      gap: 16px;
      align-items: center;
      justify-content: space-between;
    }

    .input-description {
      margin-bottom: 0;
    }
  `,
})
export class SwitchComponent implements FormCheckboxControl {
  readonly label = input.required<string>();
  readonly description = input<string>();
  readonly checked = model(false);
  readonly disabled = input(false);
  readonly touch = output();

  protected readonly id = `vyn-switch-${count++}`;
}
