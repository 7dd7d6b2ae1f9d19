import { Component, inject } from '@angular/core';

import { LibraryApi } from '@client/library/api/library-api';
import { OrgLibraryPanelComponent } from '@client/library/panel/org-library-panel.component';
import { OrgLibraryFacade } from '@client/library/state/org-library.facade';

import { SampleLibrary } from './sample-library';

/** The panel of the library with made-up files; `?width=600` makes it wider. */
@Component({
  selector: 'gallery-library',
  imports: [OrgLibraryPanelComponent],
  template: `<halvio-org-library-panel [style.width.px]="width" />`,
  styles: `
    halvio-org-library-panel {
      max-width: 100%;
      height: calc(100vh - 180px);
      margin: 8px 20px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-175);
    }
  `,
  host: { role: 'main' },
})
export class LibraryPage {
  protected readonly width = Number(new URLSearchParams(location.search).get('width') ?? 420);

  constructor() {
    // Dialogs open outside of this page, so its providers wouldn't reach them.
    Object.assign(inject(LibraryApi), new SampleLibrary());
    void inject(OrgLibraryFacade).openFolder(null);
  }
}
