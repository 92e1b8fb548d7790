/*
 * Turns the target pieces through a dial or a typed number, and shows the current angle from the
 * rotation slot. A drag on the dial runs begin, live and end on the engine and ids caught at its
 * start, while a typed angle is set on each target separately. The slot is bound straight to the
 * text elements, so they can follow a turn without a render here.
 */
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { Keyboard } from 'react-native';
import { RotationSection } from '#/components/views/MeasurePanel/RotationSection';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { reportFailure } from '#/lib/labs/edits';
import { labRotateBegin, labRotateEnd, labRotateLive, labSetRotationDeg } from '#/lib/labs/rotation';
import { LABS_ROTATION } from '#/lib/labs/slots';
import {
  getVynValue,
  useEngine,
  useVynBoolState,
  VynBind,
  type VynBinding,
  type VynEngine,
  type VynTrackPhase,
} from '#/native-package';

const BIG = 'labRotBig';
const FIELD = 'labRot';

/**
 * The remainder keeps the sign of its operand, so 360 is added and the remainder taken again: -90
 * becomes 270. Rounding comes first, so 359.6 gives 0 and not 360.
 */
const seed = () => String(((Math.round(getVynValue(LABS_ROTATION)) % 360) + 360) % 360);

/** Turns the pieces by dial, by typing, or to a right angle. */
export function LabRotationSection({ targets }: { targets: readonly number[] }) {
  const { ref } = useEngine();
  const [isEditing, setEditing] = useVynBoolState('chrome:LabProps:rotEditing', false);
  const bind = useMemo<VynBinding[]>(() => {
    const turn = { value: LABS_ROTATION, prop: 'text', decimals: 0, min: 0, max: 1, wrap: 360 } as const;
    // The field is left unbound while it is edited, or a change of the slot would overwrite what
    // is being typed. The big number stays bound.
    return [BIG, ...(isEditing ? [] : [FIELD])].map((target) => ({ ...turn, target }));
  }, [isEditing]);

  /** The pieces under the dial. */
  const held = useRef<{ engine: VynEngine; ids: readonly number[] }>(null);
  // Clearing held makes a second call do nothing, so a normal end followed by an unmount closes
  // the turn once.
  const letGo = useCallback(() => {
    if (held.current) labRotateEnd(held.current.engine, held.current.ids).catch(reportFailure);
    held.current = null;
  }, []);
  // The dial may go away under the finger.
  useEffect(() => letGo, [letGo]);
  const spin = (degrees: number, phase: VynTrackPhase) => {
    // Whichever phase arrives first opens the turn. The ids are kept from then on, so a selection
    // that changes under the finger cannot split begin and end between different pieces.
    if (!held.current && ref.current) {
      held.current = { engine: ref.current, ids: targets };
      labRotateBegin(ref.current, targets);
    }
    // The begin phase just opens the turn; an end phase still applies its degrees before the turn
    // is closed.
    if (held.current && phase !== 'begin') labRotateLive(held.current.engine, held.current.ids, degrees);
    if (phase === 'end') letGo();
  };

  const commit = (degrees: number) => {
    Keyboard.dismiss();
    setEditing(false);
    const engine = ref.current;
    // Typed text that gives no number arrives as NaN and leaves the pieces alone, though the field
    // has closed by then.
    if (!engine || !Number.isFinite(degrees)) return;
    // Every target gets the same absolute angle, and one that fails is reported without stopping
    // the others.
    for (const id of targets) labSetRotationDeg(engine, id, degrees).catch(reportFailure);
  };

  return (
    <VynBind bind={bind}>
      <RotationSection
        bus={LABS_ROTATION}
        busToDeg={1}
        bigTestID={BIG}
        fieldTestID={FIELD}
        discTestID="labKnobDisc"
        onSeed={seed}
        editing={isEditing}
        onFocusField={() => setEditing(true)}
        onBlurField={() => setEditing(false)}
        onCommit={commit}
        onSpin={spin}
        sectionPad={LABS_PAD}
      />
    </VynBind>
  );
}
