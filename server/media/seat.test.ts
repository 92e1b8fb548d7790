/*
 * Two seats share a room while `lookup` is stubbed with a promise that never settles, so a step
 * that waited for it would hang. A real connection offers a voice to `ada`; once she has answered,
 * her `changed` makes `ben` hear of it, and his own offer ends the wait.
 */
import { promises as names } from 'node:dns';
import { SignalRequest, TrackType } from '@livekit/protocol';
import { expect, test, vi } from 'vitest';
import { RTCPeerConnection } from 'werift';
import { MediaSeat } from './seat';

test('nobody on the internet is asked for the way to a window: where there is none, that takes seconds', async () => {
  const ask = vi.spyOn(names, 'lookup').mockReturnValue(new Promise(() => {}));
  const heard = vi.fn();
  const open = (identity: string, parts: Partial<ConstructorParameters<typeof MediaSeat>[0]>) =>
    new MediaSeat({
      claims: { roomId: 'r', userId: identity, identity, name: identity, canPublish: true, isHidden: false },
      isEager: true,
      seats: () => [ada, ben],
      changed() {},
      send() {},
      hangUp() {},
      ...parts,
    });
  const ben: MediaSeat = open('ben', { send: (signal) => signal?.case === 'offer' && heard() });
  const ada: MediaSeat = open('ada', { changed: () => ben.hearOf(ada) });

  const window = new RTCPeerConnection();
  const { sender } = window.addTransceiver('audio', { direction: 'sendonly' });
  // The offer's msid line carries this `trackId`. It equals the announced `cid`, by which `ada`
  // pairs the line with her track.
  Object.assign(sender, { streamId: 'ada', trackId: 'voice' });
  const { sdp } = await window.createOffer();
  ada.take(new SignalRequest({ message: { case: 'addTrack', value: { cid: 'voice', type: TrackType.AUDIO } } }));
  ada.take(new SignalRequest({ message: { case: 'offer', value: { type: 'offer', sdp } } }));
  await expect.poll(() => heard).toHaveBeenCalled();
  expect(ask).not.toHaveBeenCalled();
  for (const end of [window, ada, ben]) void end.close();
});
