/*
 * Drives both stream classes only through their reader and writer. The source's controller is
 * captured, so each test decides when chunks, the close or an error arrive.
 */
import { expect, test } from 'vitest';
import { SimpleReadableStream, SimpleWritableStream } from './streams';

type Controller = { enqueue(chunk: string): void; close(): void; error(reason: unknown): void };

/**
 * The stream calls start inside its constructor, so controller is set before this returns.
 */
function open() {
  let controller!: Controller;
  const start = (given: Controller) => {
    controller = given;
  };
  const reader = new SimpleReadableStream<string>({ start }).getReader();
  return { reader, controller };
}

test('what comes before or after it is asked for is read once, in order, up to the end', async () => {
  const { reader, controller } = open();
  controller.enqueue('a');
  // The first read takes the queued chunk; the other two wait, and are settled in turn by the
  // enqueue and the close.
  const reads = [reader.read(), reader.read(), reader.read()];
  controller.enqueue('b');
  controller.close();
  expect(await Promise.all(reads)).toEqual([{ done: false, value: 'a' }, { done: false, value: 'b' }, { done: true }]);
  expect(await reader.read()).toEqual({ done: true });
});

test('a broken connection reaches who waits and who asks later', async () => {
  const { reader, controller } = open();
  const waiting = reader.read();
  controller.error(new Error('cut'));
  await expect(waiting).rejects.toThrow('cut');
  await expect(reader.read()).rejects.toThrow('cut');
});

test('what can not be written is told to the writer', async () => {
  // Throws plainly; the writer's async write turns that into a rejection.
  const write = () => {
    throw new Error('closed');
  };
  await expect(new SimpleWritableStream({ write }).getWriter().write('a')).rejects.toThrow('closed');
});
