/** What rooms share beside items: pictures, the gallery, views, the ground and the name of the drawing. */
import { expect, test, vi } from 'vitest';
import type { OwnRecord } from '#/lib/collab/ownRecords';
import type { DocumentItem } from '#/native-package';
import { idsOf } from '../../../../host/engine/testKit';
import { draw, sheetOf } from './canvas/testHands';
import { createPerson, keepFile, openRoom, type Person, pass, picture, place } from './testPeople';

/** Without what every device has its own way with. */
const imagesOf = ({ engine }: Person) =>
  (JSON.parse(engine.getAllStrokesPayload!()) as DocumentItem[]).flatMap((item) => {
    // An empty list makes flatMap drop the item, so strokes and other kinds do not appear in the
    // result.
    if (item.kind !== 'image') return [];
    const { lid: _, layerId: __, order: ___, ...picture } = item;
    return picture;
  });

/**
 * The form that a picture's source has once it was uploaded. On the device that placed it, the
 * source stays a local path, so this also tells the two apart.
 */
const FILE = /^collab:\/\/files\/\w{32}$/;

test('a picture placed by one is there for all, also for who comes later', async () => {
  const [a, b, c] = await openRoom('a', 'b', 'c');
  const code = a!.room().inviteCode!;
  // One person leaves before the picture is placed, so that joining again has to bring the picture
  // from the room's state and not from live events.
  void c!.client.leaveRoom();
  await pass();
  const loaded = vi.spyOn(b!.engine, 'loadItemImageFile');
  const id = place(a!, await keepFile(a!, 'photo.png'));
  await pass(12);
  // It is still on its way to the room.
  expect(imagesOf(b!)).toMatchObject([{ src: '' }]);
  // Turning and filtering happen while the others have just the empty place. Both must still be
  // there when the source is filled in.
  a!.engine.setItemRotation(id, 0.5);
  a!.engine.setItemImageFilter!(id, 2);
  await pass(1000);
  expect(imagesOf(b!)).toEqual([{ ...imagesOf(a!)[0], src: expect.stringMatching(FILE) }]);
  // The picture must also have been loaded into the canvas with success, not just named in the
  // item.
  expect(loaded.mock.results.at(-1)?.value).toBe(1);
  void c!.client.joinRoom(code);
  await pass(1000);
  expect(imagesOf(c!)).toEqual(imagesOf(b!));
});

/**
 * The waits in the tests are counted in this unit, so that they end before or after a certain
 * upload.
 */
const UPLOAD_MS = 15_000;

/** What goes over a slow line: uploads by their marks, downloads by their addresses. The first download gets lost. */
function watchLine() {
  const [uploads, downloads]: [number[], string[]] = [[], []];
  const request = fetch;
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    // push returns the new length, so only the first download has 1 here: its address is noted and
    // the request then fails. That is why four files later show five downloads.
    if (address.includes('/files/download/') && downloads.push(address) === 1) throw new TypeError('Failed to fetch');
    if (address.endsWith('/files/upload')) {
      // The last byte of a file is its mark. It is noted when the upload begins, so the list shows
      // the order of starts, including uploads that are broken off later.
      uploads.push(Buffer.from(JSON.parse(String(init!.body)).base64Content, 'base64').at(-1)!);
      await new Promise((resolve) => setTimeout(resolve, UPLOAD_MS));
    }
    return request(address, init);
  });
  return { uploads, downloads };
}

/** One was placed before the gallery had its copy: the canvas shows the file that was picked. */
const keepPhotos = (person: Person) =>
  Promise.all([1, 2, 3, 4, 2].map((mark, place) => keepFile(person, `${place + 1}.png`, mark)));

