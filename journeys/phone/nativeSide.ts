/**
 * What a phone brings for the app's script, as far as a story needs it: React Native's native modules, the app's native
 * package, and plain records in place of views. Nothing is drawn.
 */
import { MediaStream, MediaStreamTrack, RTCPeerConnection } from 'werift';
import { WebSocket } from 'ws';

// biome-ignore lint/suspicious/noExplicitAny: the script calls with what it likes
type Any = any;
type Run = (...args: Any[]) => Any;
/**
 * A native module as the script sees it: methods, plus plain values for constants.
 */
type Module = Record<string, Run | number | string | null>;

export interface PhoneSetup {
  /** What the secure storage holds. */
  stored: Record<string, string>;
  /** Turns an address that the app asks into one that answers. */
  locate(url: string): string;
}

/** A record in place of a view. */
export interface NativeView {
  tag: number;
  name: string;
  props: Record<string, Any>;
  /**
   * React's own handle for the view. It is handed back with every event so that React can find the
   * component concerned.
   */
  instance: unknown;
  children: NativeView[];
}

type Guard = (run: Run) => Run;
type Emit = (event: string, payload: unknown) => void;
type Timers = ReturnType<typeof createTimers>['globals'];

const nothing = () => {};
const WINDOW = { width: 412, height: 915, scale: 2.625, fontScale: 1 };
/**
 * The window's size in pixels, rounded down: 412 times 2.625 is 1081.5 and 915 times 2.625 is
 * 2401.875.
 */
const SURFACE = { width: 1081, height: 2401, scale: WINDOW.scale };
/**
 * Left, top, width and height, in the order that the measuring callbacks take them.
 */
const BOX = [0, 0, WINDOW.width, WINDOW.height];

/** Answers each call that has no answer of its own with `answer(name)`. */
const withDefault = (own: Module, answer: (name: string) => unknown): Module =>
  new Proxy(own, {
    // The made-up answer is stored in the module at the first request, so later requests get the
    // same function and comparisons by identity hold. Symbols are passed over and read as they
    // are.
    get(target, name: string) {
      // Who asks for "then" wants to know whether this is a promise.
      if (!(name in target) && typeof name === 'string' && name !== 'then') target[name] = () => answer(name);
      return target[name];
    },
  });

/** Puts the native side into the script's global object, before the bundle runs. */
export function installNativeSide(script: Any, { stored, locate }: PhoneSetup) {
  /** What the script threw or told as an error. */
  const exceptions: string[] = [];
  const report = (error: Any) => exceptions.push(String(error?.message ?? error));
  // Wraps what the script wants called later, so that an exception ends up in the list instead of
  // stopping Node. The wrapper returns nothing, and it does not catch a rejected promise, only
  // what is thrown during the call.
  const guard: Guard =
    (run) =>
    (...args) => {
      try {
        run(...args);
      } catch (error) {
        report(error);
      }
    };

  // Turned off by stop, after which late events from sockets or requests no longer reach the
  // script.
  let isOn = true;
  // Holds functions that give the script's modules, by name. The script fills it while the bundle
  // runs, so events and runApp depend on the bundle having been loaded.
  const callable: Record<string, () => Any> = {};
  const emit = guard(
    (event: string, payload: unknown) => isOn && callable.RCTDeviceEventEmitter!().emit(event, payload),
  );
  const timers = createTimers(guard);
  const network = createNetwork(emit, locate);
  const nativePackage = createNativePackage(script, emit, stored);
  const views = createViews();

  const modules: Record<string, Any> = {
    ...createSystem(timers.globals, guard),
    ...network.modules,
    ...nativePackage.modules,
  };
  const findModule = (name: string) => {
    // React Native works without it.
    if (name === 'FrameRateLogger') return null;
    // Some of its methods are for browsers alone.
    if (name === 'audio') return modules.audio;
    // A module nobody described becomes an empty record and is kept, so the answers that
    // withDefault adds to it last from one lookup to the next.
    modules[name] ??= {};
    // Methods of the app's own modules are mostly awaited, so an unknown one gives a promise of
    // null. For React Native's modules the answer is plain undefined.
    const isOurs = name.startsWith('Vyn');
    return withDefault(modules[name], (method) => {
      if (method === 'getConstants') return {};
      return isOurs ? Promise.resolve(null) : undefined;
    });
  };

  Object.assign(script, timers.globals, {
    // React Native takes what is told to "error" for an exception.
    console: { log: nothing, info: nothing, warn: nothing, error: nothing, debug: nothing },
    TextEncoder: class {
      /**
       * Builds the bytes with the script's own Uint8Array, so that an instanceof check within the
       * script holds even where its globals are not Node's.
       */
      encode = (text: string) => script.Uint8Array.from(Buffer.from(text));
    },
    RN$Bridgeless: true,
    RN$registerCallableModule: (name: string, make: () => Any) => {
      callable[name] = make;
    },
    // Returning true tells React Native that the exception has been dealt with.
    RN$handleException: (error: unknown) => {
      report(error);
      return true;
    },
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: (name: string) => VIEW_CLASSES[name] ?? {},
    nativeModuleProxy: new Proxy({}, { get: (_, name) => (typeof name === 'string' ? findModule(name) : undefined) }),
    nativeFabricUIManager: views.manager,
    nativeRuntimeScheduler: createScheduler(timers.globals),
  });

  return {
    ...nativePackage,
    exceptions,
    emit,
    shownViews: views.shown,
    sendToView: views.send,
    // Needs AppRegistry to be registered, and so works only after the bundle has run.
    runApp: () => callable.AppRegistry!().runApplication('Vyn', { rootTag: 11, initialProps: {}, fabric: true }, 0),
    stop() {
      // Comes first, because closing the sockets below gives off further events that must not
      // reach the script.
      isOn = false;
      network.stop();
      nativePackage.stop();
      timers.stop();
    },
  };
}

