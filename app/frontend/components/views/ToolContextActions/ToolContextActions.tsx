/*
 * Lays out the bar of the tool in hand: a pill of actions, a badge with the tool's icon and, while
 * a text is written, the editor card above them. `usePills` tells which pill shows and whether it
 * stands upright, and takes the measured sizes back through `measure`, so a first layout is
 * followed by a corrected one. `useTextEditor` supplies the props of both the card and the text
 * pill, which keeps the two in step. All other actions are handed through from the props to the
 * pills.
 */
import { type ReactNode, useMemo } from 'react';
import { View } from 'react-native';
import { Block } from '#/components/ui/Block';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { Icon } from '#/components/ui/Icon';
import { Show } from '#/components/ui/Show';
import { TOOL_TEXT } from '#/lib/canvas/toolModes';
import { useVynKeyboard, VynBind, type VynBinding } from '#/native-package';
import { BP, chromeCorners, useChromeRect, useChromeRectReporter, usePuckCorner } from '#/state/canvas/chromeGeometry';
import { puckStore } from '#/state/puckStore';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { LivePill } from '../LivePill/LivePill';
import { RetractingLayer } from '../RetractingLayer';
import type { PillName } from './barLayout';
import { DrawActionsPill } from './DrawActionsPill';
import { LiveRow, SPEAK_W } from './LiveRow';
import { SelectActionsPill } from './SelectActionsPill';
import { type SelectMode, SelectModePill } from './SelectModePill';
import type { ReorderCode } from './StackMenu';
import { TextActionsPill } from './TextActionsPill';
import { TextInputCard } from './TextInputCard';
import { activeToolIcon } from './toolIcons';
import { PILL_SLOTS, usePills } from './usePills';
import { useTextEditor } from './useTextEditor';

export interface ToolContextActionsProps {
  /**
   * The writing state needs both this to be `TOOL_TEXT` and `textActive` to be true; either one
   * alone leaves the editor idle.
   */
  toolMode: number;
  /** This device is in a room. */
  collabActive: boolean;
  onOpenInspector?: () => void;
  onShapes?: () => void;
  onGuide: () => void;
  guideOn: boolean;
  /** A text is being placed or edited. */
  textActive: boolean;
  /** The editor begins again with each new one. */
  textEditKey: number;
  textInitialHtml?: string;
  /** False when the text could not be placed. */
  onTextSubmit: (html: string) => boolean;
  onTextLiveChange?: (html: string) => void;
  onTextCancel: () => void;
  selMode: SelectMode;
  onSelModeChange: (mode: SelectMode) => void;
  onSelDuplicate: () => void;
  onSelCut: () => void;
  onSelFlipH: () => void;
  onSelFlipV: () => void;
  onSelDelete: () => void;
  onSelClear: () => void;
  /** −1 = the selection has no picture. */
  selImageFilter: number;
  onSelImageFilter: () => void;
  onSelReorder: (code: ReorderCode) => void;
  onSelGroup: () => void;
  onSelUngroup: () => void;
  selCanGroup: boolean;
  selHasGroup: boolean;
}

