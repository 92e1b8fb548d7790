/** `npm start`: everything from a fresh clone to Vyn in the browser. */
import { build, installPackages, root } from './prepare.mjs';

installPackages();
build();
process.chdir(root);
await import('../dist/server/main.js');
