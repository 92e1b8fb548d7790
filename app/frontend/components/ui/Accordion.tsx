/*
 * Keeps which sections are open and lets triggers toggle them. The accordion holds the open value,
 * one string or a list, and hands a check and a toggle down by context; the item binds both to its
 * own value in a second context, which trigger and content read. A press travels back the same
 * way, from trigger to item to accordion, whose setter is built with the owner's callback. Items
 * hold no open state of their own.
 */
import {
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useRef,
} from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { useVynJsonState, VynAccordion } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { useControllable } from './controllable';

/** A second touch of the same trigger within this time belongs to the first. */
const DOUBLE_TAP_MS = 300;

interface AccordionState {
  isExpanded(value: string): boolean;
  toggle(value: string): void;
}

interface ItemState {
  value: string;
  isExpanded: boolean;
  toggle(): void;
}

/**
 * With these defaults a part outside its parent counts as closed and its press does nothing,
 * instead of throwing.
 */
const AccordionContext = createContext<AccordionState>({ isExpanded: () => false, toggle: () => {} });
const ItemContext = createContext<ItemState>({ value: '', isExpanded: false, toggle: () => {} });

export const useAccordionItem = () => useContext(ItemContext);

type Open = string | readonly string[];

interface Common {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

interface SingleProps {
  type?: 'single';
  value?: string;
  defaultValue?: string;
  /** Gets nothing when the open item closes. */
  onValueChange?(value?: string): void;
  /** False: one item always stays open. */
  collapsible?: boolean;
}

interface MultipleProps {
  type: 'multiple';
  value?: readonly string[];
  defaultValue?: readonly string[];
  /** In the order in which they were opened. */
  onValueChange?(value: string[]): void;
}

export type AccordionProps = Common & (SingleProps | MultipleProps);

/** Sections that open and close. */
export function Accordion({ style, children, ...props }: AccordionProps) {
  const styled = useStyled();
  const report = props.onValueChange as ((value?: Open) => void) | undefined;
  // Nothing open is null in the state, since JSON has no undefined, and is turned into undefined
  // for the owner.
  const own = useVynJsonState<Open | null>('ui:Accordion:internal', props.defaultValue ?? null);
  const [open, setOpen] = useControllable<Open | null>(props.value, own, (next) => report?.(next ?? undefined));
  // A ref, because remembering a tap must not cause a render.
  const last = useRef({ value: '', at: 0 });

  const isExpanded = (value: string) =>
    props.type === 'multiple' ? Array.isArray(open) && open.includes(value) : open === value;

  const toggle = (value: string) => {
    const now = Date.now();
    // An ignored tap does not renew the time. With taps on one item at 0, 200 and 310 ms the
    // second is dropped, and the third counts because 310 is measured from the first.
    if (value === last.current.value && now - last.current.at < DOUBLE_TAP_MS) return;
    last.current = { value, at: now };
    if (props.type === 'multiple') {
      const list: readonly string[] = Array.isArray(open) ? open : [];
      setOpen(list.includes(value) ? list.filter((other) => other !== value) : [...list, value]);
    } else {
      // With collapsible false a press on the open item sets the same value again, so nothing
      // closes.
      setOpen(open === value && props.collapsible !== false ? null : value);
    }
  };

  return (
    <AccordionContext value={{ isExpanded, toggle }}>
      <VynAccordion durationMs={220} style={styled(style)}>
        {children}
      </VynAccordion>
    </AccordionContext>
  );
}

export function AccordionItem({ value, style, children }: Common & { value: string }) {
  const styled = useStyled();
  const { isExpanded, toggle } = useContext(AccordionContext);
  return (
    <ItemContext value={{ value, isExpanded: isExpanded(value), toggle: () => toggle(value) }}>
      <View style={styled([styles.item, style])}>{children}</View>
    </ItemContext>
  );
}

/** With `asChild` its single child is what opens the item. */
export function AccordionTrigger({ asChild, style, children }: Common & { asChild?: boolean }) {
  const styled = useStyled();
  const { isExpanded, toggle } = useAccordionItem();
  const press = { 'aria-expanded': isExpanded, onPress: toggle };
  // cloneElement replaces an onPress the child already has. Bare text or several children are no
  // single element and get the Pressable after all.
  if (asChild && isValidElement(children)) return cloneElement(children as ReactElement<typeof press>, press);
  return (
    <Pressable role="button" {...press} style={styled(style)}>
      {children}
    </Pressable>
  );
}

/** Stays mounted while its item is closed. */
export function AccordionContent({ style, children }: Common) {
  const styled = useStyled();
  const { isExpanded } = useAccordionItem();
  return (
    <View aria-hidden={!isExpanded} style={!isExpanded && styles.closed}>
      <View style={styled([!isExpanded && styles.beneath, style])}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  item: { overflow: 'hidden' },
  closed: { height: 0 },
  // Keeps its own height, which the item cuts off.
  beneath: { position: 'absolute', top: 0, left: 0, right: 0 },
});
