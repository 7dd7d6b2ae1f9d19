import { expect, it } from 'vitest';

import { Artwork } from './drawing';
import { artwork } from './markup';
import { icons } from './table';

/** Where a drawing lies on its canvas: left, top, right, bottom. */
const EXTENTS: Readonly<Record<string, readonly [number, number, number, number]>> = {
  Status_Online: [8, 8, 16, 16],
  StatusGuest_Online: [7.5, 7.5, 16.5, 16.5],
  BadgeNumber_5: [7, 7, 17, 17],
  PriorityHigh_Fill: [2.25, 3, 21.75, 21],
  Time_Outline: [2, 2, 22, 22],
  Calendar_Fill: [3, 2, 21, 21],
  Plus: [4, 4, 20, 20],
  Subtract: [4, 11, 20, 13],
  Close_Small: [8, 8, 16, 16],
  Close_Medium: [6, 6, 18, 18],
  Close_Large: [4, 4, 20, 20],
  Check_Small: [6.65, 7.5, 17.35, 16.5],
  Check_Large: [4, 5, 20, 18.2],
  Chevron_Down: [4, 7.5, 20, 16.5],
  Chevron_Left: [7.5, 4, 16.5, 20],
  Chevron_Right: [7.5, 4, 16.5, 20],
  Navigate_Previous: [8.3, 6, 15.7, 18],
  Navigate_Next: [8.3, 6, 15.7, 18],
  DropdownArrow: [7, 9, 17, 15],
  Arrow_Left: [3, 3, 21, 21],
  ArrowSmall_Up: [5.25, 4.5, 18.75, 19.5],
  ArrowTiny_left: [5.4, 5.4, 18.6, 18.6],
  Overflow: [4.5, 10.5, 19.5, 13.5],
  Grab: [7, 4.5, 17, 19.5],
  Reset: [7.75, 2, 16.25, 22],
  FullScreen_Fill: [4, 4, 20, 20],
  SplitView_Outline: [2, 3, 22, 21],
  TitleBar_Minimize: [7, 11, 17, 12],
  TitleBar_Maximize: [7, 7, 17, 17],
  TitleBar_Close: [7, 7, 17, 17],
  Exclamation: [10.25, 3, 13.75, 19],
  Warning_Fill: [2, 2.5, 22, 20.5],
  Prohibit_Outline: [3, 3, 21, 21],
  Shield_Fill: [4, 3, 20, 21],
  Snooze480_Outline: [2, 2, 22, 22],
  DirectMessage_Fill: [2, 2, 22, 22],
  DirectMessageNew_Fill: [2, 2, 22, 22],
  Chat_Outline: [3, 3, 21, 21],
  SectionNew_Fill: [2, 5, 23, 23],
  Activity_Fill: [2, 2, 22, 22],
  ExternalConnection_Fill: [3, 4, 21, 20],
  MultipleOrganizations_Fill: [3, 3, 21, 21],
  User_Outline: [3, 3, 21, 21],
  UserAdd_Fill: [3, 3, 22, 22],
  Group_Outline: [2, 4.25, 22, 19.75],
  Guest_Fill: [2, 4, 22, 20],
  Crown_Duotone: [2, 4, 22, 20],
  Ribbon_Duotone: [5, 2, 19, 22],
  Mail_Duotone: [2, 4, 22, 20],
  Mobile_Fill: [6, 2, 18, 22],
  Globe_Fill: [2, 2, 22, 22],
  Audit_Fill: [4, 2, 20, 22],
  Mark: [0, 0, 148, 148],
  VideoCall_Fill: [3, 5, 21, 19],
  ShareScreen_Fill: [2, 2.5, 22, 21.5],
  ChangeView_Outline: [3, 4, 21, 20],
  CallRoom_Duotone: [2, 3.5, 22, 20.5],
  Play_Fill: [6, 3.9, 20, 20.1],
  Pause_Fill: [5, 4, 19, 20],
  FileTypes_PDF: [3, 0, 21, 24],
  Brand_Microsoft: [5.33, 5.33, 26.67, 26.67],
};

function extent(name: string): number[] {
  const { layers = [] }: Artwork = artwork(name, icons[name] ?? []);
  const boxes = layers.map(({ shape }) => shape.box());
  return [
    Math.min(...boxes.map(({ left }) => left)),
    Math.min(...boxes.map(({ top }) => top)),
    Math.max(...boxes.map(({ right }) => right)),
    Math.max(...boxes.map(({ bottom }) => bottom)),
  ];
}

it('gives icons that are shown side by side the sizes that were agreed', () => {
  const off = Object.entries(EXTENTS)
    .map(([name, wanted]) => ({
      name,
      wanted,
      found: extent(name).map((value) => Math.round(value * 100) / 100),
    }))
    .filter(({ wanted, found }) =>
      wanted.some((value, index) => Math.abs(value - (found[index] ?? NaN)) > 0.1),
    );
  expect(off).toEqual([]);
});
