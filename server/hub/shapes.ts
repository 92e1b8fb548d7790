/** What each call must bring: nobody is taken at their word, and one unreadable call must not reach the others. */
import type { CollabMethod } from '#/lib/collab/protocol';
import { isReaction } from '#/lib/collab/reactions';
import { isShallow } from '../shallow';

/**
 * A check only answers true or false and takes any value at all, so none may assume a type before
 * it has tested for it.
 */
type Check = (value: unknown) => boolean;

/**
 * The limit is inclusive and counts UTF-16 units, not bytes. An empty string passes; where one
 * must not, `id` is used instead.
 */
const text =
  (longest = 200): Check =>
  (value) =>
    typeof value === 'string' && value.length <= longest;
const id: Check = (value) => typeof value === 'string' && value !== '' && value.length <= 200;
/**
 * Unlike the global isFinite, this converts nothing: '5', null, NaN and Infinity all fail.
 */
const number: Check = Number.isFinite;
const flag: Check = (value) => typeof value === 'boolean';
const anything: Check = () => true;
/**
 * Undefined counts as null, so a member left out of an object and an argument left off the end of
 * a call both pass.
 */
const orNull =
  (check: Check): Check =>
  (value) =>
    value === null || value === undefined || check(value);
/**
 * An empty list passes. Where a minimum is needed it is asked for separately, as the children of a
 * group do with at least 2.
 */
const list =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check);
/**
 * Only the named members are looked at and others pass unread, so `record({})` accepts any object
 * that is neither null nor an array. A missing member reaches its check as undefined and fails
 * unless that check is wrapped in `orNull`.
 */
const record =
  (members: Record<string, Check>): Check =>
  (value) =>
    typeof value === 'object' &&
    value !== null &&
    !Array.isArray(value) &&
    Object.entries(members).every(([key, check]) => check((value as Record<string, unknown>)[key]));
const oneOf =
  (...values: unknown[]): Check =>
  (value) =>
    values.includes(value);

const CHAT = 500;
/**
 * Counted in UTF-16 units like every `text` limit, and shared by the html of a text box and an
 * uploaded workspace state.
 */
const MARKUP = 8_000_000;

const base = { id, owner: orNull(text()), layerWire: orNull(text()) };
const place = { x: number, y: number };
const size = { width: number, height: number };
const stroke = record({ ...base, brushId: text(), brushState: record({}), points: list(record(place)) });
const textBox = record({
  ...base,
  ...place,
  html: text(MARKUP),
  fontSize: number,
  r: number,
  g: number,
  b: number,
  a: number,
  fontFamily: text(),
});
/** A file of the room or of the web: never something on somebody's device. */
const isShared: Check = (value) =>
  typeof value === 'string' && value.length <= 20_000 && /^(collab:\/\/files\/|https?:\/\/)/i.test(value);
/** What an image on the canvas may show: apparatus, too. */
export const isImageSource = (source: string) => isShared(source) || source.startsWith('lab://');
const galleryItem = record({
  kind: oneOf('media-library-item'),
  id,
  name: text(1000),
  fileUrl: isShared,
  fileId: text(20_000),
  mimeType: text(),
});
const ITEMS: Record<string, Check> = {
  stroke,
  text: textBox,
  richtext: record({ ...base, ...place, paragraph: record({}) }),
  group: record({ ...base, children: (value) => list(id)(value) && (value as unknown[]).length >= 2 }),
  image: record({ ...base, ...place, ...size, src: text(20_000) }),
  'media-library-item': galleryItem,
};

/**
 * An item without a kind is taken for a stroke. Null also ends up there, and the stroke's own
 * record check then refuses it. Object.hasOwn keeps a kind such as 'constructor' from finding
 * something inherited in place of a check.
 */
export const isItem: Check = (value) => {
  const kind = (value as { kind?: unknown } | null)?.kind ?? 'stroke';
  return typeof kind === 'string' && Object.hasOwn(ITEMS, kind) && ITEMS[kind]!(value);
};

/**
 * Only `op` and `layer` are required, and the rest is not tied to the operation: { op: 'rename',
 * layer: 'a' } passes without a name. Whoever carries out the operation has to expect the gap.
 */
