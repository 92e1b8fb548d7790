/** Taking steps back and making them again, with the events that belong to it. */
import type { Context } from '../context.ts';
import type { Told } from '../events.ts';
import { dropEmptied } from './presence.ts';
import { present, reportTouched } from './reports.ts';

const itemsOf = (told: readonly Told[], event: 'itemAdded' | 'itemRemoved') =>
  told.flatMap(([name, payload]) => (name === event ? payload.itemId : []));

export function step(context: Context, back: boolean) {
  const { events, history } = context;
  let outcome = 'none';
  const told = events.gather(() => {
    outcome = back ? history.undo() : history.redo();
    dropEmptied(context);
  });
  if (outcome === 'none') return;
  if (outcome === 'partly') events.emit('undoSkipped', { redo: !back });
  for (const event of told) events.emit(...event);
  // Whoever counts items would miss those that came while others went.
  if (itemsOf(told, 'itemRemoved').length) reportTouched(context, present(context, itemsOf(told, 'itemAdded')));
  events.emit('undoStateChanged');
}
