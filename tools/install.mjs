/** What a script of package.json needs in a fresh clone; `--browser` = Chromium too. */
import { installChromium, installPackages } from './prepare.mjs';

installPackages();
if (process.argv.includes('--browser')) installChromium();
