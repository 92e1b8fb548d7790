import { type ReactNode, useMemo, useState } from 'react';
import { type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native';
import { VynBind, type VynBinding } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';

interface ShowProps extends Pick<ViewProps, 'pointerEvents'> {
  when?: unknown;
  /** A slot that shows and hides the content without any render, in place of `when`. */
  value?: string;
  /** Mounts the content when it is first shown. Once mounted it stays, hidden or not. */
  lazy?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function Show({ when, value, lazy = true, pointerEvents = 'box-none', style, children }: ShowProps) {
  const styled = useStyled();
  const shown = !!when;
  const [wasShown, setWasShown] = useState(shown);
  if (shown && !wasShown) setWasShown(true);
  const bind = useMemo<VynBinding[]>(() => (value ? [{ value, target: 'self', prop: 'visible' }] : []), [value]);

  if (value) {
    return (
      <VynBind bind={bind} pointerEvents={pointerEvents} style={styled(style)}>
        {children}
      </VynBind>
    );
  }
  if (lazy && !shown && !wasShown) return null;
  return (
    <View pointerEvents={shown ? pointerEvents : 'none'} style={styled([shown ? styles.shown : styles.hidden, style])}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ shown: { display: 'flex' }, hidden: { display: 'none' } });