function createTimers(guard: Guard) {
  // Timers stay in the set after they have fired. Clearing such a timer does nothing, so stop can
  // go through them all.
  const running = new Set<NodeJS.Timeout>();
  const startWith =
    (start: (run: Run, ms?: number, ...args: unknown[]) => NodeJS.Timeout) =>
    (run: Run, ms?: number, ...args: unknown[]) => {
      const timer = start(guard(run), ms, ...args);
      running.add(timer);
      return timer;
    };
  const later = startWith(setTimeout);
  return {
    globals: {
      setTimeout: later,
      setInterval: startWith(setInterval),
      clearTimeout,
      clearInterval,
      // Stands for a screen of about 60 pictures a second, and hands over the current time as the
      // platform does.
      requestAnimationFrame: (draw: Run) => later(() => draw(performance.now()), 16),
      cancelAnimationFrame: clearTimeout,
    },
    stop() {
      // In Node clearTimeout also ends intervals, so one call serves both kinds.
      for (const timer of running) clearTimeout(timer);
    },
  };
}

/** React Native's own modules that give more than nothing. */
function createSystem({ setTimeout }: Timers, guard: Guard): Record<string, Module> {
  return {
    PlatformConstants: {
      // Presents an Android device, since `Version` and `Release` are what React Native reads
      // there.
      getConstants: () => ({ reactNativeVersion: { major: 0, minor: 86, patch: 0 }, Version: 35, Release: '15' }),
    },
    DeviceInfo: { getConstants: () => ({ Dimensions: { window: WINDOW, screen: WINDOW } }) },
    ImageLoader: { getSize: async () => ({ width: 300, height: 200 }) },
    NativeMicrotasksCxx: { queueMicrotask: (run) => queueMicrotask(guard(run)) },
    NativeIdleCallbacksCxx: { requestIdleCallback: (run) => setTimeout(run, 1), cancelIdleCallback: clearTimeout },
    NativePerformanceCxx: { now: () => performance.now() },
    NativeDOMCxx: {
      // Every view gets the whole window as its place. `measure` tells six numbers, the last two
      // being the position on the page, and `measureInWindow` tells four.
      measure: (_, tell) => tell(...BOX, 0, 0),
      measureInWindow: (_, tell) => tell(...BOX),
    },
    // Every movement is at its end at once.
    NativeAnimatedModule: {
      // The end is told through a timer, so that the call has returned before the script hears
      // that the movement is over.
      startAnimatingNode: (_, __, { toValue }, end) =>
        setTimeout(() => end({ finished: true, value: toValue, offset: 0 }), 1),
    },
  };
}

