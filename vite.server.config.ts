import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The local server, bundled for Node.js. `build` in tools/prepare.mjs puts it in its place. */
export default defineConfig({
  resolve: { alias: [{ find: /^#\//, replacement: here('./app/frontend/') }] },
  build: { ssr: here('./server/main.ts'), outDir: here('./dist/next/server'), emptyOutDir: true, target: 'node20' },
});
