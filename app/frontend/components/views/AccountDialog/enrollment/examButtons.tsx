/*
 * Gives the exam cards their upload, remove and save buttons. Uploading and removing call the
 * store's functions themselves and report through tell, while the save button only shows a state
 * that its caller holds. Which kind of document is being read is kept in the store, so one reading
 * disables the upload buttons on all cards, and those of the same kind show the spinner.
 */
import { __iconData as deleteIcon } from 'lucide-react-native/icons/trash';
import { __iconData as uploadIcon } from 'lucide-react-native/icons/upload';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { keepFocus } from '#/components/ui/Input';
import { Spinner } from '#/components/ui/Spinner';
import { Text } from '#/components/ui/Text';
import type { EnrollmentType } from '#/lib/account/enrollment';
import { pickDocuments } from '#/lib/systemActions';
import { useStyled } from '#/styling';
import { sh } from '../blocks';
import { tell } from '../tell';
import { type DocumentKind, enrollmentStore, removeEnrollment, useAnalyzing } from './enrollmentStore';
import { analyzeDocument } from './readDocument';

/** Picks a photo or PDF and has the assistant read it, one at a time. */
export function UploadButton({ kind, label }: { kind: DocumentKind; label: string }) {
  const analyzing = useAnalyzing();
  const upload = async () => {
    const { assets } = await pickDocuments({ types: ['image/*', 'application/pdf'] });
    // Asked of the store again, because analyzing is the value from the render and another reading
    // may have begun while the picker was open. Without a picked file nothing happens.
    if (!assets[0] || enrollmentStore.get('analyzing')) return;
    void tell(analyzeDocument(kind, assets[0]), { done: (text) => text, failed: "Couldn't read it: " });
  };
  return (
    <Button
      variant="outline"
      size="sm"
      accessibilityLabel={label}
      testID={`enrol-upload-${kind}`}
      disabled={analyzing !== ''}
      onPress={upload}
    >
      {analyzing === kind ? <Spinner size={14} /> : <Icon as={uploadIcon} size={14} />}
      <Text>{analyzing === kind ? 'Reading…' : label}</Text>
    </Button>
  );
}

interface RemoveButtonProps {
  type: EnrollmentType;
  label: string;
  /** Said afterwards. */
  done: string;
}

/**
 * Removes by type rather than by record id, and starts at the first press without asking.
 */
export function RemoveButton({ type, label, done }: RemoveButtonProps) {
  const styled = useStyled();
  return (
    <Button
      variant="ghost"
      size="sm"
      accessibilityLabel={label}
      {...keepFocus}
      onPress={() => void tell(removeEnrollment(type), { done, failed: '' })}
    >
      <Icon as={deleteIcon} size={14} />
      <Text style={styled(sh.btnMuted)}>Remove</Text>
    </Button>
  );
}

interface SaveButtonProps {
  label: string;
  accessibilityLabel?: string;
  testID?: string;
  isSaving: boolean;
  disabled?: boolean;
  onPress(): void;
}

/**
 * Saving disables the button whatever the caller passes as disabled. The accessibility label stays
 * the same while the visible text changes.
 */
export function SaveButton({ label, isSaving, disabled, accessibilityLabel = label, ...button }: SaveButtonProps) {
  const styled = useStyled();
  return (
    <Button {...button} size="sm" accessibilityLabel={accessibilityLabel} disabled={disabled || isSaving}>
      <Text style={styled(sh.btnText)}>{isSaving ? 'Saving…' : label}</Text>
    </Button>
  );
}
