const path = require('node:path');
const { getDefaultConfig, mergeConfig } = require('@react-native/metro-config');

const app = path.join(__dirname, 'app/frontend');

module.exports = mergeConfig(getDefaultConfig(__dirname), {
  resolver: {
    // "#/" is the app's own root; Metro has no alias of its own.
    resolveRequest: (context, name, platform) =>
      context.resolveRequest(context, name.startsWith('#/') ? path.join(app, name.slice(2)) : name, platform),
  },
});
