/** A phone without a screen: runs the app's phone bundle in an engine with no more than a phone's has, and uses it. */
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import vm from 'node:vm';
import { installNativeSide, type NativeView, type PhoneSetup } from './nativeSide.ts';

/** As long as in a browser: a busy machine is slow. */
const PATIENCE_MS = 120_000;

/** Node's engine has more than the phone's. */
const REMOVE_EXTRAS = `
  for (const name of ['WebAssembly', 'SharedArrayBuffer', 'Iterator']) delete globalThis[name];
  for (const name of Object.getOwnPropertyNames(Intl))
    if (!['DateTimeFormat', 'NumberFormat', 'Collator', 'getCanonicalLocales'].includes(name)) delete Intl[name];
  delete Object.groupBy;
  delete Map.groupBy;
  delete Array.fromAsync;
  delete Promise.withResolvers;
`;

/** A view and those around it, the nearest first. */
type Path = [NativeView, ...NativeView[]];

const isText = ({ name }: NativeView) => /Text$/.test(name);
const takesTouches = (view: NativeView) => isText(view) || view.props.pointerEvents !== 'none';
const covers = ({ props }: NativeView) =>
  props.position === 'absolute' && [props.left, props.right, props.top, props.bottom].every((inset) => inset === 0);

/** Nothing has a place here; what comes later lies above. */
function topmost(view: NativeView): NativeView {
  const child = view.children.findLast((each) => each.instance && takesTouches(each));
  return child ? topmost(child) : view;
}

/** What a touch there reaches. Views with `pointerEvents` "none" let it through to what lies beneath; texts can't. */
function touchedAt(path: Path): NativeView {
  const passed = path.findLastIndex((view) => !takesTouches(view));
  if (passed < 0) return path.find(({ name }) => name !== 'RCTRawText')!;
  for (let at = passed; at < path.length - 1; at++) {
    const { children, props } = path[at + 1]!;
    const beneath = children.slice(0, children.indexOf(path[at]!)).findLast(covers);
    if (beneath) return topmost(beneath);
    if (props.pointerEvents !== 'box-none') return path[at + 1]!;
  }
  throw new Error('Nothing takes touches there');
}

export function startPhone(bundle: string, setup: PhoneSetup) {
  const engine = vm.createContext();
  vm.runInContext(REMOVE_EXTRAS, engine);
  const native = installNativeSide(vm.runInContext('globalThis', engine), setup);
  vm.runInContext(readFileSync(bundle, 'utf8'), engine, { filename: 'vyn.js' });
  native.runApp();

  function* paths(children = native.shownViews(), around: NativeView[] = []): Generator<Path> {
    for (const view of children) {
      if (view.props.display === 'none') continue;
      const path: Path = [view, ...around];
      yield path;
      yield* paths(view.children, path);
    }
  }
  /** All that are not hidden. */
  const views = () => [...paths()].map(([view]) => view);
  const texts = () => views().flatMap(({ name, props }) => (name === 'RCTRawText' ? [props.text as string] : []));

  /** Waits until `check` gives something, and gives that; `missing` says what is wrong if it never does. */
  async function until<Result>(check: () => Result | undefined | false, missing: string): Promise<Result> {
    const end = Date.now() + PATIENCE_MS;
    for (;;) {
      // A phone would not go on.
      if (native.exceptions.length > 0)
        throw new Error(`${missing}. The script threw: ${native.exceptions.join('\n')}`);
      const result = check();
      if (result) return result;
      if (Date.now() > end) throw new Error(`${missing}. On the screen: ${texts().join(' | ')}`);
      await sleep(50);
    }
  }

  return {
    ...native,
    views,
    texts,
    until,
    /** Touches what has that text or label, as soon as it is there. */
    async press(label: string) {
      const isWanted = ([{ props }]: Path) => props.text === label || props.accessibilityLabel === label;
      const path = await until(() => [...paths()].findLast(isWanted), `There is no "${label}"`);
      const view = touchedAt(path);
      for (const event of ['topTouchStart', 'topTouchEnd']) {
        const place = { pageX: 5, pageY: 5, locationX: 5, locationY: 5 };
        const touch = { ...place, target: view.tag, identifier: 0, force: 0, timestamp: performance.now() };
        const touches = event === 'topTouchStart' ? [touch] : [];
        native.sendToView(view, event, { ...touch, touches, targetTouches: touches, changedTouches: [touch] });
        await sleep(80);
      }
    },
    async type(placeholder: string, text: string) {
      const isField = ({ props }: NativeView) => props.placeholder === placeholder;
      const field = await until(() => views().find(isField), `There is no field "${placeholder}"`);
      native.sendToView(field, 'topFocus', {});
      native.emit('keyboardDidShow', { endCoordinates: { screenX: 0, screenY: 600, width: 412, height: 315 } });
      native.sendToView(field, 'topChange', { text, eventCount: 1 });
    },
  };
}
