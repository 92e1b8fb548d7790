import { useRef } from 'react';
import { InputGroupInput, type InputGroupInputProps } from '#/components/ui/InputGroup';

interface StoredFieldProps extends Omit<InputGroupInputProps, 'value' | 'defaultValue' | 'onChangeText' | 'onBlur'> {
  value: string;
  /** Only when somebody has typed; the one that was given then, whatever is selected by now. */
  onCommit(text: string): void;
  onDone?(): void;
}

/** Shows what is stored, also when that changes, and writes only what was typed. Typing renders nothing. */
export function StoredField({ value, onCommit, onDone, ...input }: StoredFieldProps) {
  /** Writes what was typed. */
  const typed = useRef<() => void>(null);
  const isFocused = useRef(Boolean(input.autoFocus));
  /** The text with which the field began: another one begins it anew, but never under the fingers. */
  const first = useRef(value);
  if (!isFocused.current) first.current = value;
  const finish = () => {
    const write = typed.current;
    typed.current = null;
    write?.();
  };
  return (
    <InputGroupInput
      autoCorrect={false}
      returnKeyType="done"
      {...input}
      key={first.current}
      defaultValue={first.current}
      onChangeText={(text) => {
        typed.current = () => onCommit(text);
      }}
      onFocus={() => {
        isFocused.current = true;
      }}
      onSubmitEditing={finish}
      onBlur={() => {
        isFocused.current = false;
        finish();
        onDone?.();
      }}
    />
  );
}
