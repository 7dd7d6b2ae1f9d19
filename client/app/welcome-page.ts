import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';

/** A card for whoever arrives without knowing where to go. */
@Component({
  selector: 'app-insecure',
  imports: [RouterLink],
  template: `
    <main>
      <h1>Welcome to Halvio</h1>
      <h2>Home Page</h2>
      <p>You should be able to see this if you're NOT logged, and even if you ARE logged in.</p>
      <a routerLink="..">Go To Halvio</a>
    </main>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      min-height: 100%;
      padding: 24px;
    }
  `,
})
export class WelcomePage {}
