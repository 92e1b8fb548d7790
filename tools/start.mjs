/** `npm start`: everything from a fresh clone to Vyn in the browser. */
import { existsSync } from 'node:fs';
import { build, installPackages, root } from './prepare.mjs';

installPackages();
try {
  build();
} catch (error) {
  // The builder has said what is wrong.
  if (!existsSync(`${root}dist/server/main.js`)) process.exit(error.status ?? 1);
  console.log('Vyn could not be built anew, for instance because the disk is full. It starts as it was built last.');
}
process.chdir(root);
await import('../dist/server/main.js');
