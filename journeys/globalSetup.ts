import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  export interface ProvidedContext {
    address: string;
  }
}

/** Starts the built app and its server as `npm start` does, on a free port and with data of its own. */
export default async function setup(project: TestProject) {
  const data = mkdtempSync(join(tmpdir(), 'vyn-journeys-'));
  const server = spawn(process.execPath, ['dist/server/main.js'], {
    env: { ...process.env, PORT: '0', VYN_DATA: data },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  project.provide('address', await addressOf(server));
  return async () => {
    server.kill();
    // It still writes its data.
    await once(server, 'exit');
    rmSync(data, { recursive: true, force: true });
  };
}

function addressOf(server: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let text = '';
    server.stdout!.on('data', (chunk) => {
      text += chunk;
      const address = text.match(/http:\/\/\S+/);
      if (address) resolve(address[0].replace(/\/$/, ''));
    });
    server.on('exit', (code) => reject(new Error(`The server ended with ${code}: ${text}`)));
  });
}
