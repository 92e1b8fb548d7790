import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type UserConfig } from 'vite';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

// Browser forms of React Native libraries end in .web.*; the optimizer needs the same list.
const extensions = ['.web.tsx', '.web.ts', '.web.js', '.mjs', '.js', '.mts', '.ts', '.jsx', '.tsx', '.json'];

/** What the app, the browser tests and the benchmark share. */
export const shared = {
  resolve: {
    alias: [
      { find: /^react-native$/, replacement: here('./host/react-native.ts') },
      { find: /^#\//, replacement: here('./app/frontend/') },
    ],
    extensions,
  },
  define: { __DEV__: JSON.stringify(process.env.NODE_ENV !== 'production') },
  // react-native stays outside the optimized bundles, so that the page holds one copy of host/react-native.ts.
  optimizeDeps: {
    include: ['react-native-web', 'react-native-svg', 'react-native-safe-area-context', 'lucide-react-native'],
    rolldownOptions: { external: ['react-native'], resolve: { extensions } },
  },
} satisfies UserConfig;

export default defineConfig({
  ...shared,
  root: here('./host'),
  plugins: [react()],
  build: { outDir: here('./dist/web'), emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 4000 },
});
