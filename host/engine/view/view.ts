/** The view onto the canvas: where a point lies on the surface, and who may know. */
import type { Rad } from '#/native-package/engineTypes';
import { VIEW_PAN_X, VIEW_PAN_Y, VIEW_ROTATION, VIEW_ZOOM } from '#/native-package/viewSlots';
import { valueSlots } from '../../slots.ts';
import type { Box, ViewControl } from '../model.ts';
import { limitZoom } from './zoom.ts';

/** In surface pixels. From much farther on, adding one to a number changes nothing. */
const FARTHEST = 1e13;

/**
 * Pan is the surface pixel where the canvas origin lies, and one canvas unit covers zoom times dpr
 * pixels. Changes to pan, zoom and rotation go through set, which keeps them within limits and the
 * slots in step.
 */
export class ViewState implements ViewControl {
  panX = 0;
  panY = 0;
  zoom = 1;
  rotation: Rad = 0;
  dpr = 1;
  width = 0;
  height = 0;
  /** Raise the view event at each frame of a gesture, not only at its end. */
  streams = false;

  #gesture = false;
  /**
   * Remembers that a gesture has changed the view without a report, so that its end owes one.
   */
  #moved = false;
  readonly #listeners = new Set<() => void>();
  readonly #report: (view: ViewState) => void;

  constructor(report: (view: ViewState) => void) {
    this.#report = report;
    this.#writeSlots();
  }

  /**
   * Takes all four values or none. The check for finite numbers has to come first, since NaN would
   * pass the comparison with the farthest pan.
   */
  set(panX: number, panY: number, zoom: number, rotation: Rad) {
    if (![panX, panY, zoom, rotation].every(Number.isFinite)) return;
    if (Math.max(Math.abs(panX), Math.abs(panY)) > FARTHEST) return;
    this.panX = panX;
    this.panY = panY;
    this.zoom = limitZoom(zoom);
    this.rotation = rotation;
    // Slots are written before listeners run, so a listener that reads them finds the new view.
    this.#writeSlots();
    this.changed();
    if (this.#gesture && !this.streams) this.#moved = true;
    else this.#report(this);
  }

  /**
   * Pan and zoom stay, so listeners hear of it but no view event is reported.
   */
  setSurface(width: number, height: number) {
    this.width = width;
    this.height = height;
    this.changed();
  }

  setDpr(ratio: number) {
    if (!(ratio > 0) || !Number.isFinite(ratio)) return;
    this.dpr = ratio;
    this.changed();
  }

  /** Shows the same as before on a surface of another density. */
  moveToDensity(ratio: number, width: number, height: number) {
    // Must be taken before dpr is overwritten. Pan counts surface pixels and grows with density:
    // from 1 to 2, a pan of 100 becomes 200 while zoom stays.
    const factor = ratio / this.dpr;
    Object.assign(this, { dpr: ratio, width, height });
    this.set(this.panX * factor, this.panY * factor, this.zoom, this.rotation);
  }

  beginGesture() {
    this.#gesture = true;
    this.#moved = false;
  }

  get isHeld() {
    return this.#gesture;
  }

  endGesture() {
    // Cleared before the report, so whoever is told already finds the view no longer held.
    this.#gesture = false;
    if (this.#moved) this.#report(this);
    this.#moved = false;
  }

  /**
   * Undoes toSurface in reverse: takes off the pan, divides by the scale, then turns back. With
   * pan 10, zoom 2, dpr 1 and no rotation, surface x 30 is canvas x 10.
   */
  toCanvas(surfX: number, surfY: number) {
    const scale = this.zoom * this.dpr;
    const cos = Math.cos(this.rotation);
    const sin = Math.sin(this.rotation);
    const dx = (surfX - this.panX) / scale;
    const dy = (surfY - this.panY) / scale;
    return { x: dx * cos + dy * sin, y: dy * cos - dx * sin };
  }

  toSurface(x: number, y: number) {
    const scale = this.zoom * this.dpr;
    const cos = Math.cos(this.rotation);
    const sin = Math.sin(this.rotation);
    return { x: this.panX + scale * (x * cos - y * sin), y: this.panY + scale * (x * sin + y * cos) };
  }

  /** The pan at which a canvas point lies on a surface point. */
  #panFor(x: number, y: number, zoom: number, rotation: Rad, surfX: number, surfY: number): [number, number] {
    // Zoom and rotation come as arguments because they are the ones about to be set, not those of
    // the current view.
    const scale = zoom * this.dpr;
    const cos = Math.cos(rotation);
    const sin = Math.sin(rotation);
    return [surfX - scale * (x * cos - y * sin), surfY - scale * (x * sin + y * cos)];
  }

  centre = () => this.toCanvas(this.width / 2, this.height / 2);

  /** Shows what somebody else sees, fitted into this surface; all in the sender's CSS pixels. */
  follow(width: number, height: number, panX: number, panY: number, zoom: number, rotation: Rad) {
    if (!(width > 0) || !(height > 0) || !(zoom > 0)) return;
    // A surface that has no size yet gives a fit of 0, which counts as 1 and leaves the sender's
    // zoom.
    const fit = Math.min(this.width / this.dpr / width, this.height / this.dpr / height) || 1;
    const cos = Math.cos(rotation);
    const sin = Math.sin(rotation);
    // The sender's middle as a canvas point, found as in toCanvas but without a density, since
    // everything sent is in CSS pixels.
    const dx = (width / 2 - panX) / zoom;
    const dy = (height / 2 - panY) / zoom;
    // Limited before the pan is worked out; were it left to set, the pan would belong to another
    // zoom and the middle would slip.
    const own = limitZoom(fit * zoom);
    const [x, y] = [dx * cos + dy * sin, dy * cos - dx * sin];
    this.set(...this.#panFor(x, y, own, rotation, this.width / 2, this.height / 2), own, rotation);
  }

  /** Moves the box into view, and zooms out when it does not fit. */
  bringIntoView(box: Box) {
    // All four are needed, because under rotation any corner can be the outermost.
    const corners = [
      this.toSurface(box.minX, box.minY),
      this.toSurface(box.maxX, box.minY),
      this.toSurface(box.minX, box.maxY),
      this.toSurface(box.maxX, box.maxY),
    ];
    const xs = corners.map((corner) => corner.x);
    const ys = corners.map((corner) => corner.y);
    const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
    if (left >= 0 && top >= 0 && right <= this.width && bottom <= this.height) return;
    const room = 0.8;
    // Leaves a fifth of the surface free and never zooms in. A box without width or height counts
    // as one pixel, which avoids dividing by zero.
    const fit = Math.min(1, (this.width * room) / (right - left || 1), (this.height * room) / (bottom - top || 1));
    const zoom = limitZoom(this.zoom * (fit || 1));
    const [x, y] = [(box.minX + box.maxX) / 2, (box.minY + box.maxY) / 2];
    this.set(...this.#panFor(x, y, zoom, this.rotation, this.width / 2, this.height / 2), zoom, this.rotation);
  }

  /**
   * Returns the function that ends the subscription. The same listener added twice is called once,
   * and either returned function removes it.
   */
  subscribe(listener: () => void) {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  changed() {
    for (const listener of this.#listeners) listener();
  }

  #writeSlots() {
    valueSlots.set(VIEW_PAN_X, this.panX);
    valueSlots.set(VIEW_PAN_Y, this.panY);
    valueSlots.set(VIEW_ZOOM, this.zoom);
    valueSlots.set(VIEW_ROTATION, this.rotation);
  }
}
