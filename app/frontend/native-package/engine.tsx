import { createContext, type ReactNode, type RefObject, useContext, useState } from 'react';
import type { VynEngine } from './engineTypes';
import { getVynModule } from './nativeModules';

/** A new drawing engine. The canvas surface makes one each time it mounts, and shuts it down. */
export function createVynEngine(): VynEngine {
  const factory = getVynModule<{ create(): VynEngine }>('VynEngine');
  if (!factory) throw new Error('This device has no drawing engine (native module "VynEngine")');
  return factory.create();
}

export interface EngineHolder {
  ref: RefObject<VynEngine | null>;
  setEngine(engine: VynEngine | null): void;
  getEngine(): VynEngine | null;
}

const EngineContext = createContext<EngineHolder | null>(null);

function createHolder(): EngineHolder {
  const ref: RefObject<VynEngine | null> = { current: null };
  return {
    ref,
    setEngine: (engine) => {
      ref.current = engine;
    },
    getEngine: () => ref.current,
  };
}

/** Holds the engine of the mounted canvas for everything below. A new engine renders nothing anew. */
export function EngineProvider({ children }: { children?: ReactNode }) {
  const [holder] = useState(createHolder);
  return <EngineContext value={holder}>{children}</EngineContext>;
}

export function useEngine(): EngineHolder {
  const holder = useContext(EngineContext);
  if (!holder) throw new Error('useEngine must be used inside an <EngineProvider>.');
  return holder;
}
