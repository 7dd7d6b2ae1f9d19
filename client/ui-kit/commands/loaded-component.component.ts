import { NgComponentOutlet } from '@angular/common';
import { Component, Type, computed, effect, inject, input, signal, untracked } from '@angular/core';

import { AppVersionService } from '@client/core/logging/app-version.service';

import { ButtonComponent } from '../button/button.component';

export type LoadComponent = () => Promise<Type<unknown>>;

/** Components that have been loaded, so that they show at once the next time. */
const arrived = new WeakMap<LoadComponent, Type<unknown>>();

/** Loads a component when it is first needed, and shows it. Its content stands there until then. */
@Component({
  selector: 'vyn-loaded-component',
  imports: [ButtonComponent, NgComponentOutlet],
  template: `
    @if (component(); as component) {
      <ng-container *ngComponentOutlet="component; inputs: inputs()" />
    } @else if (hasFailed()) {
      <p role="alert">
        @if (isOutdated()) {
          Only the new version of Halvio can show this.
          <button class="vyn-button vyn-secondary small-button" (click)="refresh()">Refresh</button>
        } @else {
          This couldn't be loaded.
          <button class="vyn-button vyn-secondary small-button" (click)="start(load())">Try again</button>
        }
      </p>
    } @else {
      <ng-content />
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    p {
      display: flex;
      gap: 12px;
      align-items: center;
      justify-content: center;
      padding: 12px;
      color: var(--color-text-secondary);
    }
  `,
  host: { '(window:online)': 'hasFailed() && start(load())' },
})
export class LoadedComponentComponent {
  readonly load = input.required<LoadComponent>();
  readonly inputs = input<Record<string, unknown>>({});

  /** Whether the site has a newer client, and no longer the rest of this one. */
  protected readonly isOutdated = inject(AppVersionService).hasNewVersion;
  private readonly latest = signal<LoadComponent | undefined>(undefined);
  private readonly failed = signal<LoadComponent | undefined>(undefined);
  protected readonly component = computed(() => {
    // `arrived` is no signal: reading this one runs the computation again when a component has been loaded.
    this.latest();
    return arrived.get(this.load());
  });
  protected readonly hasFailed = computed(() => this.failed() === this.load());

  constructor() {
    effect(() => {
      const load = this.load();
      if (!arrived.has(load)) {
        untracked(() => this.start(load));
      }
    });
  }

  protected refresh(): void {
    location.reload();
  }

  protected start(load: LoadComponent): void {
    this.failed.set(undefined);
    load().then(
      (component) => {
        arrived.set(load, component);
        this.latest.set(load);
      },
      () => this.failed.set(load),
    );
  }
}
