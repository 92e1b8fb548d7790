import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin, type UserConfig } from 'vite';
import { vynServer } from './server/vitePlugin.ts';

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
  define: {
    __DEV__: JSON.stringify(process.env.NODE_ENV !== 'production'),
    // The page's own address is the app server's too.
    'process.env.VYN_API_BASE_URL': 'globalThis.location?.origin',
    'process.env.VYN_WEB_APP_URL': 'globalThis.location?.origin',
    'process.env.VYN_GOOGLE_ANDROID_CLIENT_ID': JSON.stringify('vyn-in-the-browser'),
  },
  // react-native stays outside the optimized bundles, so that the page holds one copy of host/react-native.ts.
  optimizeDeps: {
    include: [
      '@legendapp/list/react-native',
      '@microsoft/signalr',
      'fflate',
      'idb-keyval',
      'livekit-client',
      'lottie-web/build/player/lottie_light',
      'react-native-web',
      'react-native-svg',
      'react-native-safe-area-context',
    ],
    // Icons come one by one from files that need no bundling; each new one would else start a new bundle.
    exclude: ['lucide-react-native'],
    rolldownOptions: { external: ['react-native'], resolve: { extensions } },
  },
} satisfies UserConfig;

/** The app's script is on its way while the phone starts, and runs once that has. */
const fetchAppEarly: Plugin = {
  name: 'vyn-fetch-app-early',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {} }) {
      const app = Object.values(bundle).find(({ name }) => name === 'app');
      return app && [{ tag: 'link', attrs: { rel: 'modulepreload', crossorigin: true, href: `/${app.fileName}` } }];
    },
  },
};

/**
 * Firefox and older Safaris never ask again for a script that was once out of reach: the next try goes to another address,
 * and what came from there stays the one copy.
 */
const importAgain: Plugin = {
  name: 'vyn-import-again',
  renderChunk: (code) =>
    code.replace(
      /\bimport\((["'`])(\.\/[^"'`]+)\1\)/g,
      (_, _quote, file) =>
        `import("${file}").catch(()=>(globalThis.vynAgain??={})["${file}"]??=import("${file}?"+Date.now())` +
        `.catch((error)=>{delete globalThis.vynAgain["${file}"];throw error}))`,
    ),
};

export default defineConfig({
  ...shared,
  root: here('./host'),
  plugins: [react(), vynServer(), fetchAppEarly, importAgain],
  build: {
    // `build` in tools/prepare.mjs puts it in its place.
    outDir: here('./dist/next/web'),
    emptyOutDir: true,
    target: 'es2022',
    chunkSizeWarningLimit: 5000,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // All that a start needs, in two files. What loads later is left to the bundler.
          groups: [
            { name: 'phone', test: /[\\/]host[\\/]phone\.ts$/, priority: 1 },
            { name: 'app', test: /[\\/]frontend[\\/]index\.ts$/ },
          ],
        },
      },
    },
  },
});
