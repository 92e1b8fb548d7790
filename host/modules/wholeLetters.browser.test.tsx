/*
 * Types and composes text into a controlled field of at most seven characters, with the caret
 * before the "c" of "abc". The label repeats the app's state, so each check compares what the
 * field shows with what the app was told.
 */
import { useState } from 'react';
import { TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';

interface Session {
  send(method: string, params: object): Promise<void>;
}

const devTools = cdp() as unknown as Session;
/**
 * One letter of eight UTF-16 units: it can't fit into the four that "abc" leaves free.
 */
const FAMILY = '👩‍👩‍👧';

function Field() {
  const [text, setText] = useState('abc');
  return <TextInput aria-label={`Holds ${text}`} value={text} onChangeText={setText} maxLength={7} />;
}

test.each([
  ['typed', `d${FAMILY}`, 'abdc'],
  ['composed', FAMILY, 'abc'],
  ['typed', 'd\n🇳🇬', 'abd c'],
  ['composed', '👍🏽', 'ab👍🏽c'],
])('%s to its greatest length, a field ends at a whole letter: %s', async (way, text, held) => {
  await render(<Field />);
  const field = page.getByRole('textbox').element() as HTMLInputElement;
  field.focus();
  await userEvent.keyboard('{End}{ArrowLeft}');
  const caret = { selectionStart: text.length, selectionEnd: text.length };
  if (way === 'composed') await devTools.send('Input.imeSetComposition', { text, ...caret });
  await devTools.send('Input.insertText', { text });
  await expect.poll(() => [field.value, field.ariaLabel]).toEqual([held, `Holds ${held}`]);
  // Undo is tried for typed text alone, which `fit` shortens before it enters the field.
  if (way === 'composed') return;
  document.execCommand('undo');
  await expect.poll(() => [field.value, field.ariaLabel]).toEqual(['abc', 'Holds abc']);
});