/** A teacher's board with a stroke and three photos, one of them twice. The gallery has a fourth. */
async function openBoard() {
  const [a, b] = ['a', 'b'].map(createPerson) as [Person, Person];
  for (const person of [a, b]) await person.start();
  draw(a, 5);
  const line = watchLine();
  // The fifth file has the same mark as the second. It stands for the file that was picked, while
  // the second is the copy in the gallery.
  const [one, two, three, four, picked] = (await keepPhotos(a)) as [string, string, string, string, string];
  // Four places come from three different photos, since the third is placed twice. Together with
  // the stroke the canvas holds five items.
  for (const file of [one, picked, three, three]) place(a, file);
  const drawingId = a.app.activeId();
  // The fourth photo stands first in the gallery but is not on the canvas. Its upload is expected
  // last, which shows that photos on the canvas go first.
  const media = [four, one, two, three].map((uri) => ({ id: uri, uri, createdAt: 1, drawingId }));
  // pickedUri links the gallery's copy to the file on the canvas, so the two can be recognised as
  // one photo and uploaded once.
  a.gallery.mediaStoreSetMedia(media.map((item) => (item.uri === two ? { ...item, pickedUri: picked } : item)));
  await pass(3000);
  void a.client.createRoom();
  await pass(1000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  return { a, b, ...line };
}

const sourcesOf = (person: Person) => imagesOf(person).map(({ src }) => src);
/**
 * One entry for each photo place on the canvas, not for each file.
 */
const allThere = [1, 2, 3, 4].map(() => expect.stringMatching(FILE));

test('a drawing with photos is there at once, and they follow one after another, each of them once', async () => {
  const { a, b, uploads, downloads } = await openBoard();
  // After a second in the room the guest has all five items, the photos as empty places, and only
  // the first upload has begun.
  expect([b.engine.itemCount!(), sourcesOf(b), uploads]).toEqual([5, ['', '', '', ''], [1]]);
  // The four are places on the canvas. The gallery's fourth photo is not among them: the count is
  // back at 0 while that one is still on its way.
  expect([a, b].map((person) => person.room().picturesUnderWay)).toEqual([4, 4]);
  await pass(3 * UPLOAD_MS);
  expect(sourcesOf(b)).toEqual(allThere);
  expect([a, b].map((person) => person.room().picturesUnderWay)).toEqual([0, 0]);
  await pass(UPLOAD_MS);
  expect(uploads).toEqual([1, 2, 3, 4]);
  // Four photos are in the gallery, and five downloads went to four addresses: the lost one was
  // asked for again, the others just once.
  expect([b.gallery.mediaStore.get('media').length, downloads.length, new Set(downloads).size]).toEqual([4, 5, 4]);
});

test('the next session on a drawing with photos finds them where they were uploaded', async () => {
  const { a, b, uploads } = await openBoard();
  // Four uploads of this length have to be over before the room ends, so that the next session has
  // nothing left to send.
  await pass(4 * UPLOAD_MS);
  for (const person of [b, a]) {
    void person.client.leaveRoom();
    await pass(3000);
  }
  void a.client.createRoom();
  await pass(1000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  expect(sourcesOf(b)).toEqual(allThere);
  // The list has not grown, so the second session used the files of the first.
  expect(uploads).toEqual([1, 2, 3, 4]);
});

/**
 * The name of a layer and the number of its items: the stroke and the four photos.
 */
const BOARD = ['Layer 1', 5];

// Each row gives the interruption, the uploads it should lead to and the layers that the guest
// should see. A lost connection or a new start breaks off the second upload, which then appears
// twice. Leaving and coming back lets it go on, so it appears once.
test.each<[string, number[], layers: unknown[], (host: Person) => unknown]>([
  [
    'loses the connection',
    [1, 2, 2, 3],
    [BOARD],
    async ({ network }) => {
      network.isUp = false;
      network.cut();
      await pass(60_000);
      network.isUp = true;
    },
  ],
  // Files of these devices end with the app.
  ['starts the app again', [1, 2, 2, 3], [BOARD], (host) => host.start(() => keepPhotos(host))],
  [
    'leaves, and comes back',
    [1, 2, 3],
    [BOARD, ['Next board', 1]],
    async (host) => {
      const { inviteCode } = host.room();
      void host.client.leaveRoom();
      await pass(10_000);
      // Work done between the sessions has to reach the guest as well, so the expected layers
      // contain a second one with a single stroke.
      host.engine.setActiveLayer(host.engine.createLayer('Next board'));
      draw(host, 100);
      // The old code is used again, so the guest can find the room without being told a new one.
      void host.client.createRoom(inviteCode);
    },
  ],
])('all photos arrive, though their host %s while they are on their way', async (_, sent, layers, interrupt) => {
  const { a, b, uploads } = await openBoard();
  // By now the first upload is over and the second has begun, so the interruption falls into the
  // second.
  await pass(UPLOAD_MS + 1000);
  await interrupt(a);
  await pass(5 * UPLOAD_MS);
  expect(sourcesOf(b)).toEqual(allThere);
  // The gallery's fourth photo is left out of the comparison; what counts here are those on the
  // canvas.
  expect(uploads.filter((mark) => mark < 4)).toEqual(sent);
  expect(sheetOf(b).map(({ name, items }) => [name, items.length])).toEqual(layers);
  expect([a, b].map((person) => person.room().picturesUnderWay)).toEqual([0, 0]);
});

// The same question from the other side: here the guest owns the file and is the one who is
// interrupted.
test.each<[string, (host: Person, guest: Person) => unknown]>([
  ['start the app again', (_, guest) => guest.start(() => keepFile(guest, 'photo.png'))],
  [
    'leave, and come back',
    async (host, guest) => {
      void guest.client.leaveRoom();
      await pass(UPLOAD_MS);
      // Nobody waits for it meanwhile.
      expect(host.room().picturesUnderWay).toBe(0);
      void guest.client.joinRoom(host.room().inviteCode!);
    },
  ],
  [
    'leave, start the app again, and come back',
    async (host, guest) => {
      void guest.client.leaveRoom();
      await pass(1000);
      await guest.start(() => keepFile(guest, 'photo.png'));
      void guest.client.joinRoom(host.room().inviteCode!);
    },
  ],
  [
    'come back only to the next session',
    async (host, guest) => {
      // The guest leaves before the host, so the first session ends with the photo still unsent
      // and the next has to take it up.
      for (const { client } of [guest, host]) {
        void client.leaveRoom();
        await pass(1000);
      }
      void host.client.createRoom();
      await pass(1000);
      void guest.client.joinRoom(host.room().inviteCode!);
    },
  ],
])("a guest's photo arrives, though they %s while it is on its way", async (_, interrupt) => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  watchLine();
  place(b, await keepFile(b, 'photo.png'));
  // Six seconds are less than the length of an upload, so the interruption comes while the photo
  // is on its way.
  await pass(6000);
  await interrupt(a, b);
  await pass(2 * UPLOAD_MS);
  expect(sourcesOf(a)).toEqual([expect.stringMatching(FILE)]);
});

test("a guest's photo on its way outlives a fault of the host's canvas, whatever the host then does at once", async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  watchLine();
  const file = await keepFile(a, 'own.png');
  place(b, await keepFile(b, 'photo.png'));
  await pass(1000);
  // The fault, the stroke, its undoing and the new photo follow without a pause, so the host acts
  // before anything can be restored in between. The empty place of the guest's photo has to
  // survive all of it.
  a.app.fault();
  draw(a, 50);
  a.engine.undoLayerOp!();
  place(a, file);
  await pass(3 * UPLOAD_MS);
  // Each person sees the own photo as a local path and the other's as a shared address, both in
  // the same order.
  expect(sourcesOf(a)).toEqual([expect.stringMatching(FILE), file.replace('file://', '')]);
  expect(sourcesOf(b)).toEqual(['/vyn/documents/photo.png', expect.stringMatching(FILE)]);
});

