/** The real server of voice and video, for tests in a browser. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Clock, systemClock } from '#/lib/time/clock';
import { createHub } from '../hub/hub';
import { createUpgrade } from '../sockets';
import { memoryStore } from '../store';
import { mediaToken } from './tokens';

/** What still ticks must not keep the tests from ending. */
const clock: Clock = {
  ...systemClock,
  every(ms, task) {
    const timer = setInterval(task, ms).unref();
    return () => clearInterval(timer);
  },
};

/** A room in which everybody sits; gives each their way to its media. */
export async function openMediaRoom(...userIds: string[]): Promise<{ url: string; tokens: string[] }> {
  const hub = createHub({ store: memoryStore(), clock });
  const people = userIds.map((id) => ({ id, name: id, image: null }));
  const [host, ...guests] = people.map((person) =>
    hub.connect(
      person,
      () => {},
      () => {},
    ),
  );
  hub.call(host!, 'CreateRoom', ['', '', null, null]);
  const { id, code } = host!.seat!.room;
  for (const guest of guests) hub.call(guest, 'JoinRoom', [code, '', '', null]);

  // Nobody is there to answer that this server lacks a newer way in.
  const server = createServer((_, response) => {
    response.writeHead(404, { 'Access-Control-Allow-Origin': '*' }).end();
  });
  server.on('upgrade', createUpgrade(hub));
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
  server.unref();
  const { port } = server.address() as AddressInfo;
  const tokens = await Promise.all(people.map((person) => mediaToken(hub.state, person, id, false)));
  return { url: `ws://localhost:${port}`, tokens };
}
