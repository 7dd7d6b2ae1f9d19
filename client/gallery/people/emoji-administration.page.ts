import { Component, inject } from '@angular/core';

import { OrgCustomEmojisComponent } from '@client/admin/emojis/org-custom-emojis.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';

/** The page where the signed-in org looks after its emoji, in a frame like that of a panel. */
@Component({
  selector: 'gallery-emoji-administration',
  imports: [OrgCustomEmojisComponent],
  template: `
    <main>
      <h1 class="visually-hidden">Emoji administration</h1>
      <halvio-org-custom-emojis [rightSideBuffer]="20" />
    </main>
  `,
  styles: `
    main {
      box-sizing: border-box;
      max-width: 800px;
      height: calc(100dvh - 100px);
      margin: auto;
      padding: 20px;
    }
  `,
})
export class EmojiAdministrationPage {
  constructor() {
    // In the client the shell does this.
    void inject(OrgsFacade).loadOrgs();
  }
}
