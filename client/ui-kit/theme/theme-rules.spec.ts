import {
  StyleRuleSnapshot,
  extractPalette,
  extractThemeVariables,
  extractThemes,
  unquote,
} from './theme-rules';

function rule(selectorText: string, declarations: Record<string, string>): StyleRuleSnapshot {
  return {
    selectorText,
    declarations: Object.entries(declarations).map(([name, value]) => ({ name, value })),
  };
}

const SHEET = [
  rule('.theme-base-light, .sunshine, .jay-light .theme-light', {
    '--color-surface-background': '#f5f5f4',
    '--color-text-primary': '#2b2b28',
    '--brand-text': '#1c5800',
  }),
  rule('.theme-base-dark, .jay-dark', { '--color-surface-background': '#161613', '--a': '1' }),
  rule('.sunshine .theme-light, .sunshine', {
    '--theme-label': "'Magpie (default)'",
    '--theme-family': '"magpie"',
  }),
  rule('.jay-light', {
    '--theme-label': "'Jay'",
    '--theme-swatch': "'#0799e3'",
    '--theme-family': "'jay'",
    '--color-text-primary': ' #09173a ',
  }),
  rule('.jay-dark', { '--theme-label': "'Jay'", '--theme-mode': "'dark'", color: 'red' }),
  rule('body.extra', { '--theme-label': "'An element joined to a class'" }),
  rule('.blank', { '--theme-label': "' '" }),
  rule('.plain', { color: 'red' }),
];

describe('theme rules', () => {
  it('finds each labelled theme, with the base of its mode for what it lacks', () => {
    expect(extractThemes(SHEET)).toEqual([
      {
        id: 'sunshine',
        name: 'Magpie (default)',
        mainColor: '#f5f5f4',
        swatchColor: '#f5f5f4',
        family: 'magpie',
        mode: 'light',
      },
      {
        id: 'jay-light',
        name: 'Jay',
        mainColor: '#f5f5f4',
        swatchColor: '#0799e3',
        family: 'jay',
        mode: 'light',
      },
      {
        id: 'jay-dark',
        name: 'Jay',
        mainColor: '#161613',
        swatchColor: '#161613',
        family: 'jay-dark',
        mode: 'dark',
      },
    ]);
  });

  it('lists what a theme leaves to its base first, then its own variables', () => {
    expect(extractThemeVariables(SHEET, 'jay-light')).toEqual([
      { cssVar: '--color-surface-background', value: '#f5f5f4' },
      { cssVar: '--brand-text', value: '#1c5800' },
      { cssVar: '--color-text-primary', value: '#09173a' },
    ]);
    for (const id of ['theme-base-light', 'plain', 'unknown']) {
      expect(extractThemeVariables(SHEET, id)).toEqual([]);
    }
  });

  it('reads the palette from rules of their own, the first for each name', () => {
    expect(
      extractPalette([
        rule('.bg-color-B300', { 'background-color': ' #0799e3 ' }),
        rule('.bg-color-B300', { 'background-color': 'red' }),
        rule('.bg-color-R000', { 'background-color': 'snow' }),
        rule('.bg-color-', { 'background-color': 'red' }),
        rule('.card .bg-color-G300', { 'background-color': 'red' }),
        rule('.bg-color-Y300', { color: 'red' }),
      ]),
    ).toEqual([
      { name: 'B300', hex: '#0799e3' },
      { name: 'R000', hex: 'snow' },
    ]);
  });

  it('drops only quotes that match', () => {
    const cases = { "'Jay'": 'Jay', ' "Jay" ': 'Jay', '\'Jay"': '\'Jay"', "'": "'", "''": '' };
    for (const [text, bare] of Object.entries(cases)) {
      expect(unquote(text)).toBe(bare);
    }
  });
});
