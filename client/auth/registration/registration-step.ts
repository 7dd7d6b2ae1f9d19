import { textEnum, TextOf } from '@common/protocol/text-enum';

export const RegistrationStep = textEnum(
  'Loading',
  'Welcome',
  'SelectTheme',
  'OrgInfo',
  'EnterDetails',
  'Finished',
  'Login',
);
export type RegistrationStep = TextOf<typeof RegistrationStep>;

const ORDER: readonly RegistrationStep[] = [
  RegistrationStep.Welcome,
  RegistrationStep.SelectTheme,
  RegistrationStep.OrgInfo,
  RegistrationStep.EnterDetails,
  RegistrationStep.Finished,
  RegistrationStep.Login,
];

/** The steps of a registration. Only a founder names the org. */
const stepsOf = (isOrgRegistered: boolean) =>
  ORDER.filter((step) => step !== RegistrationStep.OrgInfo || !isOrgRegistered);

export function stepAfter(step: RegistrationStep, isOrgRegistered: boolean): RegistrationStep {
  const steps = stepsOf(isOrgRegistered);
  return steps[steps.indexOf(step) + 1] ?? step;
}

/** The dots below the wizard. There are none before it begins and at the sign-in that follows. */
export function dotsOf(step: RegistrationStep, isOrgRegistered: boolean) {
  const steps = stepsOf(isOrgRegistered).slice(0, -1);
  const current = steps.indexOf(step);
  return current < 0 ? {} : { count: steps.length, current };
}
