/** Bundles the app for Android with Metro and compiles it with Hermes: proof that the sources are plain React Native. */
import { mkdirSync, statSync } from 'node:fs';
import { root, run, runTool } from './prepare.mjs';

const hermes = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform];

mkdirSync(`${root}dist/phone/assets`, { recursive: true });
runTool('@react-native-community/cli/build/bin.js', [
  'bundle',
  '--platform=android',
  '--dev=false',
  '--minify=false',
  '--entry-file=app/frontend/index.ts',
  '--bundle-output=dist/phone/vyn.js',
  '--assets-dest=dist/phone/assets',
]);
run(`node_modules/hermes-compiler/hermesc/${hermes}/hermesc`, [
  '-emit-binary',
  '-O',
  '-w',
  '-out',
  'dist/phone/vyn.hbc',
  'dist/phone/vyn.js',
]);
console.log(`Phone bundle: dist/phone/vyn.hbc, ${Math.round(statSync(`${root}dist/phone/vyn.hbc`).size / 1024)} KiB`);