/** React Native's fetch and WebSocket stand on these. */
function createNetwork(emit: Emit, locate: PhoneSetup['locate']) {
  // The script picks the ids, and entries stay after a socket has closed, so a late `close` still
  // finds its socket.
  const sockets = new Map<number, WebSocket>();
  const blobs = new Map<string, Buffer>();

  // Tells the script about a reply in the order that React Native expects: status and headers,
  // then the data. The caller adds the completion once this is over. The address passed back is
  // the one the script asked for, not the one that was used.
  async function request(method: string, url: string, id: number, headers: Any, body: Any, responseType: string) {
    const reply = await fetch(locate(url), { method, headers, body: body?.string });
    const bytes = Buffer.from(await reply.arrayBuffer());
    emit('didReceiveNetworkResponse', [id, reply.status, Object.fromEntries(reply.headers), url]);
    let data: unknown = bytes.toString();
    // For a blob the bytes stay here and the script gets a note of where they are: request 7 gives
    // "blob-7". FileReaderModule later looks up the content by that id.
    if (responseType === 'blob') {
      const blobId = `blob-${id}`;
      data = { blobId, offset: 0, size: bytes.length };
      blobs.set(blobId, bytes);
    }
    emit('didReceiveNetworkData', [id, data]);
  }

  const modules: Record<string, Module> = {
    Networking: {
      // call[2] is the request's id. A failure is told as an event with its message instead of a
      // rejected promise, because the script waits for the event.
      sendRequest: (...call: Parameters<typeof request>) =>
        request(...call).then(
          () => emit('didCompleteNetworkResponse', [call[2], null, false]),
          (error) => emit('didCompleteNetworkResponse', [call[2], error.message, false]),
        ),
    },
    FileReaderModule: { readAsText: async ({ blobId }) => blobs.get(blobId)!.toString() },
    WebSocketModule: {
      connect(url, _protocols, { headers }, id) {
        const socket = new WebSocket(locate(url), { headers });
        sockets.set(id, socket);
        // Adds the socket's id to each event, since all sockets share the same event names.
        const tell = (event: string, payload: object) => emit(event, { id, ...payload });
        socket.on('open', () => tell('websocketOpen', {}));
        // Events carry text alone, so binary messages travel as base64, and `type` tells the
        // script to decode them. sendBinary does the same the other way round.
        socket.on('message', (data, isBinary) =>
          tell('websocketMessage', {
            type: isBinary ? 'binary' : 'text',
            data: data.toString(isBinary ? 'base64' : 'utf8'),
          }),
        );
        socket.on('close', (code, reason) => tell('websocketClosed', { code, reason: String(reason) }));
        // Without a listener for "error", Node would throw the error and end the process.
        socket.on('error', ({ message }) => tell('websocketFailed', { message }));
      },
      send: (text, id) => sockets.get(id)!.send(text),
      sendBinary: (base64, id) => sockets.get(id)!.send(Buffer.from(base64, 'base64')),
      close: (code, reason, id) => sockets.get(id)!.close(code, reason),
    },
  };
  const stop = () => {
    // Cuts the connections at once, without the closing handshake, so that an unwilling server
    // cannot hold up the end of the run.
    for (const socket of sockets.values()) socket.terminate();
  };
  return { modules, stop };
}

