const path = require('node:path');
const { getDefaultConfig, mergeConfig } = require('@react-native/metro-config');

const app = path.join(__dirname, 'app/frontend');

module.exports = mergeConfig(getDefaultConfig(__dirname), {
  // The build's settings are written into the code, so other settings need another cache.
  cacheVersion: JSON.stringify(Object.entries(process.env).filter(([name]) => name.startsWith('VYN_'))),
  resolver: {
    // "#/" is the app's own root; Metro has no alias of its own.
    resolveRequest: (context, name, platform) =>
      context.resolveRequest(context, name.startsWith('#/') ? path.join(app, name.slice(2)) : name, platform),
  },
});
