/*
 * Shows a quick look at a drawing or a folder in a dialog with one button that opens it. Both
 * dialogs find their content and hand it to a shared frame, Peek. Neither holds an open flag:
 * given an item they are open, given undefined they render nothing. Closing therefore means that
 * the caller, told by onClose, stops passing the item.
 */
import { __iconData as openIcon } from 'lucide-react-native/icons/external-link';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal, DialogTitle } from '#/components/ui/Dialog';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import type { DrawingMeta, FolderMeta } from '#/state/drawingStore';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { strokesLine } from './DrawingTile';
import { Thumbnail } from './Thumbnail';

const CARD_WIDTH = 420;
/**
 * A folder with more drawings shows just the first ones, with no hint at the rest.
 */
const MOST_THUMBS = 9;

interface PeekProps {
  title: string;
  action: string;
  onAction(): void;
  onClose(): void;
  children: ReactNode;
}

/**
 * The dialog is open for as long as it is mounted. Of the changes it reports only closing matters,
 * and that is passed on for the caller to act on.
 */
function Peek({ title, action, onAction, onClose, children }: PeekProps) {
  const styled = useStyled();
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.card)}>
          <DialogTitle numberOfLines={1}>{title}</DialogTitle>
          {children}
          <Button onPress={onAction} style={styles.pill}>
            <Icon as={openIcon} size={16} />
            <Text>{action}</Text>
          </Button>
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

interface PeekDialogProps {
  drawing: DrawingMeta | undefined;
  onClose(): void;
  onOpen(drawing: DrawingMeta): void;
}

/** A quick look at a drawing. */
export function PeekDialog({ drawing, onClose, onOpen }: PeekDialogProps) {
  const styled = useStyled();
  // Read before the early return below, as hooks must run on each render, with or without a
  // drawing.
  const { width, height } = usePlivex().settled;
  if (!drawing) return null;
  const { thumbAspect = 0 } = drawing;
  // A missing, zero or negative aspect becomes a square, so that the sizes below never collapse to
  // nothing.
  const aspectRatio = thumbAspect > 0 ? thumbAspect : 1;
  // Closes first, then opens. The drawing is held by this render, so it is still at hand after the
  // caller has dropped it.
  const open = () => {
    onClose();
    onOpen(drawing);
  };
  // A tall picture leaves room for the button below it.
  const side = Math.min(CARD_WIDTH, width * 0.9) - 2 * PAD;
  // The height follows from width and aspect, and is held to 60% of the window. In a window of 400
  // by 800 side is 360 - 40 = 320. An aspect of 0.5 gives min(320, 240) = 240 wide and 480 high;
  // an aspect of 2 gives min(320, 960) = 320 wide and 160 high.
  const previewWidth = Math.min(side, height * 0.6 * aspectRatio);
  return (
    <Peek title={drawing.name} action="Open" onAction={open} onClose={onClose}>
      <View style={styled([styles.preview, { width: previewWidth, aspectRatio }])}>
        {drawing.thumbnailUri && (
          <Thumbnail
            drawing={drawing}
            glyph={28}
            slot="chrome:DrawingManager:peek"
            resizeMode="contain"
            style={StyleSheet.absoluteFill}
          />
        )}
      </View>
      <Text style={styled(styles.muted)}>{strokesLine(drawing)}</Text>
    </Peek>
  );
}

interface FolderPeekDialogProps {
  folder: FolderMeta | undefined;
  /** All that are not in the trash. */
  drawings: readonly DrawingMeta[];
  onClose(): void;
  /**
   * Closing is left to the caller here, while PeekDialog calls onClose itself before opening.
   */
  onOpen(folderId: string): void;
}

/** A quick look at a folder's first drawings. */
export function FolderPeekDialog({ folder, drawings, onClose, onOpen }: FolderPeekDialogProps) {
  const styled = useStyled();
  if (!folder) return null;
  // Filtering comes before cutting, so the limit counts drawings of this folder alone. They keep
  // the order of the list passed in.
  const inside = drawings.filter(({ folderId }) => (folderId ?? '') === folder.id).slice(0, MOST_THUMBS);
  return (
    <Peek title={folder.name} action="Open Folder" onAction={() => onOpen(folder.id)} onClose={onClose}>
      {inside.length > 0 ? (
        <View style={styles.thumbs}>
          {inside.map((drawing) => (
            <FolderPeekThumb key={drawing.id} d={drawing} />
          ))}
        </View>
      ) : (
        <Text style={styled(styles.muted)}>Empty folder</Text>
      )}
    </Peek>
  );
}

export function FolderPeekThumb({ d }: { d: DrawingMeta }) {
  const styled = useStyled();
  return <Thumbnail drawing={d} glyph={20} slot="chrome:DrawingManager:peek" style={styled(styles.thumb)} />;
}

/**
 * Used both as the card's padding and in the preview's width, which must agree for the preview to
 * fit the card. It stands below the components because they read it only when they render.
 */
const PAD = 20;

const styles = StyleSheet.create({
  // PeekDialog works out the same width for its preview, so a change here belongs there as well.
  card: ({ settled }) => ({
    width: Math.min(CARD_WIDTH, settled.width * 0.9),
    alignItems: 'center',
    padding: PAD,
    gap: 14,
  }),
  preview: ({ theme, colors }) => ({
    overflow: 'hidden',
    borderRadius: theme.borderRadius.md,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    backgroundColor: colors.muted,
  }),
  muted: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, color: colors['text-muted'] }),
  pill: { borderRadius: 20, paddingHorizontal: 20 },
  thumbs: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8 },
  // At the full 420 the card has 380 inside. Four thumbs with their gaps take 4 * 84 + 3 * 8 = 360
  // and a fifth would not fit, so nine wrap into rows of 4, 4 and 1.
  thumb: ({ colors }) => ({ width: 84, height: 84, borderRadius: 10, backgroundColor: colors.muted }),
});
