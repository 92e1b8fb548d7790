import { ensureMathFontsFor } from '#/lib/brushCatalog';
import { engineDpr } from '#/lib/collab/engineDpr';
import type { CollabHub } from '#/lib/collab/hub';
import { expectLocalTextItem, recordCollabWireMapping } from '#/lib/collab/strokeSync';
import type { TextBox } from '#/lib/collab/wire';
import { isEmptyHtml } from '#/lib/richText/isEmptyHtml';
import { getRichTextSource, setRichTextSource } from '#/lib/richText/sources';
import type { VynEngine } from '#/native-package';
import type { TextTap } from './engineEvents';

const FONT_SIZE = 48;
const PREVIEW_MS = 80;

/** What the editor shows; with neither a text nor a place there is no edit. */
export interface TextEdit {
  /** The text on the canvas that is edited. */
  target: number | null;
  /** Where a new text goes, in world pixels; `turn` tells new texts that follow each other apart. */
  at: { x: number; y: number; turn: number } | null;
}

export const NO_EDIT: TextEdit = { target: null, at: null };

/** The editor starts again whenever this changes. */
export const editKeyOf = ({ target, at }: TextEdit): number | string | null =>
  target ?? (at && (at.turn ? `new${at.turn}` : 'new'));

export const isEditing = ({ target, at }: TextEdit) => target !== null || at !== null;

export type TextHub = Pick<CollabHub, 'textTyping' | 'textFinalized' | 'textRemoved'>;

interface TextToolScreen {
  getEngine(): VynEngine | null;
  getHub(): TextHub | null;
  showEdit(edit: TextEdit): void;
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

/** Turns what is typed into texts on the canvas and, in a room, into records for the others. */
export class TextTool {
  private edit = NO_EDIT;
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
      if (!this.isReadable(target)) return this.screen.onUnreadableText();
      this.finish();
      this.show({ target, at: null });
    } else if (Number.isFinite(x) && Number.isFinite(y)) {
      const turn = (this.edit.at?.turn ?? 0) + (this.added ? 1 : 0);
      this.finish();
      this.show({ target: null, at: { x: x!, y: y!, turn } });
    }
  }

  /** Each change that the user makes in the editor. */
  change(html: string) {
    const engine = this.screen.getEngine();
    if (!engine || !isEditing(this.edit)) return;
    this.write(engine, html, isEmptyHtml(html));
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
    this.write(engine, html);
    if (this.edit.target === null && !this.added) return false;
    this.end();
    this.screen.leaveTool();
    return true;
  }

  /** A new text goes; changes of an older one stay. */
  cancel() {
    this.removeAdded();
    this.end();
    this.screen.leaveTool();
  }

  /** What is on the canvas stays, as when it is sent. */
  end() {
    this.finish();
    this.show(NO_EDIT);
  }

  private show(edit: TextEdit) {
    this.edit = edit;
    // One stay in the editor is one step.
    if (edit.target !== null) this.screen.getEngine()?.itemEditBegin(edit.target);
    this.screen.showEdit(edit);
  }

  /** As the canvas has it. */
  private readHtml(itemId: number): string | undefined {
    try {
      const { html } = JSON.parse(this.screen.getEngine()?.getItemWirePayload?.(itemId) || '{}');
      return typeof html === 'string' ? html : undefined;
    } catch {
      return undefined;
    }
  }

  /** The canvas knows best: a text may have been undone since it was typed. */
  private isReadable(itemId: number): boolean {
    const html = this.readHtml(itemId);
    if (html !== undefined) setRichTextSource(itemId, html);
    return html !== undefined || getRichTextSource(itemId) !== '';
  }

  private write(engine: VynEngine, html: string, isTooEarly = false) {
    // Without its fonts a formula shows plainly; the text itself must not wait.
    ensureMathFontsFor(engine, html)?.catch(() => {});
    // Somebody may have undone it while it is typed; then it appears anew.
    if (this.added && !engine.getItemInfo(this.added.itemId)) this.forgetAdded();
    const itemId = this.edit.target ?? this.added?.itemId;
    if (itemId) {
      if (this.added) this.added.record.html = html;
      else this.emptied = isEmptyHtml(html) ? (this.emptied ?? getRichTextSource(itemId)) : null;
      engine.updateText(itemId, html);
      setRichTextSource(itemId, html);
    } else if (!isTooEarly) {
      this.add(engine, html);
    }
  }

  private add(engine: VynEngine, html: string) {
    const { x, y } = this.edit.at!;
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
    const place = { x: x / ratio, y: y / ratio, fontSize: FONT_SIZE };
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
    this.finishAdded();
    const engine = this.screen.getEngine();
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
