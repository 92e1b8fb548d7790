/**
 * Slots: the app's shared state cells. Each is a named cell that lives once per process and is mirrored into the native
 * slot module, where native views read, write and animate it without the script.
 */
import { useCallback, useSyncExternalStore } from 'react';
import { DeviceEventEmitter } from 'react-native';
import type { VynSlots } from './moduleTypes';
import { getVynModule } from './nativeModules';

let found: VynSlots | null = null;

function slotModule(): VynSlots | null {
  found ??= getVynModule<VynSlots>('VynSlots');
  return found;
}

/** A module without text slots still serves the number slots. */
function dataModule(): VynSlots | null {
  const module = slotModule();
  return module && typeof module.setData === 'function' ? module : null;
}

/** What the two families share: the last known values, and who follows them. */
abstract class SlotFamily<T> {
  protected readonly cache = new Map<string, T>();
  private readonly subscribers = new Map<string, Set<() => void>>();
  private listening = false;

  abstract set(name: string, value: T): void;
  protected abstract readNative(name: string): T;
  /** Adds the family's one device-event listener. */
  protected abstract listen(): void;
  protected abstract follow(name: string): void;
  protected abstract unfollow(name: string): void;

  get(name: string): T {
    return this.cache.has(name) ? this.cache.get(name)! : this.readNative(name);
  }

  protected store(name: string, value: T) {
    if (this.cache.has(name) && this.cache.get(name) === value) return;
    this.cache.set(name, value);
    for (const callback of [...(this.subscribers.get(name) ?? [])]) callback();
  }

  subscribe(name: string, callback: () => void): () => void {
    if (!this.listening) {
      this.listening = true;
      this.listen();
    }
    const present = this.subscribers.get(name);
    if (present) {
      present.add(callback);
    } else {
      this.subscribers.set(name, new Set([callback]));
      this.follow(name);
    }
    return () => {
      const set = this.subscribers.get(name);
      if (!set?.delete(callback) || set.size > 0) return;
      this.subscribers.delete(name);
      this.unfollow(name);
    };
  }
}

class ValueSlots extends SlotFamily<number> {
  /** Last number written here and not yet echoed: until then the native side may still answer the older one. */
  private readonly pending = new Map<string, number>();

  protected readNative(name: string) {
    return slotModule()?.get(name) ?? 0;
  }

  set(name: string, value: number) {
    const native = slotModule();
    if (native) {
      native.set(name, value);
      this.pending.set(name, value);
    }
    this.store(name, value);
  }

  protected listen() {
    DeviceEventEmitter.addListener('VynValueChanged', ({ name, value }: { name: string; value: number }) => {
      if (this.pending.get(name) === value) this.pending.delete(name);
      this.store(name, value);
    });
  }

  protected follow(name: string) {
    const native = slotModule();
    native?.subscribe(name);
    if (native ? !this.pending.has(name) : !this.cache.has(name)) this.cache.set(name, this.readNative(name));
  }

  protected unfollow(name: string) {
    slotModule()?.unsubscribe(name);
  }
}

class DataSlots extends SlotFamily<string> {
  protected readNative(name: string) {
    return dataModule()?.getData(name) ?? '';
  }

  set(name: string, text: string) {
    dataModule()?.setData(name, text);
    this.store(name, text);
  }

  protected listen() {
    DeviceEventEmitter.addListener('VynDataChanged', ({ name, json }: { name: string; json: string }) =>
      this.store(name, json),
    );
  }

  protected follow(name: string) {
    dataModule()?.subscribeData(name);
    if (!this.cache.has(name)) this.cache.set(name, this.readNative(name));
  }

  protected unfollow(name: string) {
    dataModule()?.unsubscribeData(name);
  }
}

/** Cells that hold one number (booleans as 0 and 1), 0 until written. */
export const VynValueSlots: SlotFamily<number> = new ValueSlots();
/** Cells that hold one text, usually JSON, empty until written. */
export const VynDataSlots: SlotFamily<string> = new DataSlots();

export function useSlotOf<T>(family: SlotFamily<T>, name: string): T {
  const subscribe = useCallback((callback: () => void) => family.subscribe(name, callback), [family, name]);
  const read = () => family.get(name);
  return useSyncExternalStore(subscribe, read, read);
}

export const getVynValue = (name: string): number => VynValueSlots.get(name);
export const setVynValue = (name: string, value: number): void => VynValueSlots.set(name, value);
export const subscribeVynValue = (name: string, callback: () => void): (() => void) =>
  VynValueSlots.subscribe(name, callback);
export const useVynValueState = (name: string): number => useSlotOf(VynValueSlots, name);

export const getVynData = (name: string): string => VynDataSlots.get(name);
export const setVynData = (name: string, text: string): void => VynDataSlots.set(name, text);
export const useVynDataState = (name: string): string => useSlotOf(VynDataSlots, name);