/** The bar beside the puck: what the tool in hand offers. */
export default function ToolContextActions(props: ToolContextActionsProps) {
  // `styled` is needed only for the badge here; the other styles are plain objects.
  const styled = useStyled();
  const { settled, insets } = usePlivex();
  const bottom = chromeBottomInset(insets) + CHROME_INSET;
  // The same limit as in `isBarVertical`, so a window wide enough for the room's pill inside the
  // bar never has an upright bar.
  const isWide = settled.width >= BP.xl;
  // The bar hugs the side on which it lies: at the left its content starts there and the badge
  // comes first, at the right it ends there and the badge comes last.
  const atLeft = chromeCorners(usePuckCorner()).tools === 'bl';
  const toSide = atLeft ? styles.toLeft : styles.toRight;
  const reporter = useChromeRectReporter('tools');
  const { vertical, size, gapped, isMeasured, measure } = usePills();
  // The bar's own height as last reported through `reporter`; until there is a report, that of a
  // single segment. It goes into the distance that the layer retracts, so a tall upright pill gets
  // a longer way than a lying one.
  const height = useChromeRect('tools')?.h ?? SEG_H;
  const toolIndex = puckStore.use('activeToolIdx');

  const isWriting = props.toolMode === TOOL_TEXT && props.textActive;
  // Called at every render, whatever the tool, as hooks must be; `active` decides whether it does
  // anything to the editor.
  const editor = useTextEditor({
    active: isWriting,
    editKey: props.textEditKey,
    initialHtml: props.textInitialHtml ?? '',
    onLiveChange: props.onTextLiveChange,
    onSubmit: props.onTextSubmit,
    onCancel: props.onTextCancel,
  });
  const keyboard = useVynKeyboard();
  // Ties the bar's vertical position to the keyboard while a text is written. At other times the
  // list is empty, so a keyboard opened for something else leaves the bar where it is. The memo
  // keeps the same array until one of its two inputs changes.
  const lift = useMemo<VynBinding[]>(
    () => (isWriting ? [{ value: keyboard, target: 'self', prop: 'translateY', from: 0, to: -1 }] : []),
    [isWriting, keyboard],
  );

  // Wraps a pill in its slot. The outer style is absolute, so the pills lie over one another and
  // give their parent no size; that comes from `size` instead. The inner view reports the pill's
  // natural size under its name. An upright pill is held at the bottom and so grows upwards, away
  // from the screen's edge.
  const pill = (name: PillName, children: ReactNode) => (
    <Show value={PILL_SLOTS[name]} style={vertical ? styles.pillAtBottom : styles.pillAtTop}>
      <View onLayout={(event) => measure(name, event)}>{children}</View>
    </Show>
  );

  // `box-none` on the wide containers lets touches between the buttons through to what lies
  // beneath. The reporter sits on the inner view, so the reported rectangle covers the pill and
  // the badge, but not the room's pill or the text card. While the showing pill has no size yet,
  // that view is transparent instead of absent, because only a mounted pill can be measured.
  const bar = (
    <RetractingLayer way={height + bottom + CHROME_GAP + 12}>
      <VynBind bind={lift} pointerEvents="box-none" style={[styles.bar, toSide, { bottom }]}>
        <Show when={isWriting} style={[styles.card, toSide]}>
          <TextInputCard {...editor.card} />
        </Show>
        <View pointerEvents="box-none" style={styles.groups}>
          {props.collabActive && isWide && <LivePill speakW={SPEAK_W} />}
          <View
            {...reporter}
            pointerEvents="box-none"
            style={[
              vertical ? toSide : atLeft ? styles.badgeFirst : styles.badgeLast,
              { gap: gapped ? CHROME_GAP : 0 },
              !isMeasured && styles.unmeasured,
            ]}
          >
            <View pointerEvents="box-none" style={[styles.stack, { width: size.w, height: size.h }]}>
              {pill('text', <TextActionsPill vertical={vertical} {...editor.pill} />)}
              {pill(
                'draw',
                <DrawActionsPill
                  vertical={vertical}
                  onOpenInspector={props.onOpenInspector}
                  onShapes={props.onShapes}
                  onGuide={props.onGuide}
                  guideOn={props.guideOn}
                />,
              )}
              {pill(
                'selAct',
                <SelectActionsPill
                  vertical={vertical}
                  onDuplicate={props.onSelDuplicate}
                  onCut={props.onSelCut}
                  onFlipH={props.onSelFlipH}
                  onFlipV={props.onSelFlipV}
                  onDelete={props.onSelDelete}
                  onClear={props.onSelClear}
                  imageFilter={props.selImageFilter}
                  onImageFilter={props.onSelImageFilter}
                  onReorder={props.onSelReorder}
                  onGroup={props.onSelGroup}
                  onUngroup={props.onSelUngroup}
                  canGroup={props.selCanGroup}
                  hasGroup={props.selHasGroup}
                />,
              )}
              {pill(
                'selMode',
                <SelectModePill vertical={vertical} mode={props.selMode} onChange={props.onSelModeChange} />,
              )}
            </View>
            <Block pointerEvents="none" style={styled(styles.badge)}>
              <Icon as={activeToolIcon(toolIndex)} size={18} />
            </Block>
          </View>
        </View>
      </VynBind>
    </RetractingLayer>
  );
  // On narrower windows the room's row stands outside the bar, so neither the retracting nor the
  // keyboard lift of the bar moves it.
  return (
    <>
      {bar}
      {props.collabActive && !isWide && <LiveRow />}
    </>
  );
}

/**
 * `row-reverse` puts the badge before the pill without another order of the elements, so changing
 * sides mounts nothing anew.
 */
const styles = StyleSheet.create({
  bar: { position: 'absolute', left: CHROME_INSET, right: CHROME_INSET, gap: CHROME_GAP },
  toLeft: { alignItems: 'flex-start' },
  toRight: { alignItems: 'flex-end' },
  card: { width: '100%' },
  groups: { flexDirection: 'row', alignItems: 'flex-end', gap: CHROME_GAP },
  badgeLast: { flexDirection: 'row', alignItems: 'flex-end' },
  badgeFirst: { flexDirection: 'row-reverse', alignItems: 'flex-end' },
  unmeasured: { opacity: 0 },
  // A row, lest a phone squeezes the hidden pills into the width of the one that shows.
  stack: { flexDirection: 'row' },
  pillAtTop: { position: 'absolute', top: 0, right: 0 },
  pillAtBottom: { position: 'absolute', bottom: 0, right: 0 },
  badge: { width: SEG_H, height: SEG_H, alignItems: 'center', justifyContent: 'center' },
});
