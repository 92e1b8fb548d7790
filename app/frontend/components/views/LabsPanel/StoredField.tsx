import { useRef } from 'react';
import { InputGroupInput, type InputGroupInputProps } from '#/components/ui/InputGroup';

interface StoredFieldProps extends Omit<InputGroupInputProps, 'value' | 'defaultValue' | 'onChangeText' | 'onBlur'> {
  value: string;
  /** Only when somebody has typed. */
  onCommit(text: string): void;
  onDone?(): void;
}

/** Shows what is stored, also when that changes, and writes only what was typed. Typing renders nothing. */
export function StoredField({ value, onCommit, onDone, ...input }: StoredFieldProps) {
  const typed = useRef<string>(null);
  const isFocused = useRef(Boolean(input.autoFocus));
  /** The text with which the field began: another one begins it anew, but never under the fingers. */
  const first = useRef(value);
  if (!isFocused.current) first.current = value;
  const finish = () => {
    const text = typed.current;
    typed.current = null;
    if (text !== null) onCommit(text);
  };
  return (
    <InputGroupInput
      autoCorrect={false}
      returnKeyType="done"
      {...input}
      key={first.current}
      defaultValue={first.current}
      onChangeText={(text) => {
        typed.current = text;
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
