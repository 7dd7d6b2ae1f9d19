import { SpaceIcons } from './space-icons';

const KEYS = `
  home bookmark star lock confetti heart award phone twinkle bull-horn hipaa tooth health heart-health
  emergency beaker syringe atom germ bandage hospitals pill test-tube security health-and-safety dropper
  mask first-aid-kit pill-bottle stethoscope hospital-sign moon magic bone thumbs-up hand folder
  message-bubble apple flag billing savings bar-graph pie-chart person group headset briefcase lifebuoy
  lightbulb fire rocket lightning-bolt mountain crown diamond tree droplet leaf flower
`;

/** Keys that can't be derived from the name of their icon. */
const IRREGULAR: Readonly<Record<string, string>> = {
  award: 'Ribbon_Fill',
  'bull-horn': 'Bullhorn_Fill',
  hospitals: 'Hospital_Fill',
  'first-aid-kit': 'FirstAid_Fill',
  'message-bubble': 'Chat_Fill',
  'pie-chart': 'PieGraph_Fill',
  person: 'User_Fill',
  fire: 'Flame_Fill',
  'lightning-bolt': 'Lightning_Fill',
  droplet: 'Drop_Fill',
};

const nameOf = (key: string) => {
  const words = key.split('-').map((word) => word.charAt(0).toUpperCase() + word.slice(1));
  return IRREGULAR[key] ?? (key === 'hipaa' ? 'Hipaa' : `${words.join('')}_Fill`);
};

it('offers the 60 stored keys in the order of the pickers, each with its own pictogram', () => {
  const keys = KEYS.trim().split(/\s+/);
  expect([...SpaceIcons.keys()]).toEqual(keys);
  expect([...SpaceIcons.values()].map((icon) => /title="(\w+)"/.exec(icon)?.[1])).toEqual(keys.map(nameOf));
});
