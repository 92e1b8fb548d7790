/** What the class video card says and shows. */
import type { ClassVideoPolicy } from '#/lib/config';
import type { CollabState } from '#/state/collab/collabStore';

/** The spotlight's camera, then the own one while it stands by. Who saves data sees only what costs them nothing. */
export function videoTiles(
  { spotlightId, videoIds, localUserId }: Pick<CollabState, 'spotlightId' | 'videoIds' | 'localUserId'>,
  { isHosting, savesData }: { isHosting: boolean; savesData: boolean },
): string[] {
  const isLive = (id: string | null): id is string => id !== null && videoIds.includes(id);
  const spotlight =
    isLive(spotlightId) && (!savesData || isHosting || spotlightId === localUserId) ? [spotlightId] : [];
  const own = isLive(localUserId) && localUserId !== spotlightId ? [localUserId] : [];
  return [...spotlight, ...own];
}

/** What the video costs now; before it runs, what it may cost. */
export function describeMeter(
  { videoStats: stats, videoMotion: motion }: Pick<CollabState, 'videoStats' | 'videoMotion'>,
  policy: ClassVideoPolicy,
): string {
  if (stats.direction === 'none') {
    return `${policy.width}×${policy.height} box · ${policy.fps} fps · ≤ ${policy.maxKbps} kbps`;
  }
  const megabytes = stats.bytes / 1_000_000;
  return [
    ...(stats.width ? [`${stats.width}×${stats.height}`, `${stats.fps || policy.fps} fps`] : []),
    `${stats.kbps} kbps`,
    `${megabytes.toFixed(megabytes < 10 ? 1 : 0)} MB this class`,
    ...(stats.limit && stats.limit !== 'none' ? [`${stats.limit}-limited`] : []),
    ...(motion.mode === 'off'
      ? []
      : [motion.mode === 'live' ? 'live' : `calm ${policy.calmFps} fps`, `motion ${motion.pct}%`]),
  ].join(' · ');
}
