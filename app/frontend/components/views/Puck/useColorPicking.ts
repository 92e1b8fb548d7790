import { useCallback, useEffect, useRef } from 'react';
import { AppState } from 'react-native';
import { hexToPacked } from '#/lib/colors/colorModels';
import { applyEngineColor, rgbToHex } from '#/lib/colors/engineColor';
import {
  addEngineEventListener,
  flushVynStores,
  readEngineEvent,
  setVynValue,
  useEngine,
  useVynState,
  useVynStringState,
} from '#/native-package';
import { PEN_COLOR } from '#/state/canvas/uiSlots';
import { puckStore } from '#/state/puckStore';
import { rememberInSlot } from './brushSlots';

/** The picker closes in peace before anything renders anew. */
export const KEEP_DELAY_MS = 1800;

/** The colour and opacity that the colour picker shows, and how its choices reach engine and brush slot. */
export function useColorPicking(isOpen: boolean, firstColor: string) {
  const { getEngine } = useEngine();
  const [wheelColor, showColor] = useVynStringState('chrome:CanvasController:wheelColor', firstColor);
  const [wheelOpacity, showOpacity] = useVynState('chrome:CanvasController:wheelOpacity', 1);
  const picked = useRef<{ slot: number; color: string }>(undefined);

  /** Notes the picked colour with the slot it was picked for. Runs before any slot is read or changed. */
  const keepPicked = useCallback(() => {
    if (!picked.current) return;
    const { slot, color } = picked.current;
    picked.current = undefined;
    showColor(color);
    rememberInSlot(getEngine(), slot, { color, isColorChosen: true });
  }, [showColor, getEngine]);

  useEffect(() => {
    if (!isOpen) {
      const timer = setTimeout(keepPicked, KEEP_DELAY_MS);
      return () => clearTimeout(timer);
    }
    keepPicked();
    showOpacity(getEngine()?.getOpacity() ?? 1);
  }, [isOpen, keepPicked, showOpacity, getEngine]);
  useEffect(() => keepPicked, [keepPicked]);
  // A phone may end the app as soon as it is out of sight.
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (state) => {
      if (state === 'active' || !picked.current) return;
      keepPicked();
      flushVynStores();
    });
    return () => leaving.remove();
  }, [keepPicked]);

  const pickColor = useCallback(
    (color: string) => {
      picked.current = { slot: puckStore.get('selectedSlot'), color };
      const engine = getEngine();
      if (engine) applyEngineColor(engine, color);
      setVynValue(PEN_COLOR, hexToPacked(color));
    },
    [getEngine],
  );
  // Taken from the canvas by a long press.
  useEffect(
    () =>
      addEngineEventListener((name, payload) => {
        if (name !== 'colorPicked') return;
        const { r, g, b } = readEngineEvent(name, payload);
        pickColor(rgbToHex(r, g, b));
        keepPicked();
      }),
    [pickColor, keepPicked],
  );
  const pickOpacity = useCallback(
    (opacity: number) => {
      showOpacity(opacity);
      const engine = getEngine();
      engine?.setOpacity(opacity);
      rememberInSlot(engine, puckStore.get('selectedSlot'), { opacity });
    },
    [showOpacity, getEngine],
  );
  return { wheelColor, wheelOpacity, showColor, keepPicked, pickColor, pickOpacity };
}