test("a guest's photo arrives, though the host has removed its place and undone that meanwhile", async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  watchLine();
  place(b, await keepFile(b, 'photo.png'));
  await pass(1000);
  // The last id is that of the guest's photo, whose place is still empty on the host's side.
  a.engine.removeItem(idsOf(a.engine).at(-1)!);
  // The upload ends while the place is gone, so the photo must not bring it back by itself.
  await pass(UPLOAD_MS);
  expect(imagesOf(b)).toEqual([]);
  a.engine.undoLayerOp!();
  await pass(2 * UPLOAD_MS);
  // After the undo, the place gets the source that arrived in its absence, and the guest shows the
  // own file again.
  expect([a, b].map(sourcesOf)).toEqual([[expect.stringMatching(FILE)], ['/vyn/documents/photo.png']]);
});

test('a photo that is removed before its turn is not uploaded', async () => {
  const { a, b, uploads } = await openBoard();
  // 5.png is the second photo on the canvas, whose upload waits behind the first.
  const { lid } = JSON.parse(a.engine.getAllStrokesPayload!()).findLast(({ src }: { src?: string }) =>
    src?.endsWith('5.png'),
  );
  a.engine.removeItem(lid);
  // The gallery would send its own copy of this photo and also the fourth one. Without it, marks 1
  // and 3 are what is left to upload.
  a.gallery.mediaStoreSetMedia([]);
  await pass(4 * UPLOAD_MS);
  expect(uploads).toEqual([1, 3]);
  expect(sourcesOf(b)).toEqual(allThere.slice(1));
});

