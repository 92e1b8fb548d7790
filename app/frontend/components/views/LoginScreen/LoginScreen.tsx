import { useEffect } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { releaseSplash } from '#/lib/bootGates';
import { useAuth } from '#/state/AuthContext';
import { StyleSheet, useStyled } from '#/styling';

/** Where somebody signs in. */
export function LoginScreen() {
  const styled = useStyled();
  const { signInAnonymously } = useAuth();
  useEffect(() => void releaseSplash(), []);
  return (
    <View style={styled(styles.screen)}>
      <Text>Vyn</Text>
      <Button onPress={signInAnonymously}>
        <Text>Continue as guest</Text>
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: ({ theme, colors }) => ({
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: theme.spacing.lg,
    backgroundColor: colors.background,
  }),
});
