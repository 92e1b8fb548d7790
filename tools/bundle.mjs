/**
 * Bundles the app for Android with Metro and compiles it with Hermes: proof that the sources are plain React Native.
 * Given another folder, writes the script there and leaves it as it is, for tests.
 */
import { mkdirSync, statSync } from 'node:fs';
import { root, run, runTool } from './prepare.mjs';

const SHIPPED = 'dist/phone';
const [folder = SHIPPED] = process.argv.slice(2);

mkdirSync(`${root}${folder}/assets`, { recursive: true });
runTool('@react-native-community/cli/build/bin.js', [
  'bundle',
  '--platform=android',
  '--dev=false',
  '--minify=false',
  '--entry-file=app/frontend/index.ts',
  `--bundle-output=${folder}/vyn.js`,
  `--assets-dest=${folder}/assets`,
]);

if (folder === SHIPPED) {
  const hermes = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform];
  const [script, compiled] = [`${folder}/vyn.js`, `${folder}/vyn.hbc`];
  run(`node_modules/hermes-compiler/hermesc/${hermes}/hermesc`, ['-emit-binary', '-O', '-w', '-out', compiled, script]);
  console.log(`Phone bundle: ${compiled}, ${Math.round(statSync(root + compiled).size / 1024)} KiB`);
}