test('a colour filter set while the picture is on its way to the room is the same for all', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  // The delay opens a gap in which the host already has the item while the guest has no answer
  // yet.
  b.network.delayMs = 50;
  place(b, await keepFile(b, 'photo.png'));
  // Slightly more than one delay: the item has arrived, and the filter now crosses the picture on
  // its way.
  await pass(60);
  const { lid } = JSON.parse(a.engine.getAllStrokesPayload!()).at(-1);
  a.engine.setItemImageFilter!(lid, 2);
  await pass(2000);
  const filters = [a, b].map((person) => imagesOf(person)[0]!.filter);
  expect(filters[0]).toBe(filters[1]);
});

test('a picture placed while somebody else draws is there for all', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  const file = await keepFile(b, 'photo.png');
  // The slow network lets the host's stroke overtake the answer to the picture.
  b.network.delayMs = 50;
  place(b, file);
  // It comes before the room's answer to the picture.
  draw(a, 50);
  await pass(1000);
  expect(sourcesOf(a)).toEqual([expect.stringMatching(FILE)]);
});

test('a picture placed without a connection is there for all after it', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  const file = await keepFile(b, 'photo.png');
  b.network.isUp = false;
  b.network.cut();
  await pass();
  place(b, file);
  // The picture waits ten seconds without a connection. That must not be taken for a failed
  // upload, which the last expectation checks through the notices.
  await pass(10_000);
  b.network.isUp = true;
  await pass(30_000);
  expect(imagesOf(a)).toMatchObject([{ src: expect.stringMatching(FILE), owner: 'b' }]);
  expect(b.notices().join()).not.toContain('not shared');
});

test('a picture of this device stays its own file, also when the room fills the canvas anew', async () => {
  const people = await openRoom('a', 'b');
  for (const person of people) {
    // The canvas keeps paths without the scheme, so it is removed before the comparison.
    const file = (await keepFile(person, `${person.id}.png`)).replace('file://', '');
    place(person, file);
    await pass(3000);
    // The handler is called directly, as if the room had refused a record. The canvas is then
    // filled from the room, whose copy has the shared address, and the local path has to win.
    person.sync.handlers.onRecordRefused!({} as OwnRecord);
    await pass(3000);
    expect(imagesOf(person).map(({ src }) => src)).toContain(file);
  }
  await people[0]!.start();
  await pass(10_000);
  // After a new start the own photo is a local path again, while the one from the other person
  // keeps its shared address.
  expect(imagesOf(people[0]!).map(({ src }) => src)).toEqual(['/vyn/documents/a.png', expect.stringMatching(FILE)]);
});

