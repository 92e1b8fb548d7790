/*
 * Shows one card with a text field for creating, renaming and deleting, and tells these apart by
 * `mode.type`. `NewItemDialog` renders nothing without a mode and otherwise keys the inner dialog
 * by type and id, so a different item gets a new instance. The inner dialog takes its wording from
 * `TEXTS`, keeps the typed text and passes it on through `onSubmit`. It changes no drawing or
 * folder, and it stays open until the owner takes `mode` away.
 */
import { __iconData as doneIcon } from 'lucide-react-native/icons/check';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogOverlay,
  DialogPortal,
  DialogTitle,
} from '#/components/ui/Dialog';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import { sameWords } from '#/lib/text/sameForm';
import { useVynStringState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';

/**
 * The id serves the key here and is not passed to `onSubmit`, so the owner has to remember which
 * item it asked about.
 */
interface NamedItem {
  id: string;
  name: string;
}

/** What is to be named, or deleted for good. */
export type ItemDialogMode =
  | { type: 'create-drawing' | 'create-folder' | 'create-category' }
  | ({ type: 'rename-drawing' | 'rename-folder' } & NamedItem)
  | ({ type: 'confirm-delete-drawing' | 'confirm-delete-folder' } & NamedItem);

interface NewItemDialogProps {
  /** Without one nothing shows. */
  mode: ItemDialogMode | null | undefined;
  /** Gets the text as typed. The dialog closes when `mode` goes. */
  onSubmit(text: string): void;
  /**
   * Runs when the dialog asks to be closed, not after a submission. The owner must clear `mode` in
   * both cases.
   */
  onClose(): void;
}

/** Asks for the name of a drawing, folder or tag, or for a last word before one of them is deleted. */
export function NewItemDialog({ mode, ...callbacks }: NewItemDialogProps) {
  // Returning here unmounts the inner dialog, which is how it closes.
  if (!mode) return null;
  // Another item starts with a text of its own.
  const key = 'id' in mode ? `${mode.type}:${mode.id}` : mode.type;
  // Renaming folder 'a' gives the key 'rename-folder:a', and creating a drawing gives just
  // 'create-drawing'. React mounts a new `ItemDialog` when the key changes; without it, the field
  // could go on with the text of the item before.
  return <ItemDialog key={key} mode={mode} {...callbacks} />;
}

function ItemDialog({ mode, onSubmit, onClose }: NewItemDialogProps & { mode: ItemDialogMode }) {
  const styled = useStyled();
  // Covers the two modes that begin with the old name and select it on focus.
  const isRename = mode.type === 'rename-drawing' || mode.type === 'rename-folder';
  // Must stay a `const`: TypeScript then knows wherever it is true that `mode` has a name, which
  // the comparison below relies on.
  const isDelete = mode.type === 'confirm-delete-drawing' || mode.type === 'confirm-delete-folder';
  // The old name when renaming, otherwise empty. A deletion in particular must not start with its
  // phrase filled in.
  const [text, setText] = useVynStringState('chrome:DrawingManager:name', isRename ? mode.name : '');
  // `texts` keeps `hint`, `first` and `second`. The first two go through `named`, but `second` is
  // shown as it is, so a '{name}' written there would appear literally.
  const { title, ...texts } = TEXTS[mode.type];
  // The replacement is a function so that the name goes in literally; as a plain string, a name
  // such as '$& Skétch' would have its '$&' turned into '{name}' again. Just the first '{name}' of
  // a template is filled in, so a template may hold no more than one.
  const named = (template: string) => template.replace('{name}', () => ('name' in mode ? mode.name : ''));
  // Used as placeholder and accessibility label, and for a deletion also as the line above the
  // field, since a placeholder goes once typing starts.
  const hint = named(texts.hint);
  // Creating and renaming are ready at once, even with an empty field. A deletion needs the words
  // 'Delete' and the name: for '$& Skétch', ' delete $& skétch ' passes and 'Delete Sketch' does
  // not. Both sides go through the same folding and trimming, so a name with spaces around it can
  // still be matched.
  const isReady = !isDelete || sameWords(text).trim() === sameWords(`Delete ${mode.name}`).trim();
  // Checks again because Enter in the field comes here too, and the disabled button does not stop
  // that. The text goes out untrimmed; tidying it is up to the receiver.
  const submit = () => isReady && onSubmit(text);
  // `open` is fixed, as the component exists just while there is a mode. A request to close is
  // therefore passed to the owner, and a request to open is ignored.
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.card)}>
          <DialogTitle style={styles.centred}>{title}</DialogTitle>
          <DialogDescription style={styled([styles.centred, styles.description])}>
            {`${named(texts.first)}\n\n${texts.second}`}
          </DialogDescription>
          {/* The field has no room for a long name. */}
          {isDelete && <Text style={styled(styles.phrase)}>{hint}</Text>}
          <View style={styled(styles.row)}>
            <Input
              value={text}
              onChangeText={setText}
              onSubmitEditing={submit}
              placeholder={hint}
              accessibilityLabel={hint}
              // Who deletes for good looks first.
              autoFocus={!isDelete}
              // What one types takes the old name's place.
              selectTextOnFocus={isRename}
              autoCapitalize={isDelete ? 'none' : undefined}
              autoCorrect={!isDelete}
              returnKeyType="done"
              style={styled(styles.input)}
            />
            <Button
              size="icon"
              variant={isDelete ? 'destructive' : 'secondary'}
              disabled={!isReady}
              accessibilityLabel={title}
              onPress={submit}
            >
              <Icon
                as={doneIcon}
                size={16}
                color={({ colors }) => colors[isDelete ? 'destructive-foreground' : 'secondary-foreground']}
              />
            </Button>
          </View>
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

