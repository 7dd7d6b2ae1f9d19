/*
 * Builds the tables of avatars that the page's template draws. Everything is computed once, when
 * the module loads: the lists of marks, sizes, colours and families are combined into `PARTS`, and
 * the page only hands that on. A part has a title and rows, and each `Look` in a row describes one
 * avatar.
 */
import { Component } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { Brand_Google, Icon } from '@client/ui-kit/icons';

/**
 * The SVG has to be encoded because the `#` of its first colour would otherwise start the fragment
 * and cut the picture off. The ending is added after the encoding, so it is a real fragment and
 * doesn't change the image.
 */
const photo =
  'data:image/svg+xml,' +
  encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80"><rect width="80" height="80" fill="#8fb8c9"/><circle cx="40" cy="32" r="15" fill="#f1d3bd"/><path d="M10 80a30 30 0 0 1 60 0" fill="#2f5566"/></svg>',
  ) +
  '#?v=1';

interface Look {
  readonly name?: string;
  readonly size?: string;
  readonly src?: string;
  readonly color?: number;
  readonly isLoading?: boolean;
  readonly isDeleted?: boolean;
  readonly icon?: Icon;
  readonly squircle?: boolean;
  readonly zibFamily?: string;
  readonly online?: boolean;
  readonly snoozed?: boolean;
  readonly isGuest?: boolean;
  readonly numberBadge?: number;
  readonly showConnectionIcon?: boolean;
}

/**
 * The first look has no mark at all. Leaving `online` out is a case of its own beside `true` and
 * `false`.
 */
const MARKS: readonly Look[] = [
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
];
const SIZES = ['small', 'medium', 'large', 'x-large', 'jumbo', 'huge', 'upload-preview'];
const SCHEMES = [1, 2, 3, 4, 5, 6, 7, 8];
const FAMILIES = 'magpie oriole jay mallard goldfinch flamingo kingfisher martin unknown'.split(' ');

interface Part {
  readonly title: string;
  readonly rows: readonly (readonly Look[])[];
  readonly isStacked?: boolean;
}

/**
 * The first part crosses both lists, a row for each size: 7 sizes with 11 marks make 77 avatars.
 * In the row of colours the even ones, 2, 4, 6 and 8, are online.
 */
const PARTS: readonly Part[] = [
  {
    title: 'Marks and sizes',
    rows: SIZES.map((size) => MARKS.map((mark) => ({ ...mark, size, src: photo }))),
  },
  {
    title: 'Pictures',
    rows: [
      SCHEMES.map((color) => ({ name: 'Lars Winther', color, online: color % 2 === 0 })),
      [
        { name: '𝒜da' },
        { name: '', isLoading: true },
        { name: 'Somebody who left', isDeleted: true, online: false },
        { name: 'Search bot', icon: Brand_Google },
        { name: 'Northwind Labs', squircle: true, color: 3 },
      ],
    ],
  },
  {
    title: 'The bot persona',
    rows: [FAMILIES.map((zibFamily) => ({ name: zibFamily, size: 'huge', zibFamily }))],
  },
  {
    title: 'Stacked',
    rows: ['small', 'medium', 'x-large'].map((size) => [3, 5, 8].map((color) => ({ size, color }))),
    isStacked: true,
  },
];

/** Avatars in every state and size. */
@Component({
  selector: 'gallery-people',
  imports: [AvatarComponent],
  templateUrl: './people.page.html',
  styleUrl: '../gallery-page.scss',
})
export class PeoplePage {
  protected readonly parts = PARTS;
}
