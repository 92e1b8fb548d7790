/*
 * Runs the start script in a throwaway folder where the build is bound to fail, once before any
 * built server exists there and once after. The second run differs only by the
 * `dist/server/main.js` written in between, so the order of the steps matters.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

test('when a build fails, Vyn starts as it was built last, and ends without a stack trace when it never was', () => {
  const house = mkdtempSync(join(tmpdir(), 'vyn-start-'));
  onTestFinished(() => rmSync(house, { recursive: true }));
  const write = (file: string, text: string) => {
    mkdirSync(join(house, dirname(file)), { recursive: true });
    writeFileSync(join(house, file), text);
  };
  const start = () => spawnSync(process.execPath, ['tools/start.mjs'], { cwd: house, encoding: 'utf8' });
  for (const file of ['start.mjs', 'prepare.mjs', 'chromium.mjs']) cpSync(`tools/${file}`, join(house, 'tools', file));
  write('package-lock.json', '');
  write('node_modules/.package-lock.json', '');
  // Takes the place of the real bundler: it leaves a half-made `dist/next` behind and exits with
  // 3.
  write(
    'node_modules/vite/bin/vite.js',
    `const { mkdirSync } = require('node:fs');
    mkdirSync('dist/next/web', { recursive: true });
    console.error('No space left');
    process.exit(3);`,
  );
  // The exact match on stderr rules out a stack trace, and the 3 must come through as the exit
  // status.
  expect(start()).toMatchObject({ status: 3, stderr: 'No space left\n' });
  write('dist/server/main.js', 'console.log("The former one")');
  expect(start()).toMatchObject({ status: 0, stdout: expect.stringContaining('The former one') });
  expect(existsSync(join(house, 'dist/next'))).toBe(false);
});
