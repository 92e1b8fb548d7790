/** The built app and its server, as `npm start` runs them. */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface RunningServer {
  address: string;
  /** The folder of what it stores. */
  data: string;
  /** Ends the server and starts it again, at the same address and with what it has stored. "SIGKILL" gives no warning. */
  restart(signal?: 'SIGKILL'): Promise<void>;
  stop(): Promise<void>;
}

/** On a free port and with data of its own. */
export async function startServer(): Promise<RunningServer> {
  const data = mkdtempSync(join(tmpdir(), 'vyn-journeys-'));
  const start = (port: string) =>
    spawn(process.execPath, ['dist/server/main.js'], {
      env: { ...process.env, PORT: port, VYN_DATA: data },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
  let server = start('0');
  const address = await addressOf(server);
  const end = async (signal?: 'SIGKILL') => {
    server.kill(signal);
    // It still tidies up.
    await once(server, 'exit');
  };
  return {
    address,
    data,
    async restart(signal) {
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
