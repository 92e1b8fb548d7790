/*
 * Puts several people into one room, lets random edits and faults happen to them, and checks that
 * everything comes together again. Each run draws its choices from a generator seeded by the
 * test's number, so a failing seed can be repeated. The pattern is the same throughout: disturb,
 * mend the networks, wait, let meetAgain bring everybody into one room, then compare. The three
 * groups of tests ask whether the canvases are alike, whether a finished mark survives with its
 * maker, and whether the canvas is kept when the room ends.
 */
import { expect, test, vi } from 'vitest';
import type { DocumentItem } from '#/native-package';
import { createRandom } from '../../../../host/engine/testKit';
import { draw, editOnce, expectAlike, penUp, type Random } from './canvas/testHands';
import { hub, keepFile, openRoom, type Person, pass, place, restartServer } from './testPeople';

/** The marks of the photos that are placed. */
const PHOTOS = [0, 1, 2, 3, 4];
/**
 * The mark is part of what keepFile gets for each photo, so the five files can differ in content
 * as well as in name.
 */
const keepPhotos = (person: Person) => Promise.all(PHOTOS.map((mark) => keepFile(person, `${mark}.png`, mark)));

/** What happens to networks, apps, canvases and servers, and people who come and go. */
const DISTURBANCES: Record<string, (person: Person, others: readonly Person[], random: Random) => unknown> = {
  cut: ({ network }) => network.cut(),
  stall: ({ network }) => Object.assign(network, { isStalled: true }),
  close: ({ network }) => Object.assign(network, { isUp: false }),
  // The added 1 keeps a slow network from getting a delay of zero.
  slow: ({ network }, _, random) => Object.assign(network, { delayMs: 1 + random.below(400) }),
  mend: ({ network }) => Object.assign(network, { isStalled: false, isUp: true }),
  // The same as mend under a second name: a random pick among the entries then mends twice as
  // often as it does any other single thing.
  mendSoon: ({ network }) => Object.assign(network, { isStalled: false, isUp: true }),
  leave: ({ client }) => void client.leaveRoom(),
  makeHost: ({ id }, people, random) => void random.pick(people).client.transferHost(id),
  // The photos are kept again as part of the start, so that pictures still to be uploaded find
  // their files.
  endApp: (person) => person.start(() => keepPhotos(person)),
  endCanvas: ({ app }) => app.fault(),
  // Restarting the server touches all people at once, so two of three picks leave it running.
  endServer: (_, people, random) => random.below(3) === 0 && restartServer(people),
};

/** Whoever opened the room first does so again if it has ended, and all who are not in it join. */
async function meetAgain(people: readonly Person[], code: string) {
  const [host] = people;
  // The hub runs inside the test, so its rooms can be counted directly. If none is left, the first
  // person opens one under the old code, and the wait lets it appear before the others ask for it.
  if (hub().state.rooms.size === 0) {
    void host!.client.createRoom(code);
    await pass(3000);
  }
  const [room] = hub().state.rooms.values();
  // Joining is not awaited; the ten seconds that follow give the requests time to finish. Those
  // still in the room keep their seat.
  for (const { client, room: mine } of people) if (!mine().isInRoom) void client.joinRoom(room!.code);
  await pass(10_000);
  // Being in some room is not enough: each person has to hold the id of the room that the hub has.
  expect(people.map((person) => person.room().roomId)).toEqual(people.map(() => room!.id));
}

/** Those that found faults, and a few more. */
const SEEDS = [1199, 2084, 5003, 7134, ...Array.from({ length: 60 }, (_, seed) => seed)];

test.each(SEEDS)('all canvases are alike again, whatever was drawn and whatever broke (%i)', async (seed) => {
  // Each group of tests spreads its seeds with its own factor, so equal numbers give different
  // runs. Here seed 2 becomes 2 × 104729 + 7 = 209465.
  const random = createRandom(seed * 104_729 + 7);
  const people = await openRoom('a', 'b', 'c');
  const code = people[0]!.room().inviteCode!;
  for (let step = 0; step < 60; step++) {
    const person = random.pick(people);
    // One step in six brings a disturbance. Otherwise a person in the room edits, and one outside
    // it tries to return in a third of the cases; a failed attempt is part of the test and is
    // swallowed.
    if (random.below(6) === 0) await random.pick(Object.values(DISTURBANCES))(person, people, random);
    else if (person.room().isInRoom) editOnce(person, random);
    else if (random.below(3) === 0) void person.client.joinRoom(code).catch(() => {});
    // Most steps follow at once, so that edits overlap on their way. A third wait up to 200 ms,
    // and a few of those up to six seconds, which leaves room for returns.
    await pass(random.below(3) === 0 ? random.below(random.below(4) === 0 ? 6000 : 200) : 0);
  }
  // Strokes that are still being drawn are ended first, since an unfinished one could not be
  // compared.
  people.forEach(penUp);
  for (const { network } of people) Object.assign(network, { isStalled: false, isUp: true });
  await pass(100_000);
  await meetAgain(people, code);
  expectAlike(people);
});

/** As they are stored and sent. */
const read = (items: string) =>
  (JSON.parse(items) as DocumentItem[]).map(({ lid: _, layerId: __, order: ___, ...item }) => item);

/** Of a stroke and of a photo that is there; none for its empty place. */
function placeOf(item: ReturnType<typeof read>[number]) {
  // The horizontal place serves as the name of a mark: the first point of a stroke, the centre of
  // a photo. A photo without a source gives undefined and so counts as missing.
  if (item.kind === 'stroke') return item.points[0]!.x;
  return item.kind === 'image' && item.src ? item.x + item.width / 2 : undefined;
}

