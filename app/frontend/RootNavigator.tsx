import { later } from '#/components/ui/later';
import { CanvasScreen } from '#/components/views/CanvasScreen/CanvasScreen';
import { createVynStackNavigator, VynNavigationContainer } from '#/native-package';
import { useAuth } from './state/session/AuthContext';

const LoginScreen = later(async () => (await import('#/components/views/LoginScreen/LoginScreen')).LoginScreen);

const Stack = createVynStackNavigator();

/** The canvas for who is signed in, the sign-in screen for everybody else; nothing while that is not known yet. */
export function RootNavigator() {
  const { user, isHydrating } = useAuth();
  if (isHydrating) return null;
  return (
    <VynNavigationContainer>
      {user ? (
        <Stack.Navigator key="app" initialRouteName="Canvas">
          <Stack.Screen name="Canvas" component={CanvasScreen} />
        </Stack.Navigator>
      ) : (
        <Stack.Navigator key="login" initialRouteName="Login">
          <Stack.Screen name="Login" component={LoginScreen} />
        </Stack.Navigator>
      )}
    </VynNavigationContainer>
  );
}
