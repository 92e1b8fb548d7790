/** The field in focus, under the name that React Native gives it today. */
import { TextInput } from 'react-native-web';

// Its types are those of today's React Native.
const state = TextInput.State as { currentlyFocusedInput?: unknown; currentlyFocusedField?: unknown };
state.currentlyFocusedInput ??= state.currentlyFocusedField;
