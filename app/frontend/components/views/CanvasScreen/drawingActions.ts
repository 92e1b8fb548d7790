/** What the chrome around the canvas does with the open drawing. */
import { toast } from '#/components/ui/toast/toast';
import { importImageToCanvas } from '#/lib/images/importImage';
import type { VynEngine } from '#/native-package';
import { activeDrawing } from '#/state/drawingStore';
import { saveActiveDrawing } from '#/state/drawings/activeDrawing';
import { saveVynFileAs } from '#/state/drawings/files/export';
import { puckStore } from '#/state/puckStore';

let isSaving = false;

/** Lets the user save the drawing's file somewhere, once at a time. One that was never saved is saved here first. */
export async function saveDrawingAs(engine: VynEngine | null) {
  if (!engine || isSaving) return;
  isSaving = true;
  try {
    await saveVynFileAs(engine, activeDrawing()?.id ?? saveActiveDrawing(engine));
  } catch (error) {
    console.error('[canvas] saving the drawing file failed', error);
    toast.error("Couldn't save the drawing");
  } finally {
    isSaving = false;
  }
}

const finite = (value: number | undefined) => (Number.isFinite(value) ? value! : 0);

/** Puts a picture in the middle of the view. */
export async function placeImage(engine: VynEngine | null, uri: string) {
  const scale = engine?.getRenderScale?.() || 1;
  const x = (finite(engine?.getRenderWidth()) * 0.5) / scale;
  const y = (finite(engine?.getRenderHeight()) * 0.5) / scale;
  try {
    if (engine && (await importImageToCanvas(engine, uri, x, y))) return;
  } catch (error) {
    console.error('[canvas] placing an image failed', error);
  }
  toast.error("Couldn't add the image");
}

/** Shows or hides the precision guide. */
export function toggleGuide(engine: VynEngine | null) {
  const isOn = engine?.guideIsVisible ? engine.guideIsVisible() === 1 : puckStore.get('guideOn');
  puckStore.set('guideOn', !isOn);
  engine?.guideSetVisible?.(isOn ? 0 : 1);
}