/** The app's own native modules: slots, files, system services, the drawing engine and a call's sound. */
function createNativePackage(script: Any, emit: Emit, stored: PhoneSetup['stored']) {
  const slots = new Map<string, number>();
  // Kept apart from the numbers, so the same name can be used in both without a clash.
  const texts = new Map<string, string>();
  const files = new Map<string, string>();
  /** The points of others' strokes. */
  const strokes: string[] = [];
  const connections: RTCPeerConnection[] = [];
  /** What the share sheet was opened with. */
  const shared: { mime: string; content: string }[] = [];

  // A missing file becomes a rejected promise, which lets the script's own error handling run for
  // `read`, `copy` and `shareFile`.
  const readFile = async (uri: string) => {
    const content = files.get(uri);
    if (content === undefined) throw new Error(`There is no file ${uri}`);
    return content;
  };

  const modules: Record<string, Module> = {
    VynSlots: {
      get: (name) => slots.get(name),
      // `void` makes the method return nothing instead of the map. A value that the script sets
      // itself raises no event here, unlike one that comes through setSlot.
      set: (name, value) => void slots.set(name, value),
      getData: (name) => texts.get(name),
      setData: (name, text) => void texts.set(name, text),
    },
    VynFs: {
      dirs: async () => ({ document: 'file:///documents/', cache: 'file:///cache/' }),
      read: readFile,
      write: async (uri, content) => void files.set(uri, content),
      copy: async (from, to) => void files.set(to, await readFile(from)),
    },
    VynSystemModule: {
      secureGet: async (key) => stored[key] ?? null,
      shareFile: async (uri: string, mime: string) => {
        // The content is read when the sheet opens, so the record holds what was shared even if
        // the file changes later.
        shared.push({ mime, content: await readFile(uri) });
      },
    },
    VynEngine: { create: () => createEngine(script, strokes) },
    audio: {
      configure: async () => {},
      start: async () => {},
      stop: async () => {},
      installWebRtc: () => installWebRtc(script, connections),
    },
  };

  return {
    modules,
    strokes,
    connections,
    shared,
    /** As native views do. */
    setSlot(name: string, value: number) {
      // Stored before the event goes out, so that a listener who reads the slot gets the new
      // value.
      slots.set(name, value);
      emit('VynValueChanged', { name, value });
    },
    stop() {
      for (const connection of connections) connection.close();
    },
  };
}

const STROKE = { id: 5, type: 'stroke', visible: true, opacity: 1 };
/**
 * One layer with one stroke, which is where the "1 item" in the layers panel comes from.
 */
const LAYER = { id: 1, name: 'Layer 1', visible: true, opacity: 1, children: [STROKE] };

/** An engine with one stroke on one layer. Others' strokes go into `strokes`. */
function createEngine(script: Any, strokes: string[]) {
  let tell: Run = nothing;
  const own: Module = {
    setOnEvent: (listener) => {
      tell = listener;
    },
    // Answered by the script's own timer, so the event comes after the call has returned, and stop
    // can still cancel it.
    requestBootRefresh: () => script.setTimeout(() => tell('bootRefreshDone', '{}'), 1),
    initGLES: () => true,
    getRenderWidth: () => SURFACE.width,
    getRenderHeight: () => SURFACE.height,
    getLayersJson: () => JSON.stringify([LAYER]),
    // push returns the new length, so the first stroke gets the id 6 and the next 7. None can
    // collide with the stroke that is there from the start, which has 5.
    applyCollabStroke: (_brushId, _brushState, points) => STROKE.id + strokes.push(points),
    // Uint8Array.from copies the bytes, so the buffer behind it holds just these nine. A Buffer's
    // own memory can be part of a larger shared block.
    exportDrawingAsync: async () => Uint8Array.from(Buffer.from('a picture')).buffer,
    exportMime: () => 'image/png',
    exportExt: () => 'png',
  };
  // Methods whose names suggest JSON give an empty list, as the script would fail to parse
  // undefined.
  return withDefault(own, (name) => (/^getAll|Json$|Payload$/.test(name) ? '[]' : undefined));
}

/** WebRTC in Node, with what a browser's has beside it. */
function installWebRtc(script: Any, connections: RTCPeerConnection[]) {
  // Take listeners and never call them, which is enough for code that merely registers and removes
  // them.
  const listeners = { addEventListener: nothing, removeEventListener: nothing };
  const createTrack = (kind: 'audio' | 'video') =>
    Object.assign(new MediaStreamTrack({ kind }), listeners, {
      getSettings: () => ({ deviceId: kind, width: 240, height: 320 }),
      getConstraints: () => ({}),
    });
  // Needs `script.navigator` to exist, so this cannot run before the script has set up its
  // globals.
  script.navigator.mediaDevices = {
    ...listeners,
    // Gives a single track: a video track as soon as video is asked for, otherwise an audio one.
    // No real camera or microphone is opened.
    getUserMedia: async ({ video }: { video?: unknown }) =>
      Object.assign(new MediaStream([createTrack(video ? 'video' : 'audio')]), listeners),
  };
  script.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration: ConstructorParameters<typeof RTCPeerConnection>[0]) {
      super(configuration);
      // Remembers each connection that the script opens, so that stories can read its state and
      // stop can close it.
      connections.push(this);
    }
  };
  Object.assign(script, { MediaStream, MediaStreamTrack });
}

