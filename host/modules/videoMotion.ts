/*
 * Samples a camera track as a coarse grid of brightness and emits each sample as an event.
 * `getUserMedia` is wrapped when the module is made, so that tracks opened afterwards can be found
 * by id. `start` plays such a track in a video element outside the page, and a timer draws it at
 * one pixel a cell. `run` and `timer` are shared by `start` and `stop`, so that one sampling at
 * most goes on.
 */
import { DeviceEventEmitter } from 'react-native';
import type { VynVideoMotion } from '#/native-package/moduleTypes';
import { toBase64 } from '../base64';

/** The page's camera tracks by id: the browser has no list of them. */
const cameraTracks = new Map<string, MediaStreamTrack>();

function rememberCameraTracks() {
  const devices = navigator.mediaDevices;
  if (!devices) return; // a page without a secure address has no camera
  const getUserMedia = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (constraints) => {
    const stream = await getUserMedia(constraints);
    for (const track of cameraTracks.values()) if (track.readyState === 'ended') cameraTracks.delete(track.id);
    for (const track of stream.getVideoTracks()) cameraTracks.set(track.id, track);
    return stream;
  };
}

/** One brightness byte for each cell, row by row. */
function brightness({ data }: ImageData): Uint8Array {
  // Four bytes make a pixel. The weights add up to 1, so the result fits a byte: pure red gives
  // 0.299 × 255, rounded to 76.
  return Uint8Array.from({ length: data.length / 4 }, (_, cell) => {
    const [red, green, blue] = data.subarray(cell * 4);
    return Math.round(0.299 * red + 0.587 * green + 0.114 * blue);
  });
}

export function createVideoMotionModule(): VynVideoMotion {
  rememberCameraTracks();
  let run = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  return {
    async start(trackId, cols, rows, everyMs) {
      clearInterval(timer);
      // A `start` that still waits for `play()` has no timer to clear yet; the changed number
      // tells it to give up.
      run += 1;
      const mine = run;
      const track = cameraTracks.get(trackId);
      if (track?.readyState !== 'live') return false;
      const video = document.createElement('video');
      video.muted = true;
      video.srcObject = new MediaStream([track]);
      await video.play();
      if (run !== mine) return false; // stopped, or started anew, meanwhile
      const context = new OffscreenCanvas(cols, rows).getContext('2d', { willReadFrequently: true })!;
      timer = setInterval(() => {
        context.drawImage(video, 0, 0, cols, rows);
        const grid = toBase64(brightness(context.getImageData(0, 0, cols, rows)));
        DeviceEventEmitter.emit('vynVideoMotion', { grid, cols, rows });
      }, everyMs);
      return true;
    },
    async stop() {
      run += 1;
      clearInterval(timer);
    },
  };
}
