/*
 * Checks rules of the source tree that the type checker does not cover. One test has the linter
 * judge sample files built from a table of forbidden imports, the other compares the paths of the
 * real modules. Both use relative paths, so they need the repository root as working directory.
 */
import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/** Imports that the house forbids, by who might write them. */
const FORBIDDEN: Record<string, string[]> = {
  'app/frontend/components/any.ts': ['../../../host/phone', '../../../server/app', 'react-native-web', 'react-dom'],
  'app/frontend/lib/any.ts': ['../../../host/phone', '../../../server/app', 'react-native-web', 'react-dom/client'],
  'app/frontend/state/any.ts': ['#/components/views/Puck/entries', '../../../server/app'],
  'app/frontend/native-package/any.ts': ['#/lib/api', '../state/drawingStore', '../../../host/phone', 'react-dom'],
  'app/frontend/styling/any.ts': ['#/components/ui/Text', '../../../apparatus/draw'],
  'host/any.ts': ['#/state/drawingStore', '../app/frontend/state/drawingStore', '#/lib/api', '../server/app'],
  'server/any.ts': ['#/components/ui/Text', '../app/frontend/lib/api', '../host/phone'],
  'apparatus/any.ts': ['#/native-package', '../app/frontend/lib/api', '../host/phone'],
};

test('the linter refuses each import that leads out of its room', () => {
  const house = mkdtempSync(join(tmpdir(), 'vyn-walls-'));
  onTestFinished(() => rmSync(house, { recursive: true }));
  copyFileSync('biome.json', join(house, 'biome.json'));
  for (const [file, imports] of Object.entries(FORBIDDEN)) {
    mkdirSync(join(house, dirname(file)), { recursive: true });
    // One import a line, so that a reported line number leads back to its entry in the table.
    writeFileSync(join(house, file), imports.map((from) => `export * from '${from}';\n`).join(''));
  }
  const program = resolve('node_modules/@biomejs/biome/bin/biome');
  const args = [program, 'lint', '--vcs-enabled=false', '--only=noRestrictedImports', '--reporter=github', '.'];
  const { stdout } = spawnSync(process.execPath, args, { cwd: house, encoding: 'utf8' });

  const refused: Record<string, string[]> = {};
  for (const [, file, line] of stdout.matchAll(/noRestrictedImports,file=(.*?),line=(\d+)/g)) {
    // The reported path may have more in front, hence `endsWith`; no key is the end of another.
    const name = Object.keys(FORBIDDEN).find((each) => file.endsWith(each))!;
    refused[name] = [...(refused[name] ?? []), FORBIDDEN[name][Number(line) - 1]];
  }
  // An import that is let through, or reported twice, breaks the equality.
  expect(refused).toEqual(FORBIDDEN);
});

test('no two modules are told apart by capital letters alone, which many disks ignore', () => {
  const modules = ['app', 'apparatus', 'host', 'server'].flatMap((room) =>
    readdirSync(room, { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.tsx?$/.test(file))
      .map((file) => join(room, file).replace(/\.tsx?$/, '')),
  );
  const names = modules.map((name) => name.toLowerCase());
  // `indexOf` gives the first of equal names: with `app/Text` at 0 and `app/text` at 1, the second
  // finds 0 and is listed.
  expect(modules.filter((_, at) => names.indexOf(names[at]!) !== at)).toEqual([]);
});
