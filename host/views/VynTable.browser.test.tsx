/*
 * Drags a column's handle and checks the cell widths and the reported phases. It also renders the
 * table again during and after the drag, to pin down when a dragged width survives and when the
 * script's own width returns.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { VynTable } from '#/native-package/views/VynTable';
import { finger } from './testFinger';

const onResize = vi.fn();
const cells = () => [...document.querySelectorAll<HTMLElement>('[id="it:cell:size"]')].map((cell) => cell.offsetWidth);

const Table = ({ width, rows = 2 }: { width: number; rows?: number }) => (
  <VynTable columns={[{ key: 'size', width, min: 48, max: 360 }]} onColumnResize={onResize}>
    {Array.from({ length: rows }, (_, i) => (
      <View key={i} style={{ flexDirection: 'row', height: 40 }}>
        <View nativeID="it:cell:size" style={{ width }} />
        {i === 0 && <View nativeID="it:div:size" style={{ width: 24 }} />}
      </View>
    ))}
  </VynTable>
);

test('a handle resizes its column in every row, within the limits, until the script lays it out anew', async () => {
  const { rerender } = await render(<Table width={100} />);
  const { left, top } = document.querySelector('[id="it:div:size"]')!.getBoundingClientRect();
  await finger.press(left + 10, top + 10);
  await finger.move(left + 60, top + 10);
  // 50 to the right makes 100 into 150, in the row without a handle too.
  expect(cells()).toEqual([150, 150]);
  await rerender(<Table width={100} rows={3} />);
  // The columns are the same, so the dragged width holds, and the row just added takes it as well.
  expect(cells()).toEqual([150, 150, 150]);
  // 210 to the left of the press would give -110; the column's minimum of 48 stops it.
  await finger.move(left - 200, top + 10);
  await finger.lift();
  expect(cells()).toEqual([48, 48, 48]);
  expect(onResize.mock.calls[0]).toEqual(['size', 100, 'begin']);
  expect(onResize.mock.calls.at(-1)).toEqual(['size', 48, 'end']);
  // The new width equals the dragged one, so taking the override away must not bring back 100.
  await rerender(<Table width={48} />);
  expect(cells()).toEqual([48, 48]);
  await rerender(<Table width={120} />);
  expect(cells()).toEqual([120, 120]);
});