test.each<[string, (person: Person) => Promise<unknown>]>([
  [
    'Upload to the room failed.',
    async (person) => {
      const file = await keepFile(person, 'photo.png');
      vi.stubGlobal('fetch', async () => new Response('', { status: 500 }));
      return place(person, file);
    },
  ],
  [
    'Larger than 7 MB.',
    async (person) => {
      const file = await keepFile(person, 'photo.png');
      // Base64 holds three bytes in four characters, so 10 × 1024 × 1024 characters stand for
      // 7,864,320 bytes, or 7.5 MB, just above the limit.
      Object.assign(person.device.nativeModules.VynFs!, { read: async () => 'A'.repeat(10 * 1024 * 1024) });
      return place(person, file);
    },
  ],
  ["Pasted images can't be shared yet.", async ({ engine }) => engine.peerImageApply!('kv://pasted', 0, 0, 9, 9, 0, 1)],
])('a picture that stays here says so, and leaves no empty place elsewhere (%s)', async (reason, add) => {
  const [a, b] = await openRoom('a', 'b');
  await add(b!);
  await pass(2000);
  expect(b!.notices()[0]).toContain(`Image not shared: ${reason}`);
  // Another change goes through the room before the canvases are compared, so the empty place must
  // not come back with it.
  draw(a!, 50);
  await pass(2000);
  // The picture stays with the person who placed it and is absent elsewhere.
  expect([imagesOf(b!).length, imagesOf(a!).length]).toEqual([1, 0]);
});

test('each web picture shows itself, however alike their addresses are, and no id leads to another address', async () => {
  const [a, b] = await openRoom('a', 'b');
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    // The body of each answer is the address that was asked for, so the content of a loaded file
    // tells where it came from.
    return new Response(Buffer.from(address), { headers: { 'Content-Type': 'image/png' } });
  });
  const shown = vi.spyOn(b!.engine, 'loadItemImageFile');
  // The addresses differ in one early word and share a tail of 99 characters. A file name made
  // from a part of the address could make them collide.
  const pages = ['one', 'two'].map((page) => `https://pictures.test/${page}?${'size=large&'.repeat(9)}`);
  for (const src of [...pages, 'collab://files/../../users/me?x']) a!.engine.peerImageApply!(src, 0, 0, 9, 9, 0, 1);
  await pass(1000);
  const files = await Promise.all(shown.mock.calls.map(([, path]) => b!.files.readAsStringAsync(path)));
  expect(files.slice(0, 2)).toEqual(pages);
  // The first two requests are for the web pictures. The rest must go to one path in which the
  // slashes and the question mark of the id are encoded, so the id stays a single segment. The set
  // allows for repeated attempts.
  expect(new Set(asked.slice(2).map((address) => new URL(address).pathname))).toEqual(
    new Set(['/files/download/..%2F..%2Fusers%2Fme%3Fx']),
  );
});

test('everybody in a room has the same gallery, and no device shows its own files to a peer', async () => {
  const [a, b] = await openRoom('a', 'b');
  // Items of other drawings are left out, so the lists show what belongs to the room.
  const names = ({ gallery, app }: Person) =>
    gallery.mediaStore.get('media').flatMap(({ name, drawingId }) => (drawingId === app.activeId() ? name : []));
  const add = async (person: Person, name: string) => {
    const { gallery, app } = person;
    const item = { id: name, name, uri: await keepFile(person, name), createdAt: 1, drawingId: app.activeId() };
    // The item has to be in the gallery first; offerNewMedia then tells the room about it.
    gallery.mediaStoreSetMedia([...gallery.mediaStore.get('media'), item]);
    gallery.offerNewMedia(item);
    await pass(500);
  };
  await add(a!, 'hers.png');
  await add(b!, 'his.png');
  expect([names(a!), names(b!)]).toEqual([
    ['hers.png', 'his.png'],
    ['hers.png', 'his.png'],
  ]);
  const [hers] = b!.gallery.mediaStore.get('media');
  // The guest reads the bytes from a file of its own, so the picture was copied and not merely
  // listed.
  expect(await b!.files.readAsStringAsync(hers!.uri, { encoding: 'base64' })).toBe(picture());

  const secret = { kind: 'media-library-item', id: 's', name: 'secret', fileId: 's', mimeType: 'image/png' } as const;
  // The item is sent past the gallery with an address on the sender's device. It must not appear
  // with the guest, as the expected names below show.
  void a!.client.hub!.mediaLibraryItemAdded({ ...secret, fileUrl: 'file:///vyn/documents/hers.png' }).catch(() => {});
  // The same picture in a drawing of one's own is nobody else's business.
  b!.gallery.mediaStoreSetMedia([...b!.gallery.mediaStore.get('media'), { ...hers!, id: 'own', drawingId: 'own' }]);
  // The removal names the shared file, which two items of the guest now have. The one in the
  // room's drawing goes, the one in 'own' stays.
  void a!.client.hub!.mediaLibraryItemRemoved(hers!.collabFileId!);
  await pass();
  expect(names(b!)).toEqual(['his.png']);
  expect(b!.gallery.mediaStore.get('media').map(({ id }) => id)).toContain('own');
});

