/** The brush that the pen is only while one of its buttons is held. No drawing remembers it. */
import type { VynEngine } from '#/native-package';

type Engine = Partial<VynEngine>;

let held: { engine: Engine; brush: string; before: string } | null = null;

/** Whoever picked another brush meanwhile keeps that one. */
const isInHand = () => held !== null && held.engine.getActiveBrushId?.() === held.brush;

export function holdBrush(engine: Engine, brush: string) {
  held = { engine, brush, before: engine.getActiveBrushId?.() ?? '' };
  engine.selectBrush?.(brush);
}

export function releaseBrush() {
  if (held?.before && isInHand()) held.engine.selectBrush?.(held.before);
  held = null;
}

/** Another drawing has brought its own brush, to which the pen now returns. */
export function holdBrushOn() {
  if (held && !isInHand()) holdBrush(held.engine, held.brush);
}

/** What `read` finds in the engine's hand is the brush to which the pen returns. */
export function withLastingBrush<Result>(read: () => Result): Result {
  if (!held || !isInHand()) return read();
  const { engine, brush } = held;
  releaseBrush();
  try {
    return read();
  } finally {
    holdBrush(engine, brush);
  }
}
