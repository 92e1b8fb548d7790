/** `npm test`: installs what the tests need, then lint, types and every test. */
import { build, installChromium, installPackages, runTool } from './prepare.mjs';

installPackages();
installChromium();
try {
  runTool('@biomejs/biome/bin/biome', ['check', '.']);
  runTool('typescript/bin/tsc', ['-p', '.']);
  build();
  runTool('vitest/vitest.mjs', ['run', ...process.argv.slice(2)]);
} catch (error) {
  // The tool has said what is wrong.
  process.exit(error.status ?? 1);
}
