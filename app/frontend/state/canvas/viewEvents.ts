import type { VynEngine } from '#/native-package';

const followers = new Set<string>();

/** The engine tells the script of each move of the view only while somebody here follows it. */
export function followView(engine: VynEngine, who: string, follows: boolean) {
  if (follows) followers.add(who);
  else followers.delete(who);
  engine.setEventForwardedToJs('viewTransformChanged', followers.size > 0);
  engine.setViewStreamLive?.(followers.size > 0);
}
