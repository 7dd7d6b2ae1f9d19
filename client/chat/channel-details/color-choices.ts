import { SpaceIcons } from '@client/orgs/space-icons';
import { GridChoice } from '@client/ui-kit/choice-grid/choice-grid.component';
import { Circle_Fill } from '@client/ui-kit/icons';
import { PresetColorNames } from '@client/ui-kit/theme/preset-color-names';

/** The colours of channels and spaces. */
export const COLOR_CHOICES: readonly GridChoice<number>[] = PresetColorNames.map((label, value) => ({
  value,
  label,
  icon: Circle_Fill,
  color: value,
  pw: `color-${value}`,
}));

/** The pictograms of spaces and user groups, drawn in one colour. */
export const iconChoices = (color: number): readonly GridChoice<string>[] =>
  [...SpaceIcons].map(([value, icon]) => ({ value, label: value, icon, color }));