test('the ground and the name of the drawing follow the host', async () => {
  const [a, b] = await openRoom('a', 'b');
  const ground = ({ engine }: Person) => JSON.parse(engine.getWorkspaceStateJson!());
  const name = ({ app }: Person) => app.drawingStore.get('list').find(({ id }) => id === app.activeId())!.name;
  // The guest changes the grid first, so that equality at the end cannot come from a guest that
  // had nothing of its own.
  b!.engine.setGridType(1);
  a!.engine.setBackground(1, 0.1, 0.2, 0.3);
  a!.engine.setGridType(2);
  await pass(1000);
  expect(ground(b!)).toEqual(ground(a!));
  void a!.client.hub!.updateDrawingName('Leaves', a!.app.activeId());
  await pass();
  expect(name(b!)).toBe('Leaves');
});

test('who follows sees every turn of the other view, until the following ends', async () => {
  const [a, b] = await openRoom('a', 'b');
  // Both views get the same size, so equal values of pan and zoom can be expected.
  for (const { engine } of [a!, b!]) engine.initGLES(800, 600);
  const view = ({ engine }: Person) =>
    [engine.getViewPanX!(), engine.getViewPanY!(), engine.getViewZoom!(), engine.getViewRotation!()].map(
      (value) => Math.round(value * 1000) / 1000,
    );
  a!.engine.setViewTransform(50, 60, 2, 0);
  await pass();
  void b!.client.followUser('a');
  await pass();
  expect(view(b!)).toEqual(view(a!));
  // Only the rotation changes here, which shows that a turn alone is passed on.
  a!.engine.setViewTransform(50, 60, 2, 0.4);
  await pass();
  expect(view(b!)).toEqual(view(a!));
  void b!.client.unfollow();
  await pass();
  // The host moves once more after the following has ended, and the other view has to stay where
  // it was.
  a!.engine.setViewTransform(0, 0, 1, 0);
  await pass();
  expect(view(b!)).not.toEqual(view(a!));
});

test('who draws on a layer is told when somebody else hides or locks it', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  const layer = a.engine.activeLayerId();
  a.engine.setLayerVisible(layer, 0);
  // Hiding the layer changes the host's canvas alone; this call sends the change to the room.
  a.sync.tools.shipLayerOp({ op: 'visible', layer, visible: false });
  await pass();
  const word = '"Layer 1" was hidden: To go on drawing, choose another layer.';
  // The host, who hid the layer, gets no word of it.
  expect([a, b].map((person) => person.notices().includes(word))).toEqual([false, true]);
});

test('a text that its writer has left unfinished goes with the writer', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  const look = { x: 1, y: 2, fontSize: 24, r: 0, g: 0, b: 0, a: 1, fontFamily: '' };
  // The text is sent as being typed and is not finished afterwards, so it belongs to its writer
  // for now.
  void b.client.hub!.textTyping('text', { id: 'text', kind: 'text', html: 'Hel', ...look });
  await pass();
  // The count includes the unfinished text, so one item less means that exactly this one has gone.
  const count = a.engine.itemCount!();
  void b.client.leaveRoom();
  await pass();
  expect(a.engine.itemCount!()).toBe(count - 1);
});
