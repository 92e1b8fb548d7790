/** Makes the layers' pictures a few per frame, so that the panel opens and scrolls smoothly meanwhile. */
import { THUMBS_PER_FRAME } from './constants';

const jobs: (() => void)[] = [];
let isFrameDue = false;
let onDrained: (() => void) | null = null;

/** Runs once, at the end of the next frame that leaves no job. */
export function setOnThumbQueueDrained(callback: (() => void) | null) {
  onDrained = callback;
}

export function enqueueThumb(job: () => void) {
  jobs.push(job);
  scheduleThumbQueue();
}

function scheduleThumbQueue() {
  if (isFrameDue) return;
  isFrameDue = true;
  requestAnimationFrame(processThumbQueue);
}

function processThumbQueue() {
  isFrameDue = false;
  for (const job of jobs.splice(0, THUMBS_PER_FRAME)) job();
  if (jobs.length > 0) return scheduleThumbQueue();
  const tell = onDrained;
  onDrained = null;
  tell?.();
}
