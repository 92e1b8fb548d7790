/** What every command needs before it can do its work. Uses nothing but Node.js itself. */
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { findChromium } from './chromium.mjs';

export const root = fileURLToPath(new URL('..', import.meta.url));

export function run(command, args, env = {}) {
  execFileSync(command, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } });
}

/** Runs a program of node_modules. */
export function runTool(name, args, env) {
  run(process.execPath, [`node_modules/${name}`, ...args], env);
}

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const marker = `${root}node_modules/.package-lock.json`;
  if (existsSync(marker) && statSync(marker).mtimeMs >= statSync(`${root}package-lock.json`).mtimeMs) return;
  console.log('Installing packages …');
  const npm = process.env.npm_execpath;
  const args = ['ci', '--no-audit', '--no-fund'];
  if (npm) run(process.execPath, [npm, ...args]);
  else execFileSync('npm', args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' });
}

/** Builds the page and the local server. They take their places once they are whole: Vyn may be running there. */
export function build() {
  // Whoever builds may itself run as something else.
  const env = { NODE_ENV: 'production' };
  const [next, last] = [`${root}dist/next/`, `${root}dist/last/`];
  try {
    runTool('vite/bin/vite.js', ['build', '--logLevel', 'warn'], env);
    runTool('vite/bin/vite.js', ['build', '--config', 'vite.server.config.ts', '--logLevel', 'warn'], env);
  } catch (error) {
    // A part of a build would take the last room on a full disk.
    rmSync(next, { recursive: true, force: true });
    throw error;
  }
  rmSync(last, { recursive: true, force: true });
  mkdirSync(last);
  for (const part of ['web', 'server']) {
    if (existsSync(`${root}dist/${part}`)) renameSync(`${root}dist/${part}`, last + part);
    renameSync(next + part, `${root}dist/${part}`);
  }
  for (const done of [next, last]) rmSync(done, { recursive: true });
}

/** The browser tests need a Chromium: take the machine's, else its package manager's where that is allowed. */
export function installChromium() {
  if (findChromium()) return;
  if (process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …');
    spawnSync('apt-get', ['update'], { stdio: 'ignore' });
    spawnSync('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'], {
      stdio: ['ignore', 'ignore', 'inherit'],
    });
    if (findChromium()) return;
  }
  console.error('The tests need Chromium: install it, or name one in CHROMIUM_PATH.');
  process.exit(1);
}
