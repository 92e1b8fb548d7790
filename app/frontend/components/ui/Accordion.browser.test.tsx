/*
 * Presses the accordion's triggers in a browser and checks which sections are expanded and what
 * the owner is told. Date.now reads a counter that the tests move by hand, so the 300 ms limit can
 * be hit exactly, whatever time the real clicks take.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Accordion, AccordionContent, AccordionItem, type AccordionProps, AccordionTrigger } from './Accordion';

const change = vi.fn();
const items = ['a', 'b'].map((value) => (
  <AccordionItem key={value} value={value}>
    <AccordionTrigger>
      <Text>{value}</Text>
    </AccordionTrigger>
    <AccordionContent>
      <Text>Inside {value}</Text>
    </AccordionContent>
  </AccordionItem>
));
/**
 * The props come last, so an onValueChange given by a test replaces the spy.
 */
const Sections = (props: AccordionProps) => (
  <Accordion onValueChange={change} {...props}>
    {items}
  </Accordion>
);

// A second toggle within 300 ms would count as a double tap.
let now = 0;
const wait = (ms: number) => (now += ms);
beforeEach(() => {
  change.mockClear();
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  wait(1000);
});
afterEach(() => vi.restoreAllMocks());

type Screen = Awaited<ReturnType<typeof render>>;
const press = (screen: Screen, name: string) => screen.getByRole('button', { name }).click();
/**
 * Read from the page, hence in the order of the items and not in that of opening.
 */
const opened = (screen: Screen) =>
  screen
    .getByRole('button', { expanded: true })
    .elements()
    .map((trigger) => trigger.textContent);

test('a double tap opens a section once', async () => {
  const screen = await render(<Sections />);
  await press(screen, 'a');
  wait(299);
  await press(screen, 'a');
  expect(opened(screen)).toEqual(['a']);
  // No time passes here: a tap on another item is not a double tap, and after b the tap on a
  // counts again although it is still 299 ms after the first.
  await press(screen, 'b');
  await press(screen, 'a');
  expect(change.mock.calls).toEqual([['a'], ['b'], ['a']]);
  // Exactly 300 ms is no longer a double tap, so the next press closes a.
  wait(300);
  await press(screen, 'a');
  expect(change.mock.calls[3]).toEqual([undefined]);
  expect(opened(screen)).toEqual([]);
});

test('an owner that stores what it is told can close what it opened', async () => {
  function Owner() {
    const [value, setValue] = useState<string>();
    return <Sections value={value} onValueChange={setValue} />;
  }
  const screen = await render(<Owner />);
  await press(screen, 'b');
  expect(opened(screen)).toEqual(['b']);
  wait(300);
  await press(screen, 'b');
  expect(opened(screen)).toEqual([]);
});

test('several sections stay open, in the order in which they were opened; one that must stay open does', async () => {
  const screen = await render(<Sections type="multiple" defaultValue={['b']} onValueChange={change} />);
  await press(screen, 'a');
  expect(change.mock.calls).toEqual([[['b', 'a']]]);
  expect(opened(screen)).toEqual(['a', 'b']);
  // The new key mounts a second accordion instead of turning the open one into a single.
  await screen.rerender(<Sections key="single" defaultValue="a" collapsible={false} />);
  wait(300);
  await press(screen, 'a');
  expect(opened(screen)).toEqual(['a']);
});
