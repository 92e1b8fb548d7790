/** The built app and its server, as `npm start` runs them: for tests, measurements and pictures. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { root } from './prepare.mjs';

/** On a free port, and with data of its own in the folder `data`. */
export async function startServer() {
  const data = mkdtempSync(join(tmpdir(), 'vyn-server-'));
  const start = (port) =>
    spawn(process.execPath, ['dist/server/main.js'], {
      cwd: root,
      env: { ...process.env, PORT: port, VYN_DATA: data },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
  let server = start('0');
  const address = await addressOf(server);
  const end = async (signal) => {
    server.kill(signal);
    // It still tidies up.
    await once(server, 'exit');
  };
  return {
    address,
    data,
    /** Ends it and starts it again, at the same address and with what it has stored. "SIGKILL" gives no warning. */
    async restart(signal = 'SIGTERM') {
      await end(signal);
      server = start(new URL(address).port);
      await addressOf(server);
    },
    async stop() {
      await end();
      rmSync(data, { recursive: true, force: true });
    },
  };
}

function addressOf(server) {
  return new Promise((resolve, reject) => {
    let text = '';
    server.stdout.on('data', (chunk) => {
      text += chunk;
      const address = text.match(/http:\/\/\S+/);
      if (address) resolve(address[0].replace(/\/$/, ''));
    });
    server.on('exit', (code) => reject(new Error(`The server ended with ${code}: ${text}`)));
  });
}