/** "{name}" stands for the item's name. */
const TEXTS: Readonly<Record<ItemDialogMode['type'], { title: string; hint: string; first: string; second: string }>> =
  {
    'create-drawing': {
      title: 'New Drawing',
      hint: 'Drawing name',
      first: 'Give your drawing a name to get started. You can skip this and it will be saved as "Untitled".',
      second:
        'You can rename it at any time from the drawing manager. Your drawing is stored locally on your device and is always available, even without an internet connection.',
    },
    'create-folder': {
      title: 'New Folder',
      hint: 'Folder name',
      first: 'Give your new folder a name to stay organized.',
      second: 'You can always rename, move, or nest it inside other folders later from the drawing manager.',
    },
    'create-category': {
      title: 'New Category',
      hint: 'Category name',
      first: 'Name a new category to group your drawings.',
      second: "Assign it to any drawing from that drawing's menu; it shows as a colored tag and a filter chip.",
    },
    'rename-drawing': {
      title: 'Rename Drawing',
      hint: 'Drawing name',
      first: 'Choose a new name for this drawing.',
      second: 'Your artwork, all its layers, stroke history, and any collaboration settings will be fully preserved.',
    },
    'rename-folder': {
      title: 'Rename Folder',
      hint: 'Folder name',
      first: 'Choose a new name for this folder to better describe its contents.',
      second:
        'All drawings and subfolders inside it will remain completely untouched. Only the folder name itself will change — nothing inside will be moved, modified, or affected in any way.',
    },
    'confirm-delete-drawing': {
      title: 'Delete Drawing',
      hint: 'Type Delete {name}',
      first: 'You are about to permanently delete the drawing "{name}" from your device.',
      second:
        'Once deleted, this drawing and all its layers cannot be recovered. Please make sure you no longer need this drawing before proceeding with the deletion.',
    },
    'confirm-delete-folder': {
      title: 'Delete Folder',
      hint: 'Type Delete {name}',
      first: 'You are about to permanently delete the folder "{name}".',
      second:
        'This action cannot be undone. The drawings and subfolders inside it are kept and move to the folder above.',
    },
  };

/**
 * Among these styles the description alone may shrink. Its `minHeight` of 0 and hidden overflow
 * let it lose lines, while the phrase and the row with the field keep their height.
 */
const styles = StyleSheet.create({
  card: ({ theme }) => ({ width: 480, alignItems: 'center', padding: theme.spacing['6'], gap: theme.spacing['4'] }),
  centred: { textAlign: 'center' },
  // In a low window it gives way to the field.
  description: { marginTop: 0, fontSize: 14, lineHeight: 20, flexShrink: 1, minHeight: 0, overflow: 'hidden' },
  // Sets the words to be typed apart from the explanation above them.
  phrase: ({ theme }) => ({ textAlign: 'center', fontSize: 14, fontWeight: theme.fontWeight.semibold }),
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  // The width is fixed, so a long 'Type Delete …' is cut off in the placeholder and has to be
  // readable elsewhere on the card.
  input: ({ theme }) => ({ width: 208, fontFamily: 'monospace', fontSize: theme.fontSize.lg }),
});
