import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** The page for people who arrive without a target. */
@Component({
  selector: 'app-insecure',
  imports: [ButtonComponent, RouterLink],
  template: `
    <main>
      <h1>Welcome to Halvio</h1>
      <h2>Home Page</h2>
      <p>You should be able to see this if you're NOT logged, and even if you ARE logged in.</p>
      <a class="vyn-button vyn-primary large-button" routerLink="..">Go To Halvio</a>
    </main>
  `,
  styleUrl: './plain-page.scss',
})
export class WelcomePage {}
