/*
 * Shows one of a brush's curves for editing. The tabs choose what is changed, the select chooses
 * what it follows, and curveOf turns the pair into a config field and a title. The editor gets its
 * points from that field and hands a new curve to updateEdit as a patch with this field alone, so
 * the other curves are not touched.
 */
import { View } from 'react-native';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#/components/ui/Select';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { useVynJsonState } from '#/native-package';
import { StyleSheet } from '#/styling';
import type { BrushConfig, UpdateEdit } from './brushConfig';
import { ATTRIBUTES, type Attribute, AXES, type Axis, curveOf } from './curves';
import { VarianceEditor } from './VarianceEditor';

/** The brush's nine curves, one at a time. */
export function VarianceTabs({ config, updateEdit }: { config: BrushConfig; updateEdit: UpdateEdit }) {
  // The state keys name no brush, so the chosen pair stays when another brush is shown.
  const [attribute, setAttribute] = useVynJsonState<Attribute>('views:VarianceTabs:attr', 'size');
  const [axis, setAxis] = useVynJsonState<Axis>('views:VarianceTabs:axis', 'pressure');
  // 'size' and 'pressure' give the field sizePressure and the title "Size ← Pressure". The field
  // is also the editor's key: another curve mounts a new editor, which keeps no local state of the
  // last one.
  const { field, title } = curveOf(attribute, axis);
  return (
    <View style={styles.column}>
      <View style={styles.row}>
        <Tabs size="sm" value={attribute} onValueChange={(next: Attribute) => setAttribute(next)}>
          <TabsList>
            {ATTRIBUTES.map(({ value, label }) => (
              <TabsTrigger key={value} value={value}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        <Select size="sm" value={axis} onValueChange={(next: Axis) => setAxis(next)}>
          <SelectTrigger accessibilityLabel="Follows" />
          <SelectContent side="top" align="end" sideOffset={8}>
            {AXES.map((item) => (
              <SelectItem key={item.value} {...item} />
            ))}
          </SelectContent>
        </Select>
      </View>
      <VarianceEditor
        key={field}
        label={title}
        points={config[field]}
        onChange={(curve) => updateEdit({ [field]: curve })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
});
