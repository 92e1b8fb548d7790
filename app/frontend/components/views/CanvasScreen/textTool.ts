import { ensureMathFontsFor } from '#/lib/brushCatalog';
import { engineDpr } from '#/lib/collab/engineDpr';
import type { CollabHub } from '#/lib/collab/hub';
import { ensureLayerWire, expectLocalTextItem, recordCollabWireMapping } from '#/lib/collab/roomTools';
import type { TextBox } from '#/lib/collab/wire';
import { attempt } from '#/lib/drawingDocument/attempt';
import { isEmptyHtml } from '#/lib/richText/isEmptyHtml';
import { getRichTextSource, setRichTextSource } from '#/lib/richText/sources';
import type { VynEngine } from '#/native-package';
import { reduceHtml } from '#/native-package/reduceHtml';
import { isAwaitingDrawing } from '#/state/drawings/storedContent';
import type { TextTap } from './engineEvents';

const FONT_SIZE = 48;
const PREVIEW_MS = 80;

/** With neither a text nor a place there is no edit. */
export interface TextEdit {
  /** The text on the canvas that is edited. */
  target: number | null;
  /** Where a new text goes, in world pixels. */
  at: { x: number; y: number } | null;
}

export const NO_EDIT: TextEdit = { target: null, at: null };

export const isEditing = ({ target, at }: TextEdit) => target !== null || at !== null;

/** What the editor begins with. It begins anew with each `turn`. */
export interface EditorStart {
  turn: number;
  html: string;
}

export type TextHub = Pick<CollabHub, 'textTyping' | 'textFinalized' | 'textRemoved'>;

interface TextToolScreen {
  getEngine(): VynEngine | null;
  getHub(): TextHub | null;
  showEdit(edit: TextEdit, start: EditorStart): void;
  /** Back to the pen. */
  leaveTool(): void;
  /** Its HTML can't be read, and editing would erase it. */
  onUnreadableText(): void;
}

/** The text that is being typed for the first time. Colour and place are those of the moment it appeared. */
interface NewText {
  itemId: number;
  record: TextBox;
}

/**
 * Turns what is typed into texts on the canvas and, in a room, into records for the others. The canvas may lose the text
 * under the editor, by undo or with its engine, and get it back: it is looked for at each use.
 */
