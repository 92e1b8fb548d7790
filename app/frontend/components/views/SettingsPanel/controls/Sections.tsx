/*
 * Lays out one settings tab as a scrolling accordion. The accordion keeps track of what is open by
 * itself; `open` only gives the start. The scroll view and the wrapper around its content hand
 * their refs to `useFieldInView`, whose callback runs at each layout of the scroll view. Taps on
 * controls still work while the keyboard is up.
 */
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-down';
import type { ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import {
  Accordion,
  AccordionContent,
  AccordionItem,
  type AccordionProps,
  AccordionTrigger,
  useAccordionItem,
} from '#/components/ui/Accordion';
import { Icon } from '#/components/ui/Icon';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { StyleSheet, useStyled } from '#/styling';

interface SectionsProps {
  /** "single": one is open at a time. */
  type: 'single' | 'multiple';
  /** At first. */
  open: string[];
  /**
   * `value` is both the key and the accordion's name for the section: it must be unique within the
   * tab, and it is what `open` refers to.
   */
  sections: { value: string; title: string; content: ReactNode }[];
}

/** A tab of the settings: sections that open and close, below each other. */
export function Sections({ type, open, sections }: SectionsProps) {
  const styled = useStyled();
  const { scroll, body, keepFieldInView } = useFieldInView();
  // The two types take different defaults: a list, or one value. With "single" only the first
  // entry of `open` counts, and an empty list opens nothing; `collapsible` lets the open section
  // be closed again.
  const accordion: AccordionProps =
    type === 'multiple' ? { type, defaultValue: open } : { type, defaultValue: open[0], collapsible: true };
  return (
    <ScrollView
      ref={scroll}
      onLayout={keepFieldInView}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.scroll}
      contentContainerStyle={styled(s.body)}
    >
      <View ref={body} collapsable={false}>
        <Accordion {...accordion}>
          {sections.map(({ value, title, content }) => (
            <AccordionItem key={value} value={value} style={styled(s.accordionItem)}>
              <AccordionTrigger style={styled(s.accordionHdr)}>
                <Text style={styled(s.accordionHdrTitle)}>{title}</Text>
                <Chevron />
              </AccordionTrigger>
              <AccordionContent style={styled(s.accordionBody)}>{content}</AccordionContent>
            </AccordionItem>
          ))}
        </Accordion>
      </View>
    </ScrollView>
  );
}

/**
 * A component of its own because the hook reads the item around it, and `Sections` itself stands
 * outside every item.
 */
function Chevron() {
  const { isExpanded } = useAccordionItem();
  return (
    <Icon as={chevronIcon} size={16} color={({ colors }) => colors['text-muted']} style={isExpanded && styles.turned} />
  );
}

const styles = StyleSheet.create({ scroll: { flex: 1 }, turned: { transform: [{ rotate: '180deg' }] } });