async function storedItems({ app, engine }: Person, drawingId: string) {
  // The items are a JSON text inside the stored JSON, which is why they are parsed twice. A
  // drawing that was not stored yet has no items.
  const text = await engine.kvGet!(app.contentKey(drawingId));
  return text ? read(JSON.parse(text).itemsPayloadJson) : [];
}

test.each(Array.from({ length: 20 }, (_, seed) => seed))(
  'no finished stroke and no photo is lost, whatever broke (%i)',
  async (seed) => {
    const random = createRandom(seed * 32_452_843 + 5);
    const people = await openRoom('a', 'b', 'c');
    const code = people[0]!.room().inviteCode!;
    const files = await Promise.all(people.map(keepPhotos));
    // The former fetch is kept because the stub passes requests on to it. Uploads are held back
    // ten seconds, so that disturbances fall in the middle of them.
    const request = fetch;
    vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
      if (address.endsWith('/files/upload')) await new Promise((resolve) => setTimeout(resolve, 10_000));
      return request(address, init);
    });
    const drawn: { by: Person; x: number }[] = [];
    for (let step = 0; step < 50; step++) {
      const person = random.pick(people);
      if (random.below(4) > 0) {
        // Each step has its own place, so 1000 + step identifies a mark in any drawing later on.
        drawn.push({ by: person, x: 1000 + step });
        // Every tenth step places a photo if it draws at all: step 20 takes the person's file 2
        // and puts it at 1020. The other steps draw strokes.
        if (step % 10 > 0) draw(person, 1000 + step);
        else place(person, files[people.indexOf(person)]![step / 10]!, 1000 + step);
      } else {
        // An app that ends may take the last moments along.
        await pass(6500);
        await random.pick(Object.values(DISTURBANCES))(person, people, random);
      }
      if (random.below(4) === 0) void person.client.joinRoom(code).catch(() => {});
      await pass(random.below(1000));
    }
    for (const { network } of people) Object.assign(network, { isStalled: false, isUp: true });
    await pass(100_000);
    await meetAgain(people, code);
    await pass(60_000);
    const places = new Map<Person, Set<number>>();
    for (const person of people) {
      // A mark may be in another drawing than the open one, or on the canvas and not yet stored.
      // Looking in all stored drawings and on the canvas covers both.
      const drawings = await Promise.all(person.app.ids().map((id) => storedItems(person, id)));
      const items = [...drawings.flat(), ...read(person.engine.getAllStrokesPayload!())];
      places.set(person, new Set(items.flatMap((item) => placeOf(item) ?? [])));
      const pictures = read(person.engine.getAllStrokesPayload!()).filter(({ kind }) => kind === 'image');
      // No photo on the canvas may be left as an empty place, and nobody may still be waiting for
      // one.
      expect([pictures.filter((item) => !placeOf(item)), person.room().picturesUnderWay]).toEqual([[], 0]);
    }
    // Marks are looked for only with the person who made them. A failure lists that person's id
    // and the place of what is missing.
    expect(drawn.filter(({ by, x }) => !places.get(by)!.has(x)).map(({ by, x }) => [by.id, x])).toEqual([]);
  },
);

const ENDS: Record<string, (people: readonly Person[]) => void> = {
  'the server starts again': restartServer,
  'the server stays away for long'(people) {
    // Going down and cutting belong together: the cut ends the present connection, and isUp stays
    // false so that no new one takes its place.
    for (const { network } of people) {
      network.isUp = false;
      network.cut();
    }
  },
};

test.each(Object.keys(ENDS).flatMap((end) => Array.from({ length: 10 }, (_, seed) => [end, seed] as const)))(
  'when %s, each one has all that was on the canvas, and the room can go on (%i)',
  async (end, seed) => {
    const random = createRandom(seed * 15_485_863 + 3);
    const people = await openRoom('a', 'b', 'c');
    const code = people[0]!.room().inviteCode!;
    for (const { network } of people) network.delayMs = 1 + random.below(300);
    for (let step = 0; step < 40; step++) {
      editOnce(random.pick(people), random);
      await pass(random.below(3) === 0 ? random.below(200) : 0);
    }
    people.forEach(penUp);
    // The drawing's id is taken before the room ends, the items at the moment it ends. The
    // subscription catches the step from inside to outside, before later changes can alter the
    // canvas.
    const last = people.map(({ app, engine, store }) => {
      const seen = { drawing: app.activeId(), items: [] as ReturnType<typeof read> };
      store.subscribe(({ isInRoom }, before) => {
        if (before.isInRoom && !isInRoom) seen.items = read(engine.getAllStrokesPayload!());
      });
      return seen;
    });

    ENDS[end]!(people);
    // The wait has to outlast the attempts to return, since the people are expected to be outside
    // the room afterwards.
    await pass(200_000);
    for (const [index, person] of people.entries()) {
      const { drawing, items } = last[index]!;
      expect(person.room().isInRoom).toBe(false);
      // What is stored must equal what was on the canvas at the end of the room, apart from the
      // three fields that read leaves out.
      expect(await storedItems(person, drawing)).toEqual(items);
    }

    for (const { network } of people) Object.assign(network, { isUp: true, delayMs: 5 });
    await meetAgain(people, code);
    expectAlike(people);
    // What had not reached the host is still with whoever saw it.
    for (const [index, person] of people.entries()) {
      const drawings = await Promise.all(person.app.ids().map((id) => storedItems(person, id)));
      // Ids are gathered from all drawings and the canvas, because a mark counts as kept wherever
      // the person still has it.
      const kept = new Set([...drawings.flat(), ...read(person.engine.getAllStrokesPayload!())].map(({ id }) => id));
      // A group with a single member may have dissolved.
      expect(last[index]!.items.filter(({ id, kind }) => kind !== 'group' && !kept.has(id))).toEqual([]);
    }
  },
);
