/*
 * Offers a button that has the engine clear its store, and tells by its label how far that has
 * come. The status goes from idle to clearing and then to done, or back to idle if the engine
 * fails.
 */
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { useEngine, useVynJsonState } from '#/native-package';
import { SectionHeader } from '../controls/rows';
import { sectionStyles } from './sectionStyles';

/**
 * The keys are also the type of the status, so a new status needs its words here.
 */
const WORDS = { idle: 'Clear cache', clearing: 'Clearing…', done: 'Cache cleared ✓' };

/** Frees what can be made again. Drawings are no cache. */
export function StorageSection() {
  const { getEngine } = useEngine();
  const [status, setStatus] = useVynJsonState<keyof typeof WORDS>('views:StorageSection:status', 'idle');
  const clear = async () => {
    const engine = getEngine();
    // Without an engine that can clear, the press leaves the label unchanged.
    if (!engine?.clearStore) return;
    // This also disables the button, which keeps a second press from clearing again meanwhile.
    setStatus('clearing');
    try {
      // Awaited so that a rejected promise lands in the catch below; otherwise the label would say
      // done too early.
      await engine.clearStore();
      setStatus('done');
    } catch {
      // The button offers it again.
      setStatus('idle');
    }
  };
  return (
    <View style={sectionStyles.section}>
      <SectionHeader
        title="Cache"
        description="Clears everything saved on this device (brush previews + any cached data). Previews regenerate on the next launch."
      />
      <Button variant="outline" size="sm" disabled={status === 'clearing'} onPress={clear}>
        <Text>{WORDS[status]}</Text>
      </Button>
    </View>
  );
}
