import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import type { DocumentItem, LayerRecord } from '#/native-package';
import { createModules } from '../../../../../host/engine/assemble';
import { createHandle } from '../../../../../host/engine/createEngine';
import { takeUpload } from '../../../../../server/hub/drawing';
import { createHub, type Hub } from '../../../../../server/hub/hub';
import { createNetwork, memoryConnection } from '../../../../../server/hub/memoryConnection';
import { welcomeHost } from '../../../../../server/hub/seats';
import { memoryStore } from '../../../../../server/store';
import { createCollabClient } from '../collabClient';
import { createCollabStore } from '../collabStore';
import { createCanvasSync } from './canvasSync';

let hub: Hub;

type TestPerson = ReturnType<typeof createTestPerson>;

function createTestPerson(id: string) {
  const network = createNetwork();
  const store = createCollabStore();
  const person = { id, name: `Person ${id}`, image: null };
  store.getState().setLocalUser(id, person.name);
  const client = createCollabClient({
    store,
    createConnection: () => memoryConnection({ hub: () => hub, person, network }),
  });
  const modules = createModules();
  const engine = createHandle(modules);
  const sync = createCanvasSync({
    store,
    ownRecords: client.ownRecords,
    getEngine: () => engine,
    getHub: () => client.hub,
    drawings: { enter: resetDocumentSurface },
    async upload(_, roomId) {
      const wires = new Map(
        (JSON.parse(engine.getLayersJson()) as LayerRecord[]).map((layer) => [
          layer.id,
          engine.getLayerCollabId!(layer.id),
        ]),
      );
      const items = (JSON.parse(engine.getAllStrokesPayload!()) as DocumentItem[]).map(
        ({ lid: _, layerId, ...item }) => ({
          ...item,
          layerWire: wires.get(layerId),
        }),
      );
      await new Promise((resolve) => setTimeout(resolve, 20));
      const seat = hub.house.rooms.get(roomId)?.seats.get(id);
      if (!seat) throw new Error('No seat');
      takeUpload(seat, items);
      welcomeHost(seat);
    },
  });
  engine.setOnEvent(sync.onEvent);
  client.registerHandlers(sync.handlers);
  return { id, client, store, network, engine, core: modules.core, sync, room: () => store.getState() };
}

/** What is on somebody's canvas, by the names that hold for everybody. */
function sheetOf({ engine }: TestPerson) {
  const layers: LayerRecord[] = JSON.parse(engine.getLayersJson(false));
  const items: DocumentItem[] = JSON.parse(engine.getAllStrokesPayload!());
  return layers.map(({ id, name, visible, locked, opacity, blend_mode }) => ({
    layer: engine.getLayerCollabId!(id),
    name,
    visible,
    locked,
    opacity,
    blend_mode,
    items: items
      .filter(({ layerId }) => layerId === id)
      .map(({ lid: _, layerId: __, order: ___, ...item }) => rounded(item)),
  }));
}

const rounded = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value), (_, each) => (typeof each === 'number' ? Math.round(each * 20) / 20 + 0 : each));

beforeEach(() => {
  vi.useFakeTimers({ now: 1e12 });
  vi.spyOn(console, 'info').mockImplementation(() => {});
  hub = createHub({ store: memoryStore() });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

async function openRoom(...ids: string[]): Promise<TestPerson[]> {
  const people = ids.map((id) => createTestPerson(id));
  const [host, ...guests] = people;
  void host!.client.createRoom();
  await pass();
  for (const { client } of guests) void client.joinRoom(host!.room().inviteCode!);
  await pass();
  return people;
}

const pen = (x: number) => ({
  brushId: 'pen',
  state: { brushId: 'pen', width: 4, opacity: 1, smoothness: 0, color: [0, 0, 0] as [number, number, number] },
  points: new Float64Array([x, 0, 0.5, 1, 1, 1, x + 10, 5, 0.5, 1, 1, 1]),
});

const draw = ({ core }: TestPerson, x: number) => {
  core.strokeBegan(false);
  core.strokeEnded(pen(x));
};

test('each sees what the other draws, once', async () => {
  const [a, b] = await openRoom('a', 'b');
  draw(a!, 1);
  draw(b!, 100);
  await pass();
  expect(sheetOf(a!)).toEqual(sheetOf(b!));
  expect(sheetOf(a!)[0]!.items).toHaveLength(2);
});
