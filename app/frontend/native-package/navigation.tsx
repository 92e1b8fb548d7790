/*
 * Keeps a stack of opened screens in React state and draws all of them on top of each other, with
 * only the last visible. The declared children are read into a map from name to component;
 * operations look names up there, compute a new stack and store it both in a ref and in state.
 * Screens reach the operations and their own route through two contexts.
 */
import {
  Children,
  type ComponentType,
  createContext,
  isValidElement,
  type ReactNode,
  useContext,
  useMemo,
  useRef,
  useState,
} from 'react';
import { View } from 'react-native';

export interface VynRoute<Params = unknown> {
  key: string;
  name: string;
  params?: Params;
}

export interface VynNavigation {
  /** Back to the screen of that name if it is open, else a new one on top. */
  navigate(name: string, params?: unknown): void;
  push(name: string, params?: unknown): void;
  goBack(): void;
  canGoBack(): boolean;
  popToTop(): void;
  reset(name: string, params?: unknown): void;
}

interface ScreenProps {
  name: string;
  component: ComponentType;
}

interface NavigatorProps {
  initialRouteName?: string;
  children?: ReactNode;
}

/**
 * The component is fixed when the entry is made, so a later change in the declarations does not
 * touch screens already open.
 */
interface Entry {
  route: VynRoute;
  component: ComponentType;
}

type Screens = Map<string, ComponentType>;

const NavigationContext = createContext<VynNavigation | null>(null);
const RouteContext = createContext<VynRoute | null>(null);

/**
 * Shared by all navigators, so no key comes twice and a screen opened again under the same name
 * mounts with fresh state.
 */
let routeCount = 0;

function createEntry(name: string, component: ComponentType, params?: unknown): Entry {
  routeCount += 1;
  return { route: { key: `vyn-route-${routeCount}`, name, params }, component };
}

/**
 * Looks at the props of direct children only; screens inside a fragment are not found. For a name
 * declared twice the later component wins.
 */
function declaredScreens(children: ReactNode): Screens {
  const screens: Screens = new Map();
  Children.forEach(children, (child) => {
    if (!isValidElement<Partial<ScreenProps>>(child)) return;
    const { name, component } = child.props;
    if (name && component) screens.set(name, component);
  });
  return screens;
}

/**
 * An unknown or absent initial name falls back to the first declared screen; without any screens
 * the stack starts empty.
 */
function initialStack(screens: Screens, initial?: string): Entry[] {
  const name = initial !== undefined && screens.has(initial) ? initial : [...screens.keys()][0];
  return name === undefined ? [] : [createEntry(name, screens.get(name)!)];
}

/** Declares a screen; the navigator draws it. */
function Screen(_: ScreenProps) {
  return null;
}

/** A stack of screens of which the top one shows. Those below stay mounted, so that going back finds them as they were. */
function Navigator({ initialRouteName, children }: NavigatorProps) {
  const screens = useMemo(() => declaredScreens(children), [children]);
  const [stack, setStack] = useState(() => initialStack(screens, initialRouteName));

  // `stack` runs ahead of what is drawn when several operations come in one go.
  const now = useRef({ stack, drawn: stack, screens });
  now.current.drawn = stack;
  now.current.screens = screens;

  // Created once, so the object stays the same for the navigator's whole life. Its functions
  // therefore read the stack and screens through `now`; captured values would be those of the
  // first render.
  const [navigation] = useState<VynNavigation>(() => {
    const change = (next: Entry[]) => {
      // The ref is updated at once, so that a second operation before the next render builds on
      // this result rather than on the old stack.
      now.current.stack = next;
      setStack(next);
    };
    const open = (operation: string, name: string, place: (component: ComponentType, stack: Entry[]) => Entry[]) => {
      const component = now.current.screens.get(name);
      if (component) change(place(component, now.current.stack));
      else console.error(`[VynNavigation] ${operation}: unknown route "${name}"`);
    };
    return {
      navigate: (name, params) =>
        open('navigate', name, (component, entries) => {
          // Finds the lowest entry of that name: from [Home, Home, Detail], navigating to "Home"
          // leaves only the first.
          const at = entries.findIndex(({ route }) => route.name === name);
          if (at < 0) return [...entries, createEntry(name, component, params)];
          const entry = entries[at]!;
          // New params replace the old ones but the key stays, so the screen keeps its state;
          // without params the old ones remain.
          const target = params === undefined ? entry : { ...entry, route: { ...entry.route, params } };
          return [...entries.slice(0, at), target];
        }),
      push: (name, params) =>
        open('push', name, (component, entries) => [...entries, createEntry(name, component, params)]),
      reset: (name, params) => open('reset', name, (component) => [createEntry(name, component, params)]),
      goBack: () => {
        if (now.current.stack.length > 1) change(now.current.stack.slice(0, -1));
      },
      // Reads the drawn stack, unlike `goBack`, so the answer fits what the user sees.
      canGoBack: () => now.current.drawn.length > 1,
      popToTop: () => change(now.current.stack.slice(0, 1)),
    };
  });

  return (
    <NavigationContext value={navigation}>
      <View style={full}>
        {stack.map(({ route, component: Component }, index) => {
          const top = index === stack.length - 1;
          // The key ties each layer to its entry, and a covered layer is hidden rather than
          // removed; both are needed for its state to survive.
          return (
            <View key={route.key} style={top ? layer : hiddenLayer} pointerEvents={top ? 'auto' : 'none'}>
              <RouteContext value={route}>
                <Component />
              </RouteContext>
            </View>
          );
        })}
      </View>
    </NavigationContext>
  );
}

export function createVynStackNavigator() {
  return { Navigator, Screen };
}

export function VynNavigationContainer({ children }: { children?: ReactNode }) {
  return <View style={full}>{children}</View>;
}

export function useVynNavigation(): VynNavigation {
  const navigation = useContext(NavigationContext);
  if (!navigation) {
    throw new Error(
      'useVynNavigation must be used inside an <VynStackNavigator> (see VynNavigation / createVynStackNavigator).',
    );
  }
  return navigation;
}

/**
 * `Params` is only a cast; nothing checks at run time what was passed.
 */
export function useVynRoute<Params = unknown>(): VynRoute<Params> {
  const route = useContext(RouteContext);
  if (!route) throw new Error('useVynRoute must be used inside an <VynStackNavigator> screen.');
  return route as VynRoute<Params>;
}

const full = { flex: 1 } as const;
const layer = { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 } as const;
const hiddenLayer = { ...layer, display: 'none' } as const;
