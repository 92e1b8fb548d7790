/** The engine's handle: many small operations, each of which only asks the module that knows. */
import type { VynEngine } from '#/native-package/engineTypes';
import { createModules, type Modules } from './assemble.ts';
import { itemCalls } from './handle/items.ts';
import { peerCalls } from './handle/peers.ts';
import { documentCalls } from './handle/saving.ts';
import { sceneCalls } from './handle/scene.ts';
import { surfaceCalls } from './handle/surface.ts';
import { toolCalls } from './handle/tools.ts';

/** What goes on after the end: the script may still save and read what it had. */
const STILL_ANSWERS =
  /^(get|is|peek|kv|fetch|export|capture|screenToWorld|itemCount|layerCount|selectionCount|selectionGet|clipboardHas|activeLayer|guideIs|saveDocument|loadDocument|loadBaked|installBrush|clearStore|vyn)/;

export function createEngine(): VynEngine {
  return createHandle(createModules());
}

export function createHandle(modules: Modules): VynEngine {
  const engine: VynEngine = {
    ...surfaceCalls(modules),
    ...toolCalls(modules),
    ...itemCalls(modules),
    ...sceneCalls(modules),
    ...documentCalls(modules),
    ...peerCalls(modules),
    shutdown() {
      modules.close();
      for (const name of Object.keys(engine)) {
        if (!STILL_ANSWERS.test(name)) Object.assign(engine, { [name]: () => 0 });
      }
    },
  };
  return engine;
}