export const isLayerOp = record({
  op: oneOf('create', 'remove', 'rename', 'visible', 'locked', 'opacity', 'blend', 'reorder', 'moveItem'),
  layer: id,
  name: orNull(text(1000)),
  index: orNull(number),
  visible: orNull(flag),
  locked: orNull(flag),
  opacity: orNull(number),
  blend: orNull(number),
  item: orNull(id),
  group: orNull(id),
});
const tool = record({ brushId: text(), brushState: record({}), layerWire: orNull(text()) });
const points = list(record({ ...place, pressure: orNull(number) }));
/**
 * Shared by the final transform and the live one, so both take the same eight arguments: the item
 * ids, then seven finite numbers.
 */
const transform = [list(id), number, number, number, number, number, number, number];
// Who calls is known already: what the app says about it is not read.
const who = [anything, anything, anything];

/**
 * Checks stand in the order of the arguments. The Record type makes a method without an entry a
 * compile error, and `isMethod` reads the same keys, so a name is callable exactly when it is
 * listed here. An empty list means that no argument is looked at.
 */
const SHAPES: Record<CollabMethod, Check[]> = {
  CreateRoom: [...who, orNull(text())],
  JoinRoom: [text(), ...who],
  LeaveRoom: [],
  SendStroke: [isItem],
  RemoveStrokes: [list(id)],
  ReplaceItems: [record({ removed: list(id), added: list(isItem) })],
  PeekRoom: [text()],
  RejoinRoom: [text(), ...who],
  StrokeBegin: [id, tool],
  StrokePoints: [id, points],
  StrokeReshapeLive: [id, number, flag, points],
  StrokeEnd: [id, points, tool],
  TextTyping: [id, textBox],
  TextFinalized: [id, textBox],
  TextRemoved: [id],
  ImageAdded: [record({})],
  ItemTransformed: [id, record({ ...place, rotation: orNull(number) })],
  ItemPropertyChanged: [id, text(), text()],
  ItemReordered: [id, oneOf('front', 'back')],
  ItemsFlipped: [list(id), text(), number, number],
  ApplyItemsTransform: transform,
  SelectionLiveTransform: transform,
  SelectionLiveEnd: [flag],
  LayerOp: [isLayerOp],
  MediaLibraryItemAdded: [galleryItem],
  MediaLibraryItemRemoved: [text(20_000)],
  MediaLibraryItemRenamed: [text(20_000), text(1000)],
  SendMessage: [text(Infinity)],
  SendPrivateMessage: [id, text(Infinity)],
  SendReaction: [(value) => typeof value === 'string' && isReaction(value)],
  ToggleHandRaise: [],
  UpdateMediaState: [orNull(flag), orNull(flag)],
  ReportVideoActivity: [flag, flag, flag],
  GetChainState: [],
  ResyncFrom: [number],
  UpdateDrawingName: [text(1000), orNull(text())],
  UploadCanvasItems: [list(anything)],
  UploadWorkspaceState: [text(MARKUP)],
  SendViewportUpdate: [number, number, number, number, number, orNull(number)],
  StartFollowing: [id],
  StopFollowing: [],
  RequestFloor: [],
  ReleaseFloor: [],
  FloorHeartbeat: [],
  GrantOpenMic: [id, flag],
  EnableVoiceFilter: [flag],
  KickParticipant: [id],
  TransferHost: [id],
  LowerHand: [id],
  LowerAllHands: [],
  BlockParticipant: [id],
  MuteParticipant: [id],
  ToggleParticipantCamera: [id],
  AcceptCamera: [],
  DeclineCamera: [],
  SubscribeClass: [flag],
  RingClass: [oneOf('board', 'all'), orNull(text(CHAT)), orNull(text(CHAT))],
  DeclineRing: [id],
  RingFeedback: [id, oneOf('joined', 'cancelled')],
  ClearCanvas: [],
};

/**
 * Own keys only, so 'toString' is no method. Ask this before `fits`, which looks up the name
 * without testing it.
 */
export const isMethod = (name: unknown): name is CollabMethod =>
  typeof name === 'string' && Object.hasOwn(SHAPES, name);

/**
 * The checks are walked, not the arguments: surplus arguments are ignored and missing ones are
 * checked as undefined. For UpdateDrawingName, ['Plan'] passes because the second check is
 * `orNull`, while [] fails at the first. `isShallow` comes first, and if it says no, no check
 * runs.
 */
export const fits = (method: CollabMethod, args: unknown[]): boolean =>
  isShallow(args) && SHAPES[method].every((check, index) => check(args[index]));