/** Native view classes with attributes or events that a story needs. */
const VIEW_CLASSES: Record<string, object> = {
  VynSurface: { directEventTypes: { topSurfaceReady: { registrationName: 'onSurfaceReady' } } },
  VynSwipeable: { NativeProps: { command: 'String' } },
  VynVideoTrack: { NativeProps: { trackId: 'String' } },
};

/** Keeps what React Native would lay out and draw, and tells each view its size. */
function createViews() {
  let shown: NativeView[] = [];
  // Tags that have been told their size. Clones of a view keep its tag, so no view hears it twice,
  // however often the tree is drawn anew.
  const known = new Set<number>();
  let handle: Run = nothing;
  const send = (view: NativeView, event: string, payload: object) =>
    handle(view.instance, event, { target: view.tag, ...payload });

  // Walks the tree from parent to child and sends the first events to each new view. The drawing
  // surface and the safe area wait for theirs. The surface is told its size in pixels, everything
  // else in the window's units.
  function layOut(view: NativeView) {
    if (!known.has(view.tag) && view.instance) {
      known.add(view.tag);
      const [x, y, width, height] = BOX;
      if (view.name === 'VynSurface') send(view, 'topSurfaceReady', SURFACE);
      if (view.name === 'RNCSafeAreaProvider')
        send(view, 'topInsetsChange', {
          insets: { top: 24, bottom: 24, left: 0, right: 0 },
          frame: { x, y, width, height },
        });
      if (view.props.onLayout) send(view, 'topLayout', { layout: { x, y, width, height } });
    }
    view.children.forEach(layOut);
  }

  const manager = withDefault(
    {
      createNode: (tag, name, _, props, instance) => ({ tag, name, props: props ?? {}, instance, children: [] }),
      // React hands over just the props that changed, so they are laid over the old ones. The node
      // is copied and not altered, since the tree on show may still hold the old one.
      cloneNodeWithNewProps: (node, props) => ({ ...node, props: { ...node.props, ...props } }),
      // Starts with no children, because React appends the new ones afterwards. Keeping the old
      // list would show them twice.
      cloneNodeWithNewChildren: (node) => ({ ...node, children: [] }),
      cloneNodeWithNewChildrenAndProps: (node, props) => ({
        ...node,
        props: { ...node.props, ...props },
        children: [],
      }),
      createChildSet: () => [],
      appendChild: (parent, child) => {
        parent.children.push(child);
        return parent;
      },
      appendChildToSet: (set, child) => void set.push(child),
      completeRoot: (_, children) => {
        // Replaces the whole tree at once, so those who read it see either the old state or the
        // new one.
        shown = children;
        // The events wait for a timer, as React must finish the commit before it can take them.
        setTimeout(() => children.forEach(layOut));
      },
      registerEventHandler: (handler) => {
        handle = handler;
      },
    },
    nothing,
  );
  // `shown` is given as a function because the variable gets a new tree with every commit.
  return { manager, shown: () => shown, send };
}

function createScheduler({ setTimeout }: Timers) {
  // Runs a task once. If it returns a function, work remains, and that function takes the task's
  // place for another turn. A cancelled task has null here and ends without doing anything.
  const run = (task: { run: Run | null }) => {
    const next = task.run?.(false);
    if (typeof next !== 'function') return;
    task.run = next;
    setTimeout(run, 0, task);
  };
  return {
    // The priority is ignored. The task object is returned because cancelling works by emptying
    // its `run`, which also stops a continuation.
    unstable_scheduleCallback(_: number, callback: Run) {
      const task = { run: callback };
      setTimeout(run, 0, task);
      return task;
    },
    unstable_cancelCallback: (task: { run: Run | null }) => {
      task.run = null;
    },
    // Never asks React to pause, so a piece of work is done in one go and stories do not depend on
    // how fast the machine is.
    unstable_shouldYield: () => false,
    unstable_requestPaint: nothing,
    unstable_now: () => performance.now(),
  };
}
