/*
 * Lets a finger on a divider resize a column of the table without a render for each move. Columns
 * listens at the root, keeps the dragged widths and lays them over the cells that carry the
 * column's id; a framework write makes it lay them on again. Phases and widths go out through
 * send. A changed column list ends the overrides and gives the widths back to the script.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { VynTableColumn, VynTableResize } from '#/native-package/views/VynTable';
import { type NativeProps, useElement } from './element';
import { onFrameworkWrite, writeNatively } from './frameworkWrites';
import { overrideSize } from './overrides';
import { followTouch, takePress } from './touch';
import { DIVIDER } from './touchability';

type Send = (event: NativeEvent<VynTableResize>) => void;

/**
 * Mouse, touch and click events are caught along with pointerdown, since a handler behind the
 * handle may listen to them instead.
 */
const TOUCH_EVENTS = [
  'pointerdown',
  'mousedown',
  'mouseup',
  'touchstart',
  'touchmove',
  'touchend',
  'touchcancel',
  'click',
];

class Columns {
  #root: HTMLElement;
  #list = '';
  #columns: VynTableColumn[] = [];
  /** Widths that the finger has given, until the script lays the table out anew. */
  #dragged = new Map<string, number>();
  #onHandle = false;
  #unwatch: () => void;
  send: Send = () => {};

  constructor(root: HTMLElement) {
    this.#root = root;
    this.#unwatch = onFrameworkWrite(root, () => {
      for (const [key, width] of this.#dragged) this.#show(key, width);
    });
    // Listens in the capture phase, so the root sees the event before the elements inside it.
    for (const type of TOUCH_EVENTS) root.addEventListener(type, this.#sift, true);
  }

  set(list: string) {
    // A render with the same columns keeps what the finger has set.
    if (list === this.#list) return;
    this.#list = list;
    this.#columns = JSON.parse(list);
    // Copied first, because the map must be empty before the overrides go: its entries are what is
    // laid on again after a framework write.
    const dragged = [...this.#dragged.keys()];
    this.#dragged.clear();
    for (const key of dragged) {
      this.#show(key, null);
      // A column that is no longer in the list has no width here and just loses its override.
      const width = this.#columns.find((column) => column.key === key)?.width;
      // What the script has laid out at the dragged width looks untouched, and went back to the one before.
      if (width !== undefined)
        writeNatively(() => this.#cells(key, (cell) => cell.style.setProperty('width', `${width}px`)));
    }
  }

  dispose() {
    this.#unwatch();
    for (const type of TOUCH_EVENTS) this.#root.removeEventListener(type, this.#sift, true);
  }

  /** What begins on a handle reaches neither the header behind it nor anybody else. */
  #sift = (event: Event) => {
    if (event.type === 'pointerdown') {
      const handle = (event.target as Element).closest(`[id^="${DIVIDER}"]`);
      // Stays set until the next pointerdown, so the events that follow a release, such as the
      // click, are held back too.
      this.#onHandle = handle !== null;
      if (handle) this.#press(event as PointerEvent, handle.id.slice(DIVIDER.length));
    }
    if (this.#onHandle) event.stopPropagation();
  };

  #press(press: PointerEvent, key: string) {
    const column = this.#columns.find((each) => each.key === key);
    if (!column || !takePress(press)) return;
    // Until the list changes, column.width is still the old one. After a drag from 100 to 150 the
    // next drag starts at 150.
    const start = this.#dragged.get(column.key) ?? column.width;
    let width = start;
    // Reads width when called: "begin" tells the starting width, the later phases the one last
    // set.
    const report = (phase: string) => this.send({ nativeEvent: { colKey: column.key, width, phase } });
    const follow = (event: PointerEvent) => {
      // With a start of 100 and limits of 48 and 360, a finger 210 to the left gives -110 and so
      // 48.
      width = Math.min(column.max, Math.max(column.min, start + event.clientX - press.clientX));
      this.#dragged.set(column.key, width);
      this.#show(column.key, width);
    };
    const touch = followTouch(this.#root, press, {
      move(event) {
        follow(event);
        report('move');
      },
      end(event) {
        // Without an event the last width stands, and the end is told all the same.
        if (event) follow(event);
        report('end');
      },
    });
    // Claimed at once, without waiting for a direction: a press on a handle can only mean
    // resizing.
    touch.claim();
    report('begin');
  }

  #show(key: string, width: number | null) {
    this.#cells(key, (cell) => overrideSize(cell, 'width', width));
  }

  #cells(key: string, act: (cell: HTMLElement) => void) {
    // The same id occurs once in each row, so the search has to return them all rather than the
    // first. The key is escaped because it becomes part of a selector.
    for (const cell of this.#root.querySelectorAll<HTMLElement>(`[id="${CSS.escape(`it:cell:${key}`)}"]`)) act(cell);
  }
}

export function VynTable({
  columns,
  onVynTableResize,
  ref,
  ...view
}: NativeProps & { columns: string; onVynTableResize?: Send }) {
  const [element, setElement] = useElement(ref);
  const table = useRef<Columns>(null);
  // This effect has to come before the next one, which uses the object it makes.
  useLayoutEffect(() => {
    table.current = new Columns(element.current);
    return () => table.current!.dispose();
  }, [element]);
  useLayoutEffect(() => {
    table.current!.send = (event) => onVynTableResize?.(event);
    table.current!.set(columns);
  });
  return <View {...view} ref={setElement} />;
}
