/*
 * Drives a `TextTool` by taps, typing, sending and cancelling on the host's engine. Three things
 * are compared: the texts on the canvas, what the editor was last told to show (`edit` and
 * `start`), and the messages to the room (`sent`). Fake timers set the pace of those messages,
 * while awaiting a resolved promise ends a turn of the script, which matters for undo. Each test
 * gets a fresh engine and tool.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getRichTextSource } from '#/lib/richText/sources';
import type { VynEngine } from '#/native-package';
import { createEngine } from '../../../../../host/engine/createEngine';
import { type EditorStart, NO_EDIT, type TextEdit, TextTool } from './textTool';

let engine: VynEngine;
let tool: TextTool;
let edit: TextEdit;
let start: EditorStart;
let sent: string[];
const leaveTool = vi.fn();
const onUnreadableText = vi.fn();

const texts = () =>
  JSON.parse(engine.getAllStrokesPayload!()).map(({ html }: { html: string }) => html.replace(/<[^>]*>/g, ''));
/**
 * The id given out last, which is the newest text only as long as nothing else has been added
 * since.
 */
const lastId = () => engine.peekNextItemId() - 1;

beforeEach(() => {
  vi.useFakeTimers();
  engine = createEngine();
  edit = NO_EDIT;
  sent = [];
  // Notes a call as one string: name, HTML, `x` and the red part of the colour, such as "typing a
  // 10 0". A removal brings no text and leaves just its name.
  const note = (name: string) => async (_id: string, text?: { html: string; x: number; r: number }) => {
    sent.push([name, text && `${text.html} ${text.x} ${text.r}`].filter(Boolean).join(' '));
  };
  tool = new TextTool({
    // Read through a function, so a test that assigns another `engine` gives it to the tool as
    // well.
    getEngine: () => engine,
    getHub: () => ({ textTyping: note('typing'), textFinalized: note('final'), textRemoved: note('removed') }),
    showEdit: (next, nextStart) => {
      edit = next;
      start = nextStart;
    },
    leaveTool,
    onUnreadableText,
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

test('a room sees a new text while it is typed, at the pace of the typist, then for good', () => {
  tool.tap({ hitId: 0, x: 10, y: 20 });
  // A space and a line break are no words yet, so the room hears nothing of them.
  tool.change('&nbsp;<br>');
  for (const html of ['a', 'ab', 'abc']) {
    tool.change(html);
    vi.advanceTimersByTime(30);
  }
  // Three changes within 90 ms: the first went out at once, the others are held back.
  expect(sent).toEqual(['typing a 10 0']);
  vi.advanceTimersByTime(80);
  tool.change('abcd');
  expect(tool.submit('abcd!')).toBe(true);
  vi.advanceTimersByTime(200);
  // The pause ended with "abc", the latest text by then. "abcd" was still waiting when the text
  // was sent, and must not follow the final message.
  expect(sent.slice(1)).toEqual(['typing abc 10 0', 'final abcd! 10 0']);
  expect(texts()).toEqual(['abcd!']);
  expect(edit).toEqual(NO_EDIT);
  expect(leaveTool).toHaveBeenCalledOnce();
});

test('cancelling takes a new text away, and leaves what was changed in an old one', () => {
  tool.tap({ x: 0, y: 0 });
  tool.change('Hello');
  tool.submit('Hello');
  const hello = lastId();
  sent = [];

  tool.tap({ hitId: hello, x: 0, y: 0 });
  tool.change('Hello you');
  tool.cancel();
  tool.tap({ x: 50, y: 50 });
  tool.change('Never mind');
  tool.cancel();
  expect(texts()).toEqual(['Hello you']);
  // Typing in the old text sent nothing through the hub; both messages belong to the new one.
  expect(sent).toEqual(['typing Never mind 50 0', 'removed']);
});

// One case leaves the editor untouched, the other types in it before the correction arrives. In
// both "Hello" must win over what `submit` brings along.
test.each(['Helo', 'Helo all'])('a correction made since "%s" stood in the editor outlives "Send"', (html) => {
  const id = engine.addRichText('Helo', 0, 0, 48, 0, 0, 0, 1, '');
  tool.tap({ hitId: id, x: 0, y: 0 });
  if (html !== 'Helo') tool.change(html);
  engine.updateText(id, 'Hello');
  expect(tool.submit(html)).toBe(true);
  expect([edit, texts()]).toEqual([NO_EDIT, ['Hello']]);
});

test('an old text whose words are all deleted goes, and comes back with them', async () => {
  // What one turn of the script does is undone together.
  const nextTurn = () => Promise.resolve();
  const id = engine.addRichText('Hello', 0, 0, 48, 0, 0, 0, 1, '');
  for (const isUndone of [true, false]) {
    tool.tap({ hitId: id, x: 0, y: 0 });
    await nextTurn();
    tool.change('<br>');
    await nextTurn();
    // In the first round the text gets its words back from elsewhere before the editor closes, so
    // `cancel` must not remove it.
    if (isUndone) engine.updateText(id, 'Hello');
    tool.cancel();
    await nextTurn();
    expect(texts()).toEqual(isUndone ? ['Hello'] : []);
  }
  // The text returns with its words, not as an empty one.
  engine.undoLayerOp!();
  expect(texts()).toEqual(['Hello']);
});

test('a tap elsewhere finishes the new text where and as it stands', () => {
  tool.tap({ x: 0, y: 0 });
  tool.change('Old');
  tool.submit('Old');
  const old = lastId();
  tool.tap({ x: 10, y: 10 });
  const first = start.turn;
  tool.change('Hello');
  // A colour picked during typing is not for this text: its final message below still has red 0,
  // while the texts begun later have 1.
  engine.setColor(1, 0, 0, 1);
  tool.change('Hello!');
  sent = [];

  tool.tap({ hitId: old, x: 0, y: 0 });
  expect(edit.target).toBe(old);
  tool.cancel();
  expect(texts()).toEqual(['Old', 'Hello!']);
  expect(sent).toEqual(['final Hello! 10 0']);

  // From one new text to the next the editor has to start again too.
  tool.tap({ x: 20, y: 20 });
  tool.change('Next');
  tool.tap({ x: 30, y: 30 });
  // Three editors have opened since `first` was noted: the old text, the one at 20 and the one at
  // 30.
  expect(start.turn).toBeGreaterThan(first + 1);
  tool.change('Last');
  // An empty paragraph counts as no words, so "Last" is gone once the tool ends.
  tool.change('<p></p>');
  // Another tool.
  tool.end();
  expect(texts()).toEqual(['Old', 'Hello!', 'Next']);
  expect(sent.slice(1)).toEqual(['typing Next 20 1', 'final Next 20 1', 'typing Last 30 1', 'removed']);
});

test('a text that is typed while another drawing opens stays out of that one', () => {
  tool.tap({ x: 0, y: 0 });
  tool.change('Mine');
  sent = [];
  engine.clearAll!();
  tool.drawingLeft();
  tool.change('Mine alone');
  // Lets any message that is still held back go out, so that `sent` would show it.
  vi.runAllTimers();
  expect([edit, texts(), sent]).toEqual([NO_EDIT, [], []]);
});

test('a text whose HTML cannot be read is not opened, since that would empty it', () => {
  const id = engine.addRichText('<b>Stored</b>', 0, 0, 48, 0, 0, 0, 1, '');
  // Answers once without any HTML. The second tap below reads the real payload, and the text opens
  // with its source intact.
  const read = vi.spyOn(engine, 'getItemWirePayload').mockReturnValueOnce('{"kind":"richtext"}');
  tool.tap({ hitId: id, x: 0, y: 0 });
  expect([edit, onUnreadableText.mock.calls.length]).toEqual([NO_EDIT, 1]);
  read.mockRestore();
  tool.tap({ hitId: id, x: 0, y: 0 });
  expect([edit.target, getRichTextSource(id)]).toEqual([id, '<b>Stored</b>']);
});

test('one undo takes back one stay in the editor', async () => {
  for (const typed of [
    ['H', 'Hello'],
    ['Hello y', 'Hello you'],
  ]) {
    // With no text yet `hitId` is 0, which starts a new one; the second round opens the text made
    // by the first.
    tool.tap({ hitId: texts().length && lastId(), x: 0, y: 0 });
    for (const html of typed) {
      tool.change(html);
      await Promise.resolve();
    }
    tool.submit(typed[1]!);
    await Promise.resolve();
  }
  const seen = [0, 1].map(() => {
    engine.undoLayerOp!();
    return texts();
  });
  // Each word was typed in two turns, yet one undo goes from "Hello you" straight to "Hello", and
  // the next removes the text.
  expect(seen).toEqual([['Hello'], []]);
});

/** Types as a person does: each change in a turn of its own. */
async function type(...changes: string[]) {
  for (const html of changes) {
    tool.change(html);
    await Promise.resolve();
  }
}

test('undo takes back what was typed since the editor opened, there and on the canvas, and typing goes on', async () => {
  const events: string[] = [];
  engine.setOnEvent((name) => {
    events.push(name);
    // The tool has to hear of each undo and redo to bring the open editor in line with the canvas.
    if (name === 'undoStateChanged') tool.followHistory();
  });
  tool.tap({ x: 9, y: 9 });
  await type('H', 'Hello');
  tool.submit('Hello');
  await Promise.resolve();

  tool.tap({ hitId: lastId(), x: 0, y: 0 });
  await type('Hello y', 'Hello you');
  engine.undoLayerOp!();
  expect([start.html, texts()]).toEqual(['Hello', ['Hello']]);
  await type('Hello!');
  engine.undoLayerOp!();
  expect([start.html, texts()]).toEqual(['Hello', ['Hello']]);

  // The text's own beginning is taken back too, made again, and taken back for good.
  engine.undoLayerOp!();
  // The undo has gone past the text's creation while its editor is open: the editor is emptied but
  // not closed.
  expect([start.html, texts()]).toEqual(['', []]);
  engine.redoLayerOp!();
  expect([start.html, texts()]).toEqual(['Hello', ['Hello']]);
  engine.undoLayerOp!();
  await type('A', 'Anew');
  tool.submit('Anew');
  expect(texts()).toEqual(['Anew']);
  // The text is made again at the point of the first tap, although its item had been undone.
  expect(JSON.parse(engine.getItemWirePayload!(lastId()))).toMatchObject({ x: 9, y: 9 });
});

test.each(['new', 'old'])('a %s text is typed on though the canvas fails meanwhile', async (kind) => {
  tool.tap({ x: 0, y: 0 });
  await type('Hel');
  if (kind === 'old') {
    tool.submit('Hel');
    tool.tap({ hitId: lastId(), x: 0, y: 0 });
  }
  const failed = engine;
  const { turn } = start;
  const next = createEngine();
  // The new engine starts from what the old one held before it shut down, which is "Hel". "Hell"
  // is typed in between and is known to the tool alone.
  next.applyDocumentItems!(failed.getAllStrokesPayload!(), '{}');
  failed.shutdown!();
  await type('Hell');
  engine = next;
  // Has to come after `engine` is swapped, as the tool now writes the typed text into the new one.
  tool.canvasReplaced();
  expect(texts()).toEqual(['Hell']);
  await type('Hello');
  // An unchanged `turn` shows that the editor was not started again under the typist's hands.
  expect([texts(), start.turn]).toEqual([['Hello'], turn]);
  tool.submit('Hello!');
  expect(texts()).toEqual(['Hello!']);
});

test('undoing in between loses nothing', () => {
  tool.tap({ x: 0, y: 0 });
  tool.change('Hello');
  tool.submit('Hello');
  const hello = lastId();
  engine.undoLayerOp!();
  engine.redoLayerOp!();
  engine.updateText(hello, 'Changed elsewhere');
  tool.tap({ hitId: hello, x: 0, y: 0 });
  expect(getRichTextSource(hello)).toBe('Changed elsewhere');

  tool.tap({ x: 9, y: 9 });
  tool.change('Ne');
  // Takes the unfinished text off the canvas while its editor stays open; `submit` then has to add
  // it again.
  engine.undoLayerOp!();
  expect(texts()).toEqual(['Changed elsewhere']);
  tool.submit('New');
  expect(texts()).toEqual(['Changed elsewhere', 'New']);
});

test('what the canvas refuses stays in the editor, and late reports after the end write nothing', () => {
  tool.tap({ x: 0, y: 0 });
  const refuse = vi.spyOn(engine, 'addRichText').mockReturnValue(0);
  tool.change('Hello');
  // An id of 0 from `addRichText` is a refusal. `submit` reports false and the edit keeps its
  // place, so the same words can be sent again.
  expect(tool.submit('Hello')).toBe(false);
  expect(edit.at).not.toBeNull();
  refuse.mockRestore();
  expect(tool.submit('Hello')).toBe(true);
  // The edit is over by now, so neither an empty report nor one with words may touch the text that
  // was sent.
  tool.change('');
  tool.change('Hello again');
  expect(texts()).toEqual(['Hello']);
  expect(sent).toEqual(['final Hello 0 0']);
});
