/*
 * Edits the selected lab pieces in a side bar. The selection slot gives the ids; the registry
 * entry of the first one supplies the values on display, and the ids alike to it become the
 * targets that the sections write to. A piece with a liquid gets a second tab, which swaps the
 * style sections for the liquid ones. Where phoneRoom gives a room, the body's height is capped
 * and the piece is brought into sight when it is first shown.
 */
import { memo, useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { Once } from '#/components/ui/Once';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { LABS_PAD, PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { labItemByType } from '#/lib/labs/catalog';
import { type LabItem, labItem } from '#/lib/labs/registry';
import { labsRuntime } from '#/lib/labs/runtime';
import { readLabSelection } from '#/lib/labs/selected';
import { LABS_REV, LABS_SELECTED } from '#/lib/labs/slots';
import { useEngine, useVynDataState, useVynStringState, useVynValueState } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { ActionsSection } from './ActionsSection';
import { ArrangeSection } from './ArrangeSection';
import { LabRotationSection } from './LabRotationSection';
import type { LabsPanelProps } from './LabsPanel';
import { LiquidBody } from './LiquidBody';
import { bringInSight, phoneRoom } from './phoneRoom';
import { ResetSection } from './ResetSection';
import { Section } from './Section';
import { ChemTextRows, SpecControl } from './SpecControl';

/** The room that a field's label takes above it. */
const LABEL = 44;

/** Edits the apparatus selected on the canvas. */
export const LabPropertiesPanel = memo(({ openBind, onClose }: LabsPanelProps) => {
  const styled = useStyled();
  const isOpen = useVynValueState(openBind) >= 1;
  const selection = useVynDataState(LABS_SELECTED);
  // The value is dropped because the subscription is what counts: labItem reads a registry during
  // render, so without it a changed piece would leave old values on the controls.
  useVynValueState(LABS_REV);
  const [tab, setTab] = useVynStringState('chrome:LabProps:tab', 'style');
  // biome-ignore lint/correctness/useExhaustiveDependencies: another selection begins with its style
  useEffect(() => setTab('style'), [selection, setTab]);
  const { scroll, body, keepFieldInView } = useFieldInView(LABEL);
  const room = phoneRoom(usePlivex().settled);

  const ids = readLabSelection(selection);
  // The first selected id leads: its values fill the controls and its name the header. With
  // nothing selected ids[0] is undefined, and the hint below takes the place of the sections.
  const item = labItem(ids[0]);
  // Of two beakers and a wire selected in that order, the beakers become targets; the wire joins
  // them just if both types share a defined kind. An id without a registry entry drops out.
  const targets = item ? ids.filter((id) => isAlike(item, labItem(id))) : [];
  const hasLiquid = Boolean(item?.props.canContainLiquids && item.liquid);
  // The stored tab can still say 'liquid' while the piece at hand has none, so both conditions are
  // needed; otherwise the style sections are shown.
  const showsLiquid = hasLiquid && tab === 'liquid';

  const { ref } = useEngine();
  // Undefined while the panel is closed, so opening it again for the same piece changes the value
  // and runs the effect below once more.
  const shown = isOpen ? item?.id : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each piece that is opened, wherever it goes then
  useEffect(() => {
    // Depends on shown alone: a piece that is dragged or turned while the panel is open is not
    // pulled back.
    if (room && shown && ref.current) bringInSight(ref.current, shown, room);
  }, [shown]);

  return (
    <SideBar hug visible={isOpen} onClose={onClose} header={<Header item={item} count={targets.length} />}>
      <Once when={isOpen}>
        {hasLiquid && (
          <Tabs
            value={showsLiquid ? 'liquid' : 'style'}
            onValueChange={(next) => setTab(String(next))}
            size="sm"
            style={styled(styles.tabs)}
          >
            <TabsList>
              <TabsTrigger value="style">Style</TabsTrigger>
              <TabsTrigger value="liquid">Liquid</TabsTrigger>
            </TabsList>
          </Tabs>
        )}
        <ScrollView
          // A piece of another type is shown from the top.
          key={item?.type}
          ref={scroll}
          onLayout={keepFieldInView}
          keyboardShouldPersistTaps="handled"
          style={[styles.scroll, room && { maxHeight: room.body }]}
        >
          {/* So low a body often cuts the field that is touched. */}
          <View ref={body} collapsable={false} onFocus={room ? keepFieldInView : undefined}>
            {!item && (
              <Section last>
                <Text style={styled(settingsStyles.sectionDesc)}>
                  Select a piece of apparatus on the canvas to edit its properties.
                </Text>
              </Section>
            )}
            {item &&
              (showsLiquid ? (
                <LiquidBody item={item} targets={targets} />
              ) : (
                <StyleBody item={item} targets={targets} allIds={ids} />
              ))}
          </View>
        </ScrollView>
      </Once>
    </SideBar>
  );
});

export default LabPropertiesPanel;

/** Pieces of one type, or of one family, are edited together. */
const isAlike = (first: LabItem, item: LabItem | undefined) =>
  item !== undefined &&
  (item.type === first.type || (first.props.kind !== undefined && item.props.kind === first.props.kind));

/**
 * Count is the number of targets, not of selected ids, so two beakers and an unrelated wire read
 * as "2 selected".
 */
function Header({ item, count }: { item: LabItem | undefined; count: number }) {
  const entry = item && labItemByType(item.type);
  // A label on the piece's own props wins over the catalogue's, and the bare type stands in when
  // neither exists.
  const title = item ? (item.props.label ?? entry?.label ?? item.type) : 'Apparatus';
  const category = item ? (entry?.categoryLabel ?? 'Science labs') : 'Select an apparatus';
  return <PanelTitles title={title} subtitle={count > 1 ? `${category} · ${count} selected` : category} />;
}

interface StyleBodyProps {
  item: LabItem;
  /**
   * A subset of allIds, and the one that the style, rotation and reset sections write to.
   * Arranging takes allIds, as it works across kinds.
   */
  targets: readonly number[];
  /** Also those of another kind. */
  allIds: readonly number[];
}

function StyleBody({ item, targets, allIds }: StyleBodyProps) {
  const { type, props, appearance } = item;
  // Targets can differ in type when they share a kind; then a control made for the first type
  // might not suit the others.
  const isMixed = targets.some((id) => labItem(id)?.type !== type);
  // A mixed selection gets the specs common to its kind. If the runtime is absent or gives none,
  // the first piece's own specs are used.
  const common = isMixed && props.kind ? labsRuntime()?.commonSpecsForKind(props.kind) : undefined;
  // A spec without a visible function yields undefined, which is not false, so it stays; only an
  // explicit false hides it.
  const specs = (common ?? props.appearanceSpecs ?? []).filter(({ visible }) => visible?.(appearance) !== false);
  // Chemical text rows belong to one type's own appearance key, so a mixed selection goes without
  // them.
  const chemKey = isMixed ? undefined : props.chemMarkAppearanceKey;
  return (
    <>
      {(specs.length > 0 || chemKey) && (
        <Section title="Style">
          {specs.map((spec, at) => {
            // Not every spec has a key, so a header or label names it instead. The index keeps two
            // of the same name apart, and the type makes controls remount when a piece of another
            // type is selected.
            const name = 'key' in spec ? spec.key : 'header' in spec ? spec.header : spec.label;
            return <SpecControl key={`${type} ${name} ${at}`} spec={spec} item={item} targets={targets} />;
          })}
          {chemKey && <ChemTextRows item={item} chemKey={chemKey} targets={targets} />}
        </Section>
      )}
      {targets.length === 1 && props.actions?.length > 0 && <ActionsSection item={item} />}
      {allIds.length > 1 && <ArrangeSection allIds={allIds} />}
      <LabRotationSection key={item.id} targets={targets} />
      <ResetSection targets={targets} />
    </>
  );
}

/**
 * The scroll area is as high as its content and shrinks when the side bar has less room, instead
 * of stretching to fill it.
 */
const styles = StyleSheet.create({
  tabs: ({ theme }) => ({ paddingHorizontal: LABS_PAD, paddingTop: theme.spacing.md }),
  scroll: { flexGrow: 0, flexShrink: 1 },
});
