/** Which server works on a data folder: two would write over each other's changes. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';

const noteIn = (folder: string) => join(folder, 'running.json');
export const addressOf = (port: number) => `http://localhost:${port}`;

/** Where another server runs on this folder. One that crashed left its note, but neither its process nor its port. */
export async function runningOn(folder: string): Promise<string | null> {
  try {
    const { pid, port } = JSON.parse(readFileSync(noteIn(folder), 'utf8'));
    process.kill(pid, 0);
    // A development server that starts again is no other one.
    return pid !== process.pid && (await isTaken(port)) ? addressOf(port) : null;
  } catch {
    // No note, or nobody behind it.
    return null;
  }
}

export function noteRunning(folder: string, port: number) {
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(noteIn(folder), JSON.stringify({ pid: process.pid, port }));
  } catch {
    // Where nothing can be written, no two servers can write; the store tells of it.
  }
}

const isTaken = (port: number) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(port, 'localhost', () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('error', () => resolve(false));
  });

/** Whether Vyn's server answers there. */
export async function isVyn(address: string): Promise<boolean> {
  try {
    const reply = await fetch(`${address}/config`, { signal: AbortSignal.timeout(2000) });
    const { success, data } = await reply.json();
    return success === true && typeof data.config === 'object';
  } catch {
    return false;
  }
}
