/*
 * A checkbox whose state belongs to its owner: a press only reports the other state, and the new
 * `checked` starts the animation. An invisible view runs the progress to 0 or 1 and writes it to a
 * slot. Bindings on the box read that slot and move the tick's dash and the opacity of ring and
 * content, finding each part by its test id. So the ids `cb-path`, `cb-ring` and `cb-ind` are part
 * of how it works and not just for tests.
 */
import { createContext, type ReactNode, type Ref, useContext, useMemo } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { useVynValue, VynAnimatedView, VynBind, type VynBinding } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';

const sizes = { sm: { side: 14, radius: 2.5 }, md: { side: 18, radius: 3.3 }, lg: { side: 22, radius: 4 } };

/** The tick, and on from its end once around the box. A dash travels along it. */
const TICK =
  'M5.5,11.3L9,14.8L20.2,3.3l0,0c-0.5-1-1.5-1.8-2.7-1.8h-13c-1.7,0-3,1.3-3,3v13c0,1.7,1.3,3,3,3h13c1.7,0,3-1.3,3-3v-13c0-0.4-0.1-0.8-0.3-1.2';
/** At the first the dash lies beyond the path's end, at the second on the tick. */
const DASH_OFFSET = { hidden: 106, shown: 216 };

/**
 * No props are listed, as the view that runs this has no size and shows nothing; only its progress
 * counts.
 */
const ticking = { durationMs: 800, easing: 'easeOut', props: [] } as const;

interface CheckboxState {
  checked: boolean;
  /** Slot that runs from 0, unchecked, to 1. */
  value: string;
  size: keyof typeof sizes;
  disabled: boolean;
}

/**
 * Null means there is no checkbox around, which the indicator takes as an error.
 */
const CheckboxContext = createContext<CheckboxState | null>(null);

/**
 * Style, children and disabled are declared anew, in narrower forms than Pressable's, which also
 * takes functions of the pressed state.
 */
export interface CheckboxProps extends Omit<PressableProps, 'style' | 'children' | 'disabled'> {
  ref?: Ref<View>;
  checked: boolean;
  /** Gets the other state. The tick moves when `checked` follows. */
  onCheckedChange?(checked: boolean): void;
  size?: keyof typeof sizes;
  disabled?: boolean;
  /** Of the box. */
  style?: StyleProp<ViewStyle>;
  /** In place of the tick. */
  children?: ReactNode;
}

export function Checkbox({
  checked,
  onCheckedChange,
  size = 'md',
  disabled = false,
  hitSlop = 8,
  onPress,
  style,
  children,
  ...pressable
}: CheckboxProps) {
  const styled = useStyled();
  const value = useVynValue();
  // Kept the same between renders, so that those who read the context render again only when one
  // of the four changes.
  const state = useMemo(() => ({ checked, value, size, disabled }), [checked, value, size, disabled]);
  const bind = useMemo<VynBinding[]>(() => {
    // The dash is 16 long and repeats every 216, so it starts at 216 minus the offset. At 106 it
    // covers 110 to 126, past the end of the path; at 161 it covers 55 to 71, on the way around
    // the box; at 216 it covers 0 to 16, on the tick. Changing the dash array means changing both
    // offsets.
    const { hidden, shown } = DASH_OFFSET;
    // Ring and content begin to show at 0.58 of the progress, while the dash is still on its way
    // to its place at 0.75, and are full at 0.83.
    const appear = { value, prop: 'opacity', inMin: 0.58, inMax: 0.83 } as const;
    return [
      { value, target: 'cb-path', prop: 'strokeDashoffset', from: hidden, to: shown, inMin: 0, inMax: 0.75 },
      { ...appear, target: 'cb-ring' },
      { ...appear, target: 'cb-ind' },
    ];
  }, [value]);
  const { side, radius } = sizes[size];
  // Tells the owner of the new state first and then calls a press handler of its own, if there is
  // one.
  const press = (event: GestureResponderEvent) => {
    onCheckedChange?.(!checked);
    onPress?.(event);
  };
  // What comes after the spread can't be replaced through it: `disabled`, `hitSlop` and the press
  // handler that reports the change. Children take the place of the whole indicator, so they fade
  // only if they are wrapped in a `CheckboxIndicator`.
  return (
    <CheckboxContext value={state}>
      <Pressable
        role="checkbox"
        aria-checked={checked}
        {...pressable}
        disabled={disabled}
        hitSlop={hitSlop}
        onPress={press}
      >
        <VynAnimatedView
          animConfig={ticking}
          animateMount={false}
          progress={checked ? 1 : 0}
          valueOut={value}
          style={styles.driver}
        />
        <VynBind
          bind={bind}
          style={styled([
            styles.box,
            { width: side, height: side, borderRadius: radius },
            disabled && styles.disabled,
            style,
          ])}
        >
          <View
            testID="cb-ring"
            collapsable={false}
            pointerEvents="none"
            style={styled([styles.ring, { borderRadius: radius + 1 }])}
          />
          {children ?? <CheckboxIndicator />}
        </VynBind>
      </Pressable>
    </CheckboxContext>
  );
}

export { Checkbox as CheckboxRoot };

/** The tick, or content that fades in with the ring. */
export function CheckboxIndicator({ style, children }: { style?: StyleProp<ViewStyle>; children?: ReactNode }) {
  const styled = useStyled();
  if (!useContext(CheckboxContext)) throw new Error('Checkbox sub-component used outside <CheckboxRoot>');
  // This view carries the id that the binding fades, and there is no path, so the dash has nothing
  // to move.
  if (children) {
    return (
      <View testID="cb-ind" collapsable={false} pointerEvents="none" style={styled([styles.content, style])}>
        {children}
      </View>
    );
  }
  // The path is rendered with the hidden offset whatever the state; the binding alone brings the
  // dash onto the tick.
  return (
    <View pointerEvents="none" style={styled([styles.tick, style])}>
      {/* Nothing of its own fades in here, but the binding looks for it. */}
      <View testID="cb-ind" collapsable={false} style={styles.driver} />
      <Svg width="100%" height="100%" viewBox="0 0 22 22">
        <Path
          testID="cb-path"
          d={TICK}
          stroke={styled.prop(({ colors }) => colors.primary)}
          strokeWidth={2}
          strokeLinecap="round"
          strokeLinejoin="round"
          strokeDasharray={[16, 200]}
          strokeDashoffset={DASH_OFFSET.hidden}
          fill="none"
        />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  driver: { position: 'absolute', width: 0, height: 0 },
  box: ({ theme, colors }) => ({
    alignItems: 'center',
    justifyContent: 'center',
    flexShrink: 0,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.input,
    backgroundColor: colors.surface,
  }),
  disabled: { opacity: 0.5 },
  // Starts invisible and gets its opacity from the binding. It reaches 1 past the box's inner edge
  // on each side, and its radius is 1 larger to match.
  ring: ({ colors }) => ({
    position: 'absolute',
    top: -1,
    right: -1,
    bottom: -1,
    left: -1,
    borderWidth: 2,
    borderColor: colors.primary,
    opacity: 0,
  }),
  content: { alignItems: 'center', justifyContent: 'center', opacity: 0 },
  tick: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
});
