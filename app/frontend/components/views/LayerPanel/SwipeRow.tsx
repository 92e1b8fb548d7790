import { type ReactNode, useMemo, useRef } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { useVynBoolState, useVynStringState, VynSwipeable } from '#/native-package';
import { StyleSheet } from '#/styling';
import { LEFT_REST_OPEN, SWIPE_BTN_W } from './constants';
import { NativeLeftActions, NativeRightActions } from './swipeActions';
import { buildSwipeConfig } from './swipeConfig';

interface SwipeRowProps {
  /** Of the component that it belongs to, in the names of its slots. */
  owner: string;
  /** Base of the slots that tell how far the row has been moved. */
  valueOut: string;
  visible: boolean;
  locked: boolean;
  onToggleVisible(): void;
  onToggleLocked(): void;
  onDelete(): void;
  /** Of the actions on the right, the deleting one included; 0 = there are none. */
  rightWidth: number;
  /** The others there. `run` puts the row back after what it did. */
  rightActions(run: (action: () => void) => () => void): ReactNode;
  /** A tap on the middle third; the outer ones open the row's sides. */
  onPress?(): void;
  /** Of the row itself. */
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

type Command = 'openLeft' | 'openRight' | 'close';

/** A row that is swiped, or tapped at its sides, to uncover its actions. */
export function SwipeRow({
  owner,
  valueOut,
  visible,
  locked,
  onToggleVisible,
  onToggleLocked,
  onDelete,
  rightWidth,
  rightActions,
  onPress,
  style,
  children,
}: SwipeRowProps) {
  const [command, setCommand] = useVynStringState(`views:${owner}:command`, '');
  // The actions are made for rows that are touched: a long tree costs only what it shows.
  const [isReady, setReady] = useVynBoolState(`views:${owner}:panelsReady`, false);
  const commands = useRef(0);
  const isOpen = useRef(false);
  const config = useMemo(() => buildSwipeConfig(LEFT_REST_OPEN, rightWidth, SWIPE_BTN_W, 40), [rightWidth]);

  const send = (next: Command) => {
    if (next !== 'close') setReady(true);
    commands.current++;
    setCommand(`${next}:${commands.current}`);
  };
  const run = (action: () => void) => () => {
    action();
    send('close');
  };
  const tap = (action: () => void) => () => (isOpen.current ? send('close') : action());
  const touch = () => setReady(true);
  return (
    <VynSwipeable
      config={config}
      command={command}
      valueOut={valueOut}
      onTouchStart={touch}
      // A browser reports a mouse as pointer only.
      onPointerDown={touch}
      onWillOpen={(direction, armed) => {
        if (armed) run(direction === 'right' ? onToggleVisible : onDelete)();
      }}
      onOpenChange={(open) => {
        isOpen.current = open;
      }}
    >
      {isReady && (
        <>
          <NativeLeftActions
            visible={visible}
            locked={locked}
            slideValue={`${valueOut}:lsec`}
            onToggleVisible={run(onToggleVisible)}
            onToggleLocked={run(onToggleLocked)}
          />
          {rightWidth > 0 && (
            <NativeRightActions slideValue={`${valueOut}:rsec`} onDelete={run(onDelete)}>
              {rightActions(run)}
            </NativeRightActions>
          )}
        </>
      )}
      <View testID="swipeContent" collapsable={false} style={style}>
        <View style={styles.zones}>
          <Pressable focusable={false} onPress={tap(() => send('openLeft'))} style={styles.zone} />
          <Pressable focusable={false} onPress={tap(() => onPress?.())} style={styles.zone} />
          <Pressable
            focusable={false}
            onPress={tap(() => (rightWidth > 0 ? send('openRight') : onPress?.()))}
            style={styles.zone}
          />
        </View>
        {children}
      </View>
    </VynSwipeable>
  );
}

const styles = StyleSheet.create({
  zones: { ...StyleSheet.absoluteFill, flexDirection: 'row' },
  zone: { flex: 1 },
});
