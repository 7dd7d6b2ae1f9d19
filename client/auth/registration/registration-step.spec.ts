import { RegistrationStep, dotsOf, stepAfter } from './registration-step';

/** The steps in their order, each with its dot. */
function walk(isOrgRegistered: boolean): string[] {
  const steps: RegistrationStep[] = ['Welcome'];
  while (steps.at(-1) !== 'Login') {
    steps.push(stepAfter(steps.at(-1) ?? 'Login', isOrgRegistered));
  }
  return steps.map((step) => {
    const { current, count } = dotsOf(step, isOrgRegistered);
    return `${step} ${current}/${count}`;
  });
}

it('leads founders past the name of their org, and everybody else past four dots', () => {
  expect(walk(true)).toEqual([
    'Welcome 0/4',
    'SelectTheme 1/4',
    'EnterDetails 2/4',
    'Finished 3/4',
    'Login undefined/undefined',
  ]);
  expect(walk(false)).toEqual([
    'Welcome 0/5',
    'SelectTheme 1/5',
    'OrgInfo 2/5',
    'EnterDetails 3/5',
    'Finished 4/5',
    'Login undefined/undefined',
  ]);
});
