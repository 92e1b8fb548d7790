import type { TestProject } from 'vitest/node';
import { startServer } from '../tools/startServer.mjs';

declare module 'vitest' {
  export interface ProvidedContext {
    address: string;
  }
}

/** One server for all stories that leave it alone. */
export default async function setup(project: TestProject) {
  const { address, stop } = await startServer();
  project.provide('address', address);
  return stop;
}
