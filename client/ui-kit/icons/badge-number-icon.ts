import { BadgeNumber_1 } from './generated/BadgeNumber_1';
import { BadgeNumber_2 } from './generated/BadgeNumber_2';
import { BadgeNumber_3 } from './generated/BadgeNumber_3';
import { BadgeNumber_4 } from './generated/BadgeNumber_4';
import { BadgeNumber_5 } from './generated/BadgeNumber_5';
import { BadgeNumber_6 } from './generated/BadgeNumber_6';
import { BadgeNumber_7 } from './generated/BadgeNumber_7';
import { BadgeNumber_8 } from './generated/BadgeNumber_8';
import { BadgeNumber_9 } from './generated/BadgeNumber_9';
import { BadgeNumber_9plus } from './generated/BadgeNumber_9plus';
import { Icon } from './icon';

const ICONS = [
  BadgeNumber_1,
  BadgeNumber_2,
  BadgeNumber_3,
  BadgeNumber_4,
  BadgeNumber_5,
  BadgeNumber_6,
  BadgeNumber_7,
  BadgeNumber_8,
  BadgeNumber_9,
];

/** The icon that counts from 1 to 9, and "9+" for the rest. */
export function badgeNumberIcon(count: number): Icon {
  return ICONS[count - 1] ?? BadgeNumber_9plus;
}
