import {
  AfterContentInit,
  DestroyRef,
  Directive,
  ElementRef,
  Injector,
  ViewContainerRef,
  afterNextRender,
  effect,
  inject,
  input,
  inputBinding,
  output,
  signal,
} from '@angular/core';
import { NgControl } from '@angular/forms';
import { Subscription } from 'rxjs';

import { EventUtils } from '@client/core/utils/event-utils';

import { ButtonComponent } from '../button/button.component';
import { Close_Large } from '../icons/generated/Close_Large';
import { Hide_Outline } from '../icons/generated/Hide_Outline';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { Search } from '../icons/generated/Search';
import { View_Outline } from '../icons/generated/View_Outline';
import { ErrorMessages, fieldErrorMessage } from './error-messages';
import { watchValue } from './watch-value';

let count = 0;

/**
 * Dresses a plain field: label, description and error line around it, a clear button for search
 * fields and a show/hide button for passwords. Screens only write the bare element.
 */
@Directive({
  selector: `
    input[type='text'], input[type='number'], input[type='password'], input[type='search'], textarea
  `,
})
export class InputFieldDirective implements AfterContentInit {
  readonly label = input<string>();
  readonly description = input<string>();
  /** Replaces the message of the named error keys. */
  readonly customErrorMessages = input<ErrorMessages>({});
  readonly clearStyle = input<'default' | 'text'>('default');

  /** Emitted after the clear button has emptied the field, for owners that wait while somebody types. */
  readonly clear = output();

  private readonly field =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  private readonly control = inject(NgControl, { self: true, optional: true });
  private readonly view = inject(ViewContainerRef);
  private readonly injector = inject(Injector);

  /** The element that label, description and error line are put into, even if the field is wrapped later. */
  private parent: HTMLElement | null = null;
  private readonly created: Element[] = [];
  private readonly error = document.createElement('div');
  private statusChanges: Subscription | undefined;
  private stopWatchingValue: (() => void) | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.statusChanges?.unsubscribe();
      this.stopWatchingValue?.();
      for (const element of [...this.created, this.error]) {
        element.remove();
      }
    });
  }

  // Runs when all directives of the field have their inputs, so that a control that is bound by name is
  // known.
  ngAfterContentInit(): void {
    if (this.field.parentElement) {
      this.dress();
    }
    // A field that was projected into another component has no parent until that one is drawn.
    else {
      afterNextRender(() => this.dress(), { injector: this.injector });
    }
  }

  private dress(): void {
    this.parent = this.field.parentElement;
    this.field.id ||= `vyn-field-${count++}`;
    this.addLabel();
    this.addDescription();
    const type = this.field.getAttribute('type');
    if (type === 'search') {
      this.dressSearch();
    }
    if (type === 'password') {
      this.dressPassword();
    }
    this.followErrors();
  }

  private addLabel(): void {
    const text = this.label();
    if (!text) {
      return;
    }
    const label = this.insertBefore('label', this.description() ? '' : 'no-description');
    label.textContent = text;
    label.htmlFor = this.field.id;
  }

  private addDescription(): void {
    const text = this.description();
    if (!text) {
      return;
    }
    const description = this.insertBefore('div', 'input-description');
    description.textContent = text;
    description.id = `${this.field.id}-description`;
    this.describe(description, true);
  }

  private dressSearch(): void {
    const field = this.field;
    const container = this.wrap('search-input-container');
    const update = () => container.classList.toggle('search-has-value', field.value !== '');
    this.stopWatchingValue = watchValue(field, update);

    const asText = this.clearStyle() === 'text';
    const button = this.addButton(container, 'clear-button', {
      icon: () => (asText ? undefined : Close_Large),
      text: asText ? 'Clear' : undefined,
    });
    button.setAttribute('aria-label', 'Clear');
    button.addEventListener('click', () => {
      field.value = '';
      // A form control and other listeners follow as if the person had deleted the text.
      field.dispatchEvent(new Event('input', { bubbles: true }));
      field.focus();
      this.clear.emit();
    });

    const icon = this.view.createComponent(IconComponent);
    icon.instance.setIcon(Search);
    container.append(icon.location.nativeElement as HTMLElement);
  }

  private dressPassword(): void {
    const field = this.field as HTMLInputElement;
    const isShown = signal(false);
    const button = this.addButton(this.wrap('password-input-container'), 'show-hide-button', {
      icon: () => (isShown() ? Hide_Outline : View_Outline),
    });
    const update = () => {
      field.type = isShown() ? 'text' : 'password';
      button.setAttribute('aria-label', isShown() ? 'Hide password' : 'Show password');
    };
    update();
    button.addEventListener('click', () => {
      isShown.update((shown) => !shown);
      update();
      field.focus();
    });
  }

  private addButton(
    container: HTMLElement,
    className: string,
    content: { icon: () => Icon | undefined; text?: string },
  ): HTMLElement {
    const button = this.view.createComponent(ButtonComponent, {
      bindings: [inputBinding('icon', content.icon)],
      projectableNodes: [content.text ? [document.createTextNode(content.text)] : []],
    });
    const element = button.location.nativeElement as HTMLElement;
    element.classList.add('vyn-button', 'vyn-tertiary', 'small-button', className);
    container.append(element);
    return element;
  }

  private wrap(className: string): HTMLElement {
    const container = this.insertBefore('div', className, 'fill-flex');
    container.append(this.field);
    return container;
  }

  private insertBefore<Tag extends 'div' | 'label'>(
    tag: Tag,
    ...classes: string[]
  ): HTMLElementTagNameMap[Tag] {
    const element = document.createElement(tag);
    element.classList.add(...classes.filter(Boolean));
    this.field.before(element);
    this.created.push(element);
    return element;
  }

  private followErrors(): void {
    if (!this.control) {
      return;
    }
    this.error.className = 'input-error';
    this.error.id = `${this.field.id}-error`;
    if (this.control.statusChanges) {
      this.statusChanges = this.control.statusChanges.subscribe(() => this.updateError());
      this.updateError();
    } else {
      // Controls of signal forms have no streams and don't set this class, so effects follow their signals.
      const { injector } = this;
      effect(() => void this.field.classList.toggle('ng-untouched', !this.control?.touched), { injector });
      effect(() => this.updateError(), { injector });
    }
    // Errors wait until the field is left. Enter in a form that can't be sent would do nothing otherwise.
    (this.field as HTMLElement).addEventListener('keydown', (event) => {
      if (event.key === 'Enter' && this.field.tagName === 'INPUT' && !EventUtils.isComposing(event)) {
        this.field.classList.remove('ng-untouched');
      }
    });
  }

  private updateError(): void {
    const { errors, dirty } = this.control ?? {};
    const isShown = !!errors && !!dirty;
    this.field.classList.toggle('error', isShown);
    this.field.setAttribute('aria-invalid', String(isShown));
    this.describe(this.error, isShown);
    if (isShown) {
      this.error.textContent = fieldErrorMessage(errors, this.customErrorMessages());
      this.parent?.append(this.error);
    } else {
      this.error.remove();
    }
  }

  /** Connects the description and the error with the field for screen readers. */
  private describe(element: Element, isShown: boolean): void {
    const ids = new Set(this.field.getAttribute('aria-describedby')?.split(' '));
    if (isShown) {
      ids.add(element.id);
    } else {
      ids.delete(element.id);
    }
    if (ids.size) {
      this.field.setAttribute('aria-describedby', [...ids].join(' '));
    } else {
      this.field.removeAttribute('aria-describedby');
    }
  }
}
