/*
 * Lets the user read and set the canvas view in three sections: zoom, rotation and position.
 * Values flow out by two ways: the bindings from `readouts` write slot values into the texts with
 * matching test IDs, while `seeds` read the engine whenever a text or input is rendered. Typed
 * values, chips and the slider go back through `commits` to the engine. At most one field is
 * edited at a time, and its binding is left out meanwhile. The locks are settings shared with the
 * finger gestures, so they disable the controls here too.
 */
import { __iconData as lockIcon } from 'lucide-react-native/icons/lock';
import { __iconData as openLockIcon } from 'lucide-react-native/icons/lock-open';
import { type ReactNode, useEffect, useMemo } from 'react';
import { Keyboard, type LayoutChangeEvent, PixelRatio, View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { InputGroup, InputGroupAddon, InputGroupButton } from '#/components/ui/InputGroup';
import { Slider } from '#/components/ui/Slider';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { settingsStore, useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { useEngine, useVynState, VynBind, type VynBinding } from '#/native-package';
import { RAD_TO_DEG, VIEW_PAN_X, VIEW_PAN_Y, VIEW_ROTATION, VIEW_ZOOM, VIEW_ZOOM_T } from '#/native-package/viewSlots';
import { SIDEBAR_W } from '#/state/sidebarDock';
import { getSettledWindow, StyleSheet, useStyled } from '#/styling';
import { LiveField } from './LiveField';
import { RotationChip, RotationSection } from './RotationSection';
import { commitPosition, commitRotationDeg, commitZoomPct, readView } from './viewCommits';

/**
 * Names the one field being edited and is also the key of the seeds, commits and bindings, so a
 * new field needs an entry in each.
 */
export type MeasureField = 'zoom' | 'rot' | 'x' | 'y';

/** The slider's end, in percent. Typed values go further. */
const SLIDER_MAX = 1600;
/**
 * In percent, and used as React keys, so they have to differ. The last chip is the slider's end.
 */
const ZOOM_CHIPS = [10, 100, 250, SLIDER_MAX];
const PAD = 16;

/** The slider's place, 0 to 1, of a zoom in percent: equal ways multiply the zoom equally. */
const pctToT = (percent: number) => Math.min(1, Math.log(Math.max(percent, 1)) / Math.log(SLIDER_MAX));
/**
 * Turns `pctToT` round between 1 and 1600 percent: 0 gives 1, 0.5 gives 40 and 1 gives 1600. A
 * zoom outside that range doesn't come back, as `pctToT` holds it at the nearer end.
 */
const tToPct = (t: number) => SLIDER_MAX ** t;

interface MeasureBodyProps {
  isOpen: boolean;
  editing: MeasureField | null;
  /**
   * Takes a function of the current field, not a value, so that a late blur can see whether
   * another field has taken over.
   */
  setEditing(next: (current: MeasureField | null) => MeasureField | null): void;
}

export function MeasureBody({ isOpen, editing, setEditing }: MeasureBodyProps) {
  const styled = useStyled();
  const { ref } = useEngine();
  // Physical pixels per screen point. The engine's own ratio wins; without an engine, or if it
  // gives 0, the device's ratio is used.
  const ratio = ref.current?.getDevicePixelRatio?.() || PixelRatio.get();
  // The two finger settings say what is allowed, so a lock is their opposite. `viewPanLock`
  // already states the lock and isn't negated.
  const isZoomLocked = useSettings((settings) => !settings.twoFingerZoom);
  const isRotationLocked = useSettings((settings) => !settings.twoFingerRotation);
  const isPanLocked = useSettings((settings) => settings.viewPanLock);
  // The room inside the section's padding. The sidebar's width less both pads serves until the
  // first layout has been measured.
  const [contentWidth, setContentWidth] = useVynState('chrome:MeasurePanel:contentW', SIDEBAR_W - 2 * PAD);
  /** Percent, where the slider was last put. */
  const [zoom, setZoom] = useVynState('chrome:MeasurePanel:zoom', 100);
  // Fingers can change the zoom without touching this state, so it is read afresh from the engine
  // at each opening.
  useEffect(() => {
    if (isOpen) setZoom(readView(ref.current).zoom * 100);
  }, [isOpen, ref, setZoom]);

  // Functions, so that each call reads the view as it is then. Pixels are divided by the ratio:
  // 300 at a ratio of 3 reads 100. The second remainder keeps angles within 0 to 359: -90 becomes
  // 270, and 360 becomes 0.
  const seeds: Record<MeasureField, () => string> = {
    zoom: () => String(Math.round(readView(ref.current).zoom * 100)),
    rot: () => String(((Math.round(readView(ref.current).rotation * RAD_TO_DEG) % 360) + 360) % 360),
    x: () => String(Math.round(readView(ref.current).x / ratio)),
    y: () => String(Math.round(readView(ref.current).y / ratio)),
  };
  // Moves the canvas only. During a slider drag the `zoom` state stays as it was, and
  // `commits.zoom` sets it at the end.
  const showZoom = (percent: number) => {
    const { width, height } = getSettledWindow();
    commitZoomPct(ref.current, width, height, percent);
  };
  // Each takes the unit that its field shows: percent, degrees or screen points.
  const commits: Record<MeasureField, (value: number) => void> = {
    zoom(percent) {
      Keyboard.dismiss();
      showZoom(percent);
      // Reads the zoom back instead of storing `percent`, so that the slider gets what the engine
      // holds even where an entry changed nothing.
      setZoom(readView(ref.current).zoom * 100);
    },
    rot(degrees) {
      Keyboard.dismiss();
      const { width, height } = getSettledWindow();
      // The angle is passed on as typed, not wrapped: 450 stays a turn and a quarter on the
      // canvas, though the readouts show 90.
      commitRotationDeg(ref.current, width, height, degrees);
    },
    // Typed points become pixels: 100 at a ratio of 3 is 300. `commitPosition` takes both axes, so
    // the other one is handed back as it stands.
    x: (x) => commitPosition(ref.current, x * ratio, readView(ref.current).y),
    y: (y) => commitPosition(ref.current, readView(ref.current).x, y * ratio),
  };
  // All that a field needs apart from its looks and lock. `RotationSection` gets the same set as
  // the `LiveField`s.
  const field = (name: MeasureField) => ({
    seed: seeds[name],
    editing: editing === name,
    onFocusField: () => setEditing(() => name),
    // The next field may have been tapped already.
    onBlurField: () => setEditing((current) => (current === name ? null : current)),
    onCommit: commits[name],
  });

  // A closed panel has no bindings, so its texts aren't kept current. The memo keeps the same
  // array until the panel's state, the edited field or the ratio changes.
  const bind = useMemo(() => (isOpen ? readouts(editing, ratio) : []), [isOpen, editing, ratio]);
  const onZoomLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    // The layout's width includes the section's padding. A section 328 wide leaves 296, from which
    // the slider takes 272. A width of 0 or less is passed over, so the last good one stays.
    const width = Math.round(layout.width - 2 * PAD);
    if (width > 0) setContentWidth(width);
  };

  return (
    <VynBind bind={bind}>
      <View style={styled([styles.section, styles.line])} onLayout={onZoomLayout}>
        <Head title="Zoom">
          <InputGroup size="sm" style={styles.wide}>
            <LiveField {...field('zoom')} testID="msZoom" disabled={isZoomLocked} />
            <InputGroupAddon align="inline-end">
              <Text style={styled(styles.unit)}>%</Text>
              <LockButton what="zoom" locked={isZoomLocked} toggle={settingsStore.setTwoFingerZoom} />
            </InputGroupAddon>
          </InputGroup>
        </Head>
        <View style={styles.slider}>
          <Slider
            size="sm"
            accessibilityLabel="Zoom"
            value={[pctToT(zoom)]}
            min={0}
            max={1}
            step={0.002}
            length={Math.max(120, contentWidth - 24)}
            valueBusName={VIEW_ZOOM_T}
            disabled={isZoomLocked}
            onValueChangeLive={([t]) => showZoom(tToPct(t))}
            onValueCommit={([t]) => commits.zoom(tToPct(t))}
          />
        </View>
        <View style={styled(styles.chips)}>
          {ZOOM_CHIPS.map((percent) => (
            <RotationChip
              key={percent}
              label={`${percent}%`}
              disabled={isZoomLocked}
              onPress={() => commits.zoom(percent)}
            />
          ))}
        </View>
      </View>

      <RotationSection
        {...field('rot')}
        onSeed={seeds.rot}
        bus={VIEW_ROTATION}
        busToDeg={RAD_TO_DEG}
        bigTestID="msRotBig"
        fieldTestID="msRot"
        disabled={isRotationLocked}
        trailing={<LockButton what="rotation" locked={isRotationLocked} toggle={settingsStore.setTwoFingerRotation} />}
      />

      <View style={styled(styles.section)}>
        <Head title="Position">
          <View style={styled(styles.pair)}>
            <InputGroup size="sm" style={styles.narrow}>
              <LiveField
                {...field('x')}
                testID="msPanX"
                keyboardType="numbers-and-punctuation"
                disabled={isPanLocked}
              />
            </InputGroup>
            <Text style={styled(styles.unit)}>:</Text>
            <InputGroup size="sm" style={styles.narrow}>
              <LiveField
                {...field('y')}
                testID="msPanY"
                keyboardType="numbers-and-punctuation"
                disabled={isPanLocked}
              />
              <InputGroupAddon align="inline-end">
                <LockButton what="position" locked={isPanLocked} toggle={(on) => settingsStore.setViewPanLock(!on)} />
              </InputGroupAddon>
            </InputGroup>
          </View>
        </Head>
        <Text style={styled(settingsStyles.sectionDesc)}>
          Where the canvas origin sits on screen, in screen points. Locked, the canvas can't be dragged — zoom and
          rotation still pivot about your fingers, so they move it.
        </Text>
      </View>
    </VynBind>
  );
}

/** All fields follow the canvas but the one that is typed in. */
function readouts(editing: MeasureField | null, ratio: number): VynBinding[] {
  // With `min` at 0, `max` works as a factor on the slot's value: a zoom of 2.5 with 100 shows
  // 250, and 300 pixels with 1 / 3 show 100. It is no upper limit.
  const text = { prop: 'text', decimals: 0, min: 0 } as const;
  // Shared by both rotation readouts. The slot holds radians, and `wrap` brings 450 degrees to 90.
  const turn = { ...text, value: VIEW_ROTATION, max: RAD_TO_DEG, wrap: 360 };
  // Each `target` must equal the `testID` of its text, or the readout stops following.
  const fields: Record<MeasureField, VynBinding> = {
    zoom: { ...text, value: VIEW_ZOOM, target: 'msZoom', max: 100 },
    rot: { ...turn, target: 'msRot' },
    x: { ...text, value: VIEW_PAN_X, target: 'msPanX', max: 1 / ratio },
    y: { ...text, value: VIEW_PAN_Y, target: 'msPanY', max: 1 / ratio },
  };
  // While a field is edited, `LiveField` shows an input in place of the text that its binding
  // would write to.
  const following = (Object.keys(fields) as MeasureField[]).filter((name) => name !== editing);
  // The big figure isn't typed in, so it goes on following even while the rotation field is
  // edited.
  return [{ ...turn, target: 'msRotBig' }, ...following.map((name) => fields[name])];
}

/**
 * A section's title on the left with its controls on the right.
 */
function Head({ title, children }: { title: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.head)}>
      <Text style={styled(settingsStyles.sectionTitle)}>{title}</Text>
      {children}
    </View>
  );
}