export class TextTool {
  private edit = NO_EDIT;
  private start: EditorStart = { turn: 0, html: '' };
  /** What the editor shows, reduced as the canvas does it. */
  private shown = '';
  /** The edited text's name on every canvas, and its place there. */
  private wire = '';
  private place = { x: 0, y: 0 };
  /** What the edited text was, once the user has deleted all of it. */
  private emptied: string | null = null;
  private added: NewText | null = null;
  private lastPreview = '';
  private previewTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly screen: TextToolScreen) {}

  tap({ hitId = 0, x, y }: Partial<TextTap>) {
    const target = Number(hitId);
    if (target > 0) {
      if (target === this.edit.target || target === this.added?.itemId) return;
      const html = this.readHtml(target) ?? (getRichTextSource(target) || null);
      if (html === null) return this.screen.onUnreadableText();
      this.finish();
      setRichTextSource(target, html);
      this.remember(target);
      this.show({ target, at: null }, html);
    } else if (Number.isFinite(x) && Number.isFinite(y)) {
      // Until something is typed the empty editor serves for any place.
      const isUnused = this.edit.at !== null && !this.added;
      this.finish();
      this.place = { x: x!, y: y! };
      this.show({ target: null, at: this.place }, isUnused ? undefined : '');
    }
  }

  /** Undo and redo reach the text under the editor too: it goes on from what the canvas shows. */
  followHistory() {
    const engine = this.screen.getEngine();
    if (!engine || !isEditing(this.edit)) return;
    const itemId = this.locate(engine);
    const html = itemId ? (this.readHtml(itemId) ?? '') : '';
    if (html === this.shown) return;
    if (this.added) this.added.record.html = html;
    this.emptied = null;
    this.show(this.edit, html);
  }

  /** A new canvas follows a failed one, which did not hear what was typed last. */
  canvasReplaced() {
    const engine = this.screen.getEngine();
    if (engine && isEditing(this.edit) && this.shown !== this.start.html) this.write(engine, this.shown);
  }

  /** What was typed is part of the drawing before, and nothing of it belongs into this one. */
  drawingLeft() {
    if (!isEditing(this.edit)) return;
    this.forgetAdded();
    this.emptied = null;
    this.show(NO_EDIT);
    this.screen.leaveTool();
  }

  /** Each change that the user makes in the editor. */
  change(html: string) {
    const engine = this.screen.getEngine();
    if (!engine || !isEditing(this.edit)) return;
    this.write(engine, html);
    const { added } = this;
    if (!added || !this.screen.getHub()) return;
    if (!this.lastPreview) return this.preview();
    clearTimeout(this.previewTimer);
    this.previewTimer = setTimeout(() => this.preview(), PREVIEW_MS);
  }

  /** False when the text could not be put on the canvas; the edit then goes on. */
  submit(html: string): boolean {
    const engine = this.screen.getEngine();
    if (!engine || !isEditing(this.edit)) return false;
    // What the canvas has had already may have been corrected there by somebody else.
    const isNews = reduceHtml(html) !== reduceHtml(this.shown) || !this.locate(engine);
    if (isNews && !this.write(engine, html)) return false;
    this.end();
    this.screen.leaveTool();
    return true;
  }

  /** A new text goes; changes of an older one stay. */
  cancel() {
    const engine = this.screen.getEngine();
    if (engine) this.locate(engine);
    this.removeAdded();
    this.end();
    this.screen.leaveTool();
  }

  /** What is on the canvas stays, as when it is sent. */
  end() {
    this.finish();
    this.show(NO_EDIT);
  }

  /** With `html` the editor begins anew. */
  private show(edit: TextEdit, html?: string) {
    this.edit = edit;
    if (html !== undefined) {
      this.start = { turn: this.start.turn + 1, html };
      this.shown = html;
    }
    // One stay in the editor is one step.
    if (edit.target !== null) this.screen.getEngine()?.itemEditBegin(edit.target);
    this.screen.showEdit(edit, this.start);
  }

  /** As the canvas has it. */
  private readHtml(itemId: number): string | undefined {
    const text = this.screen.getEngine()?.getItemWirePayload?.(itemId);
    const html = attempt(() => JSON.parse(text || '{}').html);
    return typeof html === 'string' ? html : undefined;
  }

  private remember(itemId: number) {
    const engine = this.screen.getEngine();
    this.wire = engine?.getItemCollabId?.(itemId) || `host-init-${itemId}`;
    const { x = 0, y = 0, w = 0, h = 0 } = attempt(() => JSON.parse(engine?.getItemInfo(itemId) || '{}')) ?? {};
    this.place = { x: x - w / 2, y: y - h / 2 };
  }

  /** The text under the editor on the canvas that is there now, or 0. */
  private locate(engine: VynEngine): number {
    const known = this.added?.itemId ?? this.edit.target ?? 0;
    if (!known || engine.getItemInfo(known)) return known;
    const wire = this.added?.record.id ?? this.wire;
    const itemId = attempt(() => JSON.parse(engine.getItemsPayloadByIds!(JSON.stringify([wire]))).lid) ?? 0;
    if (!itemId) return 0;
    if (this.added) {
      this.added.itemId = itemId;
      engine.itemEditBegin(itemId);
    } else this.show({ target: itemId, at: null });
    return itemId;
  }

  /** False when it can't be put on the canvas now. */
  private write(engine: VynEngine, html: string): boolean {
    // The stored drawing is still on its way, and the text with it.
    if (isAwaitingDrawing(engine)) return false;
    // Without its fonts a formula shows plainly; the text itself must not wait.
    ensureMathFontsFor(engine, html)?.catch(() => {});
    const itemId = this.locate(engine);
    this.shown = reduceHtml(html);
    if (!itemId) return !isEmptyHtml(html) && this.addAnew(engine, html);
    if (this.added) this.added.record.html = html;
    else this.emptied = isEmptyHtml(html) ? (this.emptied ?? getRichTextSource(itemId)) : null;
    engine.updateText(itemId, html);
    setRichTextSource(itemId, html);
    return true;
  }

  /** What was there before has been undone, or removed by somebody else. */
  private addAnew(engine: VynEngine, html: string): boolean {
    this.forgetAdded();
    if (this.edit.target !== null) this.show({ target: null, at: this.place });
    this.add(engine, html);
    return this.added !== null;
  }

  private add(engine: VynEngine, html: string) {
    const { x, y } = this.place;
    const [r, g, b] = [engine.getColorR(), engine.getColorG(), engine.getColorB()];
    const wireId = `t-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
    expectLocalTextItem(wireId);
    const itemId = engine.addRichText(html, x, y, FONT_SIZE, r, g, b, 1, '');
    if (!(itemId > 0)) return expectLocalTextItem(null);
    recordCollabWireMapping(itemId, wireId, engine);
    // Until it is finished: one undo takes it away whole.
    engine.itemEditBegin(itemId);
    setRichTextSource(itemId, html);
    const ratio = engineDpr(engine);
    const layerWire = ensureLayerWire(engine.activeLayerId());
    const place = { x: x / ratio, y: y / ratio, fontSize: FONT_SIZE, layerWire };
    this.added = { itemId, record: { id: wireId, kind: 'text', html, ...place, r, g, b, a: 1, fontFamily: '' } };
  }

  private preview() {
    const record = this.added?.record;
    if (!record || record.html === this.lastPreview) return;
    this.lastPreview = record.html;
    this.tell((hub) => hub.textTyping(record.id, { ...record }));
  }

  /** A text without words would stay on the canvas where nobody sees it. */
  private finish() {
    const engine = this.screen.getEngine();
    if (engine) this.locate(engine);
    this.finishAdded();
    const { target } = this.edit;
    // An undo may have brought the words back.
    if (engine && target !== null && this.emptied !== null && isEmptyHtml(this.readHtml(target) ?? '?')) {
      // With its words, so that undoing the removal shows them.
      engine.updateText(target, this.emptied);
      engine.removeItem(target);
    }
    this.emptied = null;
    if (target !== null) engine?.itemEditCommit(target);
  }

  private finishAdded() {
    const record = this.added?.record;
    if (!record) return;
    if (isEmptyHtml(record.html)) return this.removeAdded();
    this.screen.getEngine()?.itemEditCommit(this.added!.itemId);
    this.forgetAdded();
    this.tell((hub) => hub.textFinalized(record.id, record));
  }

  private removeAdded() {
    if (!this.added) return;
    const { itemId, record } = this.added;
    this.forgetAdded();
    const engine = this.screen.getEngine();
    engine?.removeItem(itemId);
    engine?.itemEditCommit(itemId);
    this.tell((hub) => hub.textRemoved(record.id));
  }

  /** No preview may follow the last record. */
  private forgetAdded() {
    clearTimeout(this.previewTimer);
    this.added = null;
    this.lastPreview = '';
  }

  private tell(send: (hub: TextHub) => Promise<unknown>) {
    const hub = this.screen.getHub();
    // The room's own record chain notices what did not arrive.
    if (hub) send(hub).catch(() => {});
  }
}
