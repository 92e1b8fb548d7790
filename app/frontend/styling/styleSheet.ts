import { StyleSheet as PlatformStyleSheet } from 'react-native';
import type { StyleFunction, StyleObject } from './resolveStyle';

type Entry = StyleObject | StyleFunction<StyleObject>;

const platformCreate = PlatformStyleSheet.create;

/** Hands the plain entries to the platform and keeps the functions for `useStyled`. */
function create<T extends { [Name in keyof T]: Entry }>(sheet: T & Record<string, Entry>): T {
  const entries = Object.entries(sheet);
  const functions = entries.filter(([, style]) => typeof style === 'function');
  if (functions.length > 0 && functions.length === entries.length) return Object.fromEntries(functions) as T;
  const plain = entries.filter(([, style]) => typeof style !== 'function');
  const created = platformCreate(Object.fromEntries(plain) as Record<string, StyleObject>);
  return (functions.length === 0 ? created : { ...created, ...Object.fromEntries(functions) }) as T;
}

/** React Native's own object, patched: an entry may be a function of the tokens. */
export const StyleSheet = PlatformStyleSheet as Omit<typeof PlatformStyleSheet, 'create'> & { create: typeof create };
StyleSheet.create = create;
