// Builds the scripts for other sites into the built client, which serves them. They are classic scripts, because
// modules don't know their own address.
import { build } from 'esbuild';

const common = {
  outdir: 'dist/client/browser/assets/sdk',
  bundle: true,
  minify: true,
  format: 'iife',
  target: 'es2022',
  tsconfig: 'tsconfig.base.json',
  logLevel: 'warning',
};
await Promise.all([
  build({ ...common, entryPoints: ['embed/embed.ts'] }),
  build({ ...common, entryPoints: ['embed/index.ts'], globalName: 'HalvioEmbed' }),
]);