interface LockButtonProps {
  what: string;
  locked: boolean;
  /** Gets whether fingers may change it from now on. */
  toggle(free: boolean): void;
}

/**
 * Named after what a press will do: a locked one is called "Unlock zoom". The browser tests find
 * the buttons by these names.
 */
function LockButton({ what, locked, toggle }: LockButtonProps) {
  return (
    <InputGroupButton
      size="icon-xs"
      accessibilityLabel={`${locked ? 'Unlock' : 'Lock'} ${what}`}
      onPress={() => {
        // Takes the focus from an open input, which ends its editing. `LiveField` heeds `disabled`
        // only as a readout, so an input left open could still be typed in after locking.
        Keyboard.dismiss();
        // The old lock state is the new freedom: pressed while locked, it passes true and frees
        // the fingers. The position's button negates this, because its setting states the lock.
        toggle(locked);
      }}
    >
      <Icon
        as={locked ? lockIcon : openLockIcon}
        size={13}
        color={({ colors }) => colors[locked ? 'active-foreground' : 'muted-foreground']}
      />
    </InputGroupButton>
  );
}

const styles = StyleSheet.create({
  // `onZoomLayout` subtracts this same PAD twice from the measured width, so the two have to
  // change together.
  section: ({ theme }) => ({ gap: theme.spacing.md, paddingHorizontal: PAD, paddingVertical: theme.spacing.lg }),
  line: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
  head: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: theme.spacing.md,
  }),
  wide: { width: 132 },
  narrow: { width: 104, flexShrink: 1 },
  pair: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.xs, flexShrink: 1 }),
  unit: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.bold,
    color: colors['text-muted'],
  }),
  slider: { alignItems: 'center' },
  chips: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
});
