/*
 * Fills the place of the list when there is nothing to list, with a text, a fitting picture and,
 * for some kinds, buttons that help further. The kind picks icon, title and text from one table,
 * and also decides which buttons appear. The picture is a drawing of two sheets that can be used
 * on its own with another icon.
 */
import { __iconData as clockIcon } from 'lucide-react-native/icons/clock';
import { __iconData as downloadIcon } from 'lucide-react-native/icons/download';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import { __iconData as crossIcon } from 'lucide-react-native/icons/x';
import { View } from 'react-native';
import { G, Line, Path, Rect, Svg } from 'react-native-svg';
import { Button } from '#/components/ui/Button';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { drawingIcon, folderIcon } from './glyphs';
import type { LibraryGroup } from './libraryStores';

/**
 * A search without matches is a kind of its own beside the library's groups. TEXTS is a Record
 * over this type, so a group added to LibraryGroup fails to compile until it has a text.
 */
export type EmptyKind = LibraryGroup | 'search';

/**
 * The three handlers are required for every kind, though their buttons show only for some: new and
 * import for "all" and "folder", clearing for "search". The other kinds offer no button.
 */
interface LibraryEmptyProps {
  kind: EmptyKind;
  /** What was searched for. */
  query: string;
  /** Folders stand above: less room, no picture. */
  compact: boolean;
  onNew(): void;
  onImport(): void;
  onClearSearch(): void;
}

/** What the library shows where it has nothing to list. */
export function LibraryEmpty({ kind, query, compact, onNew, onImport, onClearSearch }: LibraryEmptyProps) {
  const styled = useStyled();
  // Works for every kind without a fallback, since the table has an entry for each.
  const { icon, title, text } = TEXTS[kind];
  // The query is put in by a function because a plain replacement string gives "$" a special
  // meaning: a search for "$&" would otherwise show "{query}" again. Texts without the placeholder
  // stay as they are. The picture is dropped in compact form and paler for the trash.
  return (
    <View style={[styles.root, compact && styles.compact]}>
      {!compact && <EmptySheet icon={icon} faded={kind === 'trash'} />}
      <Text style={styled(styles.title)}>{title}</Text>
      <Text style={styled(styles.text)}>{text.replace('{query}', () => query)}</Text>
      {(kind === 'all' || kind === 'folder') && (
        <View style={styles.buttons}>
          <Button size="sm" onPress={onNew}>
            <Icon as={plusIcon} />
            <Text>New Drawing</Text>
          </Button>
          <Button size="sm" variant="outline" onPress={onImport}>
            <Icon as={downloadIcon} />
            <Text>Import .vyn</Text>
          </Button>
        </View>
      )}
      {kind === 'search' && (
        <View style={styles.buttons}>
          <Button size="sm" variant="outline" onPress={onClearSearch}>
            <Icon as={crossIcon} />
            <Text>Clear search</Text>
          </Button>
        </View>
      )}
    </View>
  );
}

/** Two sheets with a scribble, and a badge that says what is missing. */
export function EmptySheet({ icon, faded }: { icon: IconData; faded?: boolean }) {
  const styled = useStyled();
  // The SVG shapes take colors as plain props rather than styles, so they are read from the theme
  // here. The names are matched by position: both lists must keep the same order.
  const [card, surface, edge, line, ink] = styled.prop(({ colors }) => [
    colors.card,
    colors.surface,
    colors.border,
    colors.divider,
    colors.primary,
  ]);
  // The viewBox has the same size as the drawn picture, so one unit is one point. The rear sheet
  // is turned by 7 degrees around (80, 62), almost its own middle at (81, 61), so it peeks out at
  // the edges without drifting away. The dashed lines lie 22 apart, and the scribble comes after
  // them to stay on top.
  return (
    <View style={[styles.sheet, faded && styles.faded]}>
      <Svg width={168} height={124} viewBox="0 0 168 124">
        <G transform="rotate(-7 80 62)">
          <Rect x={32} y={14} width={98} height={94} rx={4} fill={card} stroke={edge} />
        </G>
        <Rect x={36} y={12} width={98} height={98} rx={4} fill={surface} stroke={edge} />
        <Line x1={52} x2={52} y1={12} y2={110} stroke={line} strokeOpacity={0.35} />
        {[38, 60, 82].map((y) => (
          <Line key={y} x1={36} x2={134} y1={y} y2={y} stroke={line} strokeOpacity={0.25} strokeDasharray={[3, 4]} />
        ))}
        <Path
          d="M60 72c8-22 18-28 20-18s-9 24-1 22 14-34 22-30-6 28 4 26 12-14 20-16"
          fill="none"
          stroke={ink}
          strokeWidth={2.4}
          strokeLinecap="round"
        />
      </Svg>
      <View style={styled(styles.badge)}>
        <Icon as={icon} size={18} />
      </View>
    </View>
  );
}

/** "{query}" stands for what was searched for. */
const TEXTS: Readonly<Record<EmptyKind, { icon: IconData; title: string; text: string }>> = {
  all: {
    icon: drawingIcon,
    title: 'No drawings yet',
    text: 'Start a blank sheet or bring in an .vyn file. Everything you make lives here.',
  },
  folder: {
    icon: folderIcon,
    title: 'This folder is empty',
    text: 'Drawings you create or move here will show up in this folder.',
  },
  recent: { icon: clockIcon, title: 'Nothing recent', text: 'Drawings you open will show up here.' },
  favorites: { icon: starIcon, title: 'No favorites yet', text: 'Star a drawing to keep it within reach.' },
  trash: { icon: binIcon, title: 'Trash is empty', text: 'Deleted drawings land here and can be restored.' },
  search: { icon: searchIcon, title: 'No matches', text: 'Nothing matches “{query}”.' },
};

const styles = StyleSheet.create({
  root: { alignItems: 'center', gap: 10, paddingHorizontal: 24, paddingVertical: 48 },
  compact: { paddingVertical: 24 },
  sheet: { width: 168, height: 124, marginBottom: 8 },
  faded: { opacity: 0.6 },
  // Half of 36 as radius makes a circle. Within the sheet's 168 by 124 it covers 114 to 150 across
  // and 88 to 124 down, and so sits on the front sheet's lower right corner at (134, 110).
  badge: ({ colors }) => ({
    position: 'absolute',
    right: 18,
    bottom: 0,
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: colors['active-bg'],
  }),
  title: ({ theme }) => ({ fontSize: theme.fontSize.lg, fontWeight: theme.fontWeight.bold, textAlign: 'center' }),
  // The width limit breaks longer texts into short centered lines on wide windows.
  text: ({ theme, colors }) => ({
    maxWidth: 340,
    fontSize: theme.fontSize.body,
    lineHeight: 19,
    textAlign: 'center',
    color: colors['text-muted'],
  }),
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8, marginTop: 8 },
});
