/*
 * Renders bubbles in a real browser and measures the boxes they end up with. The limits are
 * figures from the component's styles: the 78% share of the row, the 8 beside the bubble and the
 * name's line height of 10.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ChatBubble } from './ChatBubble';

const TEXT = 'A message that is long enough to need more than the one line that it would like to have';

test('only the others have a header, and a long message keeps to its share of the row', async () => {
  const screen = await render(
    <>
      <ChatBubble isMe showHeader senderName="Me Myself" text={TEXT} time="10:41" testID="mine" />
      <ChatBubble showHeader senderName="Ada Lovelace" text="Hi" testID="theirs" />
    </>,
  );
  // Own messages drop the header even though `showHeader` is set.
  expect(screen.getByText('Me Myself').elements()).toEqual([]);
  await expect.element(screen.getByText('AL')).toBeVisible();
  // The name has its line, though the message is short.
  expect(screen.getByText('Ada Lovelace').element().getBoundingClientRect().height).toBe(10);
  const row = screen.getByTestId('mine').element().getBoundingClientRect();
  const text = screen.getByText(TEXT).element().getBoundingClientRect();
  // A bubble takes at most 78% of the row and stands at its right, so at least 22% stays free on
  // the left.
  expect(text.left).toBeGreaterThan(row.left + row.width * 0.22);
  const time = screen.getByText('10:41').element().getBoundingClientRect();
  // The time stands beside the text, not over it, and the 8 at the right is the tail's room.
  expect([time.left >= text.right, time.right <= row.right - 8]).toEqual([true, true]);
});

test('a web address longer than the row wraps inside its bubble', async () => {
  // 261 characters without a space.
  const address = `https://example.test/${'long'.repeat(60)}`;
  const screen = await render(<ChatBubble isMe text={address} time="10:41" testID="mine" />);
  const row = screen.getByTestId('mine').element().getBoundingClientRect();
  const text = screen.getByText(address).element().getBoundingClientRect();
  const time = screen.getByText('10:41').element().getBoundingClientRect();
  expect([text.left > row.left, time.left >= text.right, time.right <= row.right]).toEqual([true, true, true]);
});
