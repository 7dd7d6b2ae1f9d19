import { Component } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { Brand_Google } from '@client/ui-kit/icons';

const photo =
  'data:image/svg+xml,' +
  encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80"><rect width="80" height="80" fill="#8fb8c9"/><circle cx="40" cy="32" r="15" fill="#f1d3bd"/><path d="M10 80a30 30 0 0 1 60 0" fill="#2f5566"/></svg>',
  ) +
  '#?v=1';

/** Avatars in every state and size. */
@Component({
  selector: 'gallery-people',
  imports: [AvatarComponent],
  templateUrl: './people.page.html',
  styleUrl: './gallery-page.scss',
})
export class PeoplePage {
  protected readonly icons = { Brand_Google };
  protected readonly photo = photo;
  protected readonly sizes = ['small', 'medium', 'large', 'x-large', 'jumbo', 'huge', 'upload-preview'];
  protected readonly schemes = [1, 2, 3, 4, 5, 6, 7, 8];
  protected readonly families = [
    'magpie',
    'oriole',
    'jay',
    'mallard',
    'goldfinch',
    'flamingo',
    'kingfisher',
    'martin',
    'unknown',
  ];
  protected readonly marks = [
    {},
    { online: true },
    { online: false },
    { online: true, snoozed: true },
    { online: false, snoozed: true },
    { online: true, isGuest: true },
    { online: false, isGuest: true },
    { online: true, snoozed: true, isGuest: true },
    { numberBadge: 3 },
    { numberBadge: 12 },
    { showConnectionIcon: true },
  ] as {
    online?: boolean;
    snoozed?: boolean;
    isGuest?: boolean;
    numberBadge?: number;
    showConnectionIcon?: boolean;
  }[];
}
