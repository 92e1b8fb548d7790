/*
 * Shows the imported documents as a folding list in the reverse of the store's order, and hands
 * the page that is pressed to the caller. The documents come from the media store, so the parent
 * passes no list, just the two actions for importing and picking. An opened row lays its pages out
 * side by side through Pages, which also covers a document that has none yet.
 */
import { __iconData as documentIcon } from 'lucide-react-native/icons/file-text';
import { useMemo } from 'react';
import { Image, Pressable, ScrollView, View } from 'react-native';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '#/components/ui/Accordion';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { useMediaStore } from '#/state/MediaContext';
import type { MediaDoc } from '#/state/media/mediaStore';
import { StyleSheet, useStyled } from '#/styling';
import { documentLine } from './documentLine';
import { NothingYet } from './NothingYet';

type OnPick = (page: { uri: string }) => void;

export function DocsPanel({ onImport, onPick }: { onImport(): void; onPick: OnPick }) {
  const styled = useStyled();
  const { docs } = useMediaStore();
  // toReversed makes a new array; reverse would turn the store's own list around in place.
  const newestFirst = useMemo(() => docs.toReversed(), [docs]);
  // An empty store gets an invitation instead of an empty list; its button starts the same import
  // as the row in the dialog's add menu.
  if (newestFirst.length === 0) {
    return (
      <NothingYet
        icon={documentIcon}
        title="No documents yet"
        description="Import PDFs or DOCX files — pages become images you can place on the canvas."
        action="Import document"
        onAction={onImport}
      />
    );
  }
  // With "handled" a press reaches a row while the keyboard is up, instead of just closing the
  // keyboard.
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={styled(styles.list)}>
      <Accordion type="multiple">
        {newestFirst.map((doc) => (
          <AccordionItem key={doc.id} value={doc.id} style={styled(styles.item)}>
            <AccordionTrigger style={styled(styles.row)}>
              <Icon as={documentIcon} size={20} />
              <View style={styled(styles.texts)}>
                <Text numberOfLines={1}>{doc.name}</Text>
                <Text style={styled(styles.line)}>{documentLine(doc)}</Text>
              </View>
            </AccordionTrigger>
            <AccordionContent>
              <Pages pages={doc.pages} onPick={onPick} />
            </AccordionContent>
          </AccordionItem>
        ))}
      </Accordion>
    </ScrollView>
  );
}

function Pages({ pages, onPick }: { pages: MediaDoc['pages']; onPick: OnPick }) {
  const styled = useStyled();
  // Documents are stored with an empty page list at import, so this text is what a newly added one
  // shows when it is opened.
  if (pages.length === 0) return <Text style={styled([styles.line, styles.pending])}>Pages not available yet.</Text>;
  return (
    <ScrollView horizontal keyboardShouldPersistTaps="handled" contentContainerStyle={styled(styles.pages)}>
      {pages.map((page, index) => (
        <Pressable
          key={page.id}
          role="button"
          accessibilityLabel={`Page ${index + 1}`}
          onPress={() => onPick(page)}
          style={styled(styles.page)}
        >
          <Image source={{ uri: page.uri }} style={styled(styles.picture)} />
          <Text style={styled(styles.number)}>{index + 1}</Text>
        </Pressable>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: ({ theme }) => ({ flex: 1, paddingHorizontal: theme.spacing.lg }),
  item: ({ colors }) => ({ borderBottomWidth: 1, borderBottomColor: colors.divider }),
  row: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.lg,
    paddingVertical: theme.spacing.lg,
  }),
  texts: { flex: 1 },
  line: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  pending: ({ theme }) => ({ paddingBottom: theme.spacing.lg }),
  pages: ({ theme }) => ({ gap: theme.spacing.md, paddingBottom: theme.spacing.lg }),
  // The picture fills its box by percentages, so the fixed width and height here give it its size;
  // the hidden overflow clips it to the round corners.
  page: ({ theme, colors }) => ({
    width: 80,
    height: 113,
    overflow: 'hidden',
    borderRadius: theme.borderRadius.xs,
    backgroundColor: colors.muted,
  }),
  picture: { width: '100%', height: '100%' },
  // Out of the flow, in the corner over the picture, so the number takes no height from it; its
  // own background sets it off from the page.
  number: ({ theme, colors }) => ({
    position: 'absolute',
    right: theme.spacing.xs,
    bottom: theme.spacing.xs,
    paddingHorizontal: theme.spacing.xs,
    borderRadius: theme.borderRadius.xs,
    backgroundColor: colors.surface,
    fontSize: theme.fontSize.sm,
  }),
});
