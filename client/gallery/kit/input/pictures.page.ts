import { Component } from '@angular/core';

import { PictureEdit } from '@client/ui-kit/cropper/picture-edit';
import { PictureSlotComponent } from '@client/ui-kit/cropper/picture-slot.component';

/** Pictures that people choose and crop. Here they are kept in the page only. */
@Component({
  selector: 'gallery-pictures',
  imports: [PictureSlotComponent],
  template: `
    <h1>Pictures</h1>
    <section>
      <h2>Of a person</h2>
      <vyn-picture-slot name="your photo" [edit]="photo" [isRound]="true" />
    </section>
    <section>
      <h2>Of an organization</h2>
      <vyn-picture-slot name="the logo" [edit]="logo" />
    </section>
  `,
  styleUrl: '../../examples.scss',
  host: { role: 'main' },
})
export class PicturesPage {
  protected readonly photo = inMemory();
  protected readonly logo = inMemory();
}

const inMemory = () => new PictureEdit({ upload: () => Promise.resolve(), remove: () => Promise.resolve() });
