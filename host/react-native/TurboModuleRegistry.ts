import { NativeModules } from 'react-native-web';

/** The phone's modules stand in one table; the newer way to them looks there too. */
export const TurboModuleRegistry = {
  get: (name: string) => NativeModules[name] ?? null,
  getEnforcing(name: string) {
    const found = TurboModuleRegistry.get(name);
    if (!found) throw new Error(`No native module "${name}" in this phone`);
    return found;
  },
};
