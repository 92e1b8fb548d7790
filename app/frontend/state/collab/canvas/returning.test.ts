import { expect, test } from 'vitest';
import { openRoom, type Person, pass, restartServer } from '../testPeople';
import { draw, expectAlike, sheetOf } from './testHands';

const strokesOf = (person: Person) => sheetOf(person).flatMap(({ items }) => items).length;

test.each(['a', 'b'])(
  'an app that starts again on the drawing of a room is back in it, with all that was missed (%s)',
  async (id) => {
    const people = await openRoom('a', 'b');
    const [back, other] = people.toSorted((one) => (one.id === id ? -1 : 1));
    for (const person of people) draw(person, 100);
    await pass(3000);
    back!.quit();
    draw(other!, 200);
    await pass(1000);
    other!.engine.sendItemToBack(JSON.parse(other!.engine.getAllStrokesPayload!()).at(-1).lid);
    await back!.start();
    await pass(30_000);
    expect(back!.room()).toMatchObject({ isInRoom: true, hostId: 'a' });
    expect(strokesOf(back!)).toBe(4);
    expectAlike(people);
  },
);

test('when the room has ended meanwhile, its host stays on the drawing and a guest is back at the own one', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  draw(a, 100);
  await pass(3000);
  const drawing = a.app.activeId();
  for (const person of people) person.quit();
  restartServer([]);
  for (const person of people) await person.start();
  await pass(5000);
  expect([a.app.activeId(), strokesOf(a)]).toEqual([drawing, 2]);
  expect([b.app.findDrawing(b.app.activeId())?.collabRoomId, strokesOf(b)]).toEqual([undefined, 1]);
});

test('a room that is joined before there is a canvas comes onto it, and the own drawing stays as it was', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  const code = a.room().inviteCode!;
  void b.client.leaveRoom();
  await pass(3000);
  const own = b.app.activeId();
  await b.start(async () => {
    void b.client.joinRoom(code);
    await pass(500);
    draw(a, 100);
    await pass(500);
  });
  await pass(10_000);
  expectAlike(people);
  draw(b, 200);
  await pass();
  expectAlike(people);
  expect(strokesOf(a)).toBe(3);
  void b.client.leaveRoom();
  await pass(3000);
  void b.app.loadDrawing(b.engine, own);
  await pass(1000);
  expect(strokesOf(b)).toBe(1);
});

test('a new canvas after a fault goes on where the old one was', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  draw(b, 100);
  await pass();
  b.app.fault();
  const [, mine] = JSON.parse(b.engine.getAllStrokesPayload!());
  b.engine.setItemOpacity(mine.lid, 0.5);
  draw(b, 200);
  draw(a, 300);
  await pass(500);
  expect(strokesOf(a)).toBe(4);
  expect(sheetOf(a)[0]!.items[1]).toMatchObject({ opacity: 0.5 });
  expectAlike(people);
});
