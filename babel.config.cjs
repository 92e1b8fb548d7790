/** Writes the build's own settings (`process.env.VYN_…`) into the phone bundle, which has no environment to read them from. */
const inlineBuildSettings = ({ types }) => ({
  visitor: {
    MemberExpression(path) {
      const name = path.node.property.name;
      if (path.get('object').matchesPattern('process.env') && name?.startsWith('VYN_'))
        path.replaceWith(types.valueToNode(process.env[name] ?? ''));
    },
  },
});

module.exports = { presets: ['module:@react-native/babel-preset'], plugins: [inlineBuildSettings] };
