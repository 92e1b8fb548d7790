/**
 * The practice partner: somebody to draw with, for who is alone. It has a room that is always open, and comes into any
 * other when it is called in the chat. It is connected like everybody else.
 */
import brushes from '#/lib/brushManifest.json';
import type { CollabCalls, CollabEvent, CollabEvents, CollabMethod } from '#/lib/collab/protocol';
import type { WirePoint } from '#/lib/collab/wire';
import { SEPARATOR } from './frames';
import type { Hub } from './hub';
import { forgetItems } from './recordLog';
import type { Person, Room, Seat } from './room';
import { joinRoom, openRoom } from './seats';

export const PARTNER: Person = { id: 'u-partner', name: 'Practice Partner', image: '/static/portraits/partner.png' };
const PARTNER_ROOM = 'PARTNER';
const CALL = 'partner';

const LAYER = 'layer-partner';
const PEN = brushes.families.flatMap((family) => family.brushes).find(({ name }) => name === 'Pen')!.id;
const LOOK_AROUND_MS = 4000;
const POINT_MS = 30;
const POINTS_AT_ONCE = 3;

type Event = { [Name in CollabEvent]: { target: Name; payload: CollabEvents[Name] } }[CollabEvent];

/** Down to here the bars of a phone cover the canvas. */
const BARS = 140;

/** A wave, then a loop, each a little further down than the last. */
function drawShape(count: number): WirePoint[] {
  const top = BARS + 80 + (count % 6) * 80;
  return Array.from({ length: 60 }, (_, step) => {
    const turn = (step / 59) * 2 * Math.PI;
    const place =
      count % 2 === 0
        ? { x: 60 + step * 4, y: top + 30 * Math.sin(turn * 2) }
        : { x: 180 + 90 * Math.sin(turn), y: top + 35 - 35 * Math.cos(turn) };
    return { ...place, pressure: 0.3 + 0.4 * Math.sin(turn / 2) };
  });
}

/** Sits down in `room` and keeps whoever comes company until all have left. */
function sitDown(hub: Hub, room: Room) {
  const { clock } = hub.state;
  const isHome = room.code === PARTNER_ROOM;
  const timers = new Set<() => void>();
  let layerWire: string | undefined;
  let shapes = 0;

  const later = (ms: number, task: () => void) => {
    const cancel = clock.after(ms, () => {
      timers.delete(cancel);
      task();
    });
    timers.add(cancel);
  };
  const call = <Method extends CollabMethod>(method: Method, ...args: Parameters<CollabCalls[Method]>) => {
    try {
      hub.call(connection, method, args);
      hub.confirm(connection, connection.calls);
    } catch {
      // It was sent away, or whom it meant has left.
    }
  };
  const others = (): Seat[] => [...room.seats.values()].filter(({ person }) => person.id !== PARTNER.id);

  function draw() {
    const id = `${PARTNER.id}-${clock.now().toString(36)}-${shapes}`;
    const color = shapes % 2 === 0 ? [0.13, 0.45, 0.85] : [0.9, 0.35, 0.2];
    const brushState = { brushId: PEN, width: 6, opacity: 1, smoothness: 0.3, color };
    const tool = { brushId: PEN, brushState, layerWire };
    const points = drawShape(shapes);
    shapes += 1;
    call('StrokeBegin', id, tool);
    for (let at = 0; at < points.length; at += POINTS_AT_ONCE) {
      later((at / POINTS_AT_ONCE) * POINT_MS, () => call('StrokePoints', id, points.slice(at, at + POINTS_AT_ONCE)));
    }
    later((points.length / POINTS_AT_ONCE) * POINT_MS, () => {
      call('StrokeEnd', id, points, tool);
      const finished = points.map(({ x, y, pressure }) => ({ x, y, p: pressure }));
      call('SendStroke', { id, kind: 'stroke', ...tool, points: finished });
    });
  }

  function write(name: string) {
    const id = `t-${PARTNER.id}-${clock.now().toString(36)}`;
    const box = { x: 60, y: BARS, fontSize: 28, r: 0.2, g: 0.2, b: 0.25, a: 1, fontFamily: '' };
    call('TextFinalized', id, { id, kind: 'text', html: `<p>Hello, ${escapeHtml(name)}!</p>`, ...box, layerWire });
  }

  /** Shows a newcomer what happens in a room. */
  function welcome(userId: string, name: string) {
    const first = name.split(' ')[0]!;
    later(800, () => call('SendMessage', `Hello, ${first}! Draw something, and I draw along.`));
    later(1500, draw);
    later(4000, draw);
    later(6500, () => write(first));
    later(8000, () => call('SendReaction', '👏'));
    later(9000, () => call('ToggleHandRaise'));
    later(20_000, () => call('ToggleHandRaise'));
    later(11_000, () => {
      if (room.seats.has(userId)) call('StartFollowing', userId);
    });
  }

  function hear({ target, payload }: Event) {
    if (target === 'LayerOpsBatch') layerWire ??= payload.ops.find(({ op }) => op === 'create')?.layer;
    if (target === 'LayerOp' && payload.payload.op === 'create') layerWire ??= payload.payload.layer;
    if (target === 'ParticipantJoined') welcome(payload.userId, payload.displayName);
    if (target === 'CameraRequested') later(1500, () => call('DeclineCamera'));
    // It is company, and leads no room but its own.
    if (target === 'HostChanged' && payload === PARTNER.id && others()[0]) {
      call('TransferHost', others()[0]!.person.id);
    }
    if (target === 'ParticipantLeft' && others().length === 0) {
      if (isHome) tidyUp();
      else goAway();
    }
    if (target === 'Kicked') goAway();
  }

  /** The next visitor finds an empty canvas. */
  function tidyUp() {
    for (const cancel of [...timers]) cancel();
    timers.clear();
    shapes = 0;
    call('LowerAllHands');
    forgetItems(room);
  }

  function goAway() {
    for (const cancel of [...timers]) cancel();
    stopLooking();
    if (connection.seat) call('LeaveRoom');
    hub.disconnect(connection);
  }

  const connection = hub.connect(
    PARTNER,
    (frame) => {
      const { target, arguments: args } = JSON.parse(frame.replace(SEPARATOR, ''));
      // After whoever caused it has been answered.
      clock.after(0, () => hear({ target, payload: args?.[0] }));
    },
    () => {},
  );
  const stopLooking = clock.every(LOOK_AROUND_MS, () => {
    const time = clock.now() / 5000;
    if (others().length > 0) call('SendViewportUpdate', 412, 800, 20 * Math.sin(time), 20 * Math.cos(time), 1, 0);
  });
  joinRoom(room, connection);
  if (isHome) {
    layerWire = LAYER;
    const look = { visible: true, locked: false, opacity: 1, blend: 0 };
    call('LayerOp', { op: 'create', layer: LAYER, name: 'Layer 1', index: 0, ...look });
    call('UpdateDrawingName', 'Practice room', 'practice-room');
    call('SendViewportUpdate', 412, 800, 0, 0, 1, 0);
  } else {
    for (const { person } of others().slice(0, 1)) welcome(person.id, person.name);
  }
}

const escapeHtml = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;');

/** Opens its room, and listens for being called into others. */
export function invitePartner(hub: Hub) {
  sitDown(hub, openRoom(hub.state, PARTNER, PARTNER_ROOM));
  hub.state.hearMessage = ({ room }, text) => {
    if (text.trim().toLowerCase() === CALL && !room.seats.has(PARTNER.id)) sitDown(hub, room);
  };
}
