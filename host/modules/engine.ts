/*
 * Picks the app's engine at build time: the factory from the engine folder if that module exists,
 * else an object that starts successfully, raises no events and only keeps texts by key.
 */
import type { VynEngine } from '#/native-package/engineTypes';
import type { Durable } from '../durable';

const engine = import.meta.glob<{ createEngine(): VynEngine }>('../engine/createEngine.ts', { eager: true });
/**
 * A glob without a match gives an empty object, so this becomes undefined.
 */
const createEngine = Object.values(engine)[0]?.createEngine;

/** An empty canvas with the app's key-value store. */
function createEmptyEngine(texts: Durable<string>) {
  return {
    setOnEvent() {},
    initGLES: () => true,
    kvGet: async (key: string) => texts.get(key) ?? null,
    kvSet: (key: string, text: string) => texts.set(key, text),
    kvDelete: (key: string) => texts.delete(key),
  } as unknown as VynEngine;
}

export function createEngineModule(texts: Durable<string>) {
  return { create: createEngine ?? (() => createEmptyEngine(texts)) };
}
