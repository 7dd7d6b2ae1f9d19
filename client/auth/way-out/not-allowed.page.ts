import { Component } from '@angular/core';

import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { WayOutComponent } from './way-out.component';

/** Shown to people who don't have the permission for a page. */
@Component({
  selector: 'app-insecure',
  imports: [AuthIntroComponent, AuthWrapperComponent, FocusOnShowDirective, WayOutComponent],
  template: `
    <halvio-auth-wrapper>
      <div class="view">
        <halvio-auth-intro
          heading="You are not allowed to access this resource."
          tabindex="-1"
          vynFocusOnShow
        />
        <halvio-way-out />
      </div>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class NotAllowedPage {}
