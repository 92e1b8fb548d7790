/*
 * Mounts one strip of four tabs in a real browser and checks what a user would notice: the order
 * in which pages get built, state that survives switching, and where the pill stands. Each page
 * reports its name from an effect and holds an uncontrolled input, so a second mount would show up
 * both as a repeated name and as a lost text. Background building and the glide take time, so
 * those results are polled.
 */
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Tabs, TabsContent, TabsList, TabsTrigger } from './Tabs';

const names = ['One', 'Two', 'A much longer one', 'Four'];
/**
 * Without `exact`, "One" would also match "A much longer one", as names otherwise match by part
 * and ignore case.
 */
const tab = (name: string) => page.getByRole('tab', { name, exact: true });

const tree = (built: (name: string) => void) => (
  <StyleProvider>
    <Tabs defaultValue="Two">
      <TabsList>
        {names.map((name) => (
          <TabsTrigger key={name} value={name} disabled={name === 'Four'}>
            {name}
          </TabsTrigger>
        ))}
      </TabsList>
      {names.map((name) => (
        <TabsContent key={name} value={name}>
          <Page name={name} built={built} />
        </TabsContent>
      ))}
    </Tabs>
  </StyleProvider>
);

function Page({ name, built }: { name: string; built(name: string): void }) {
  useEffect(() => {
    built(name);
  }, [name, built]);
  return <input aria-label={`Notes ${name}`} />;
}

test('the page shown is built first, the others one by one; none loses its state', async () => {
  const built: string[] = [];
  await render(tree((name) => built.push(name)));
  await page.getByLabelText('Notes Two').fill('kept');
  // The default page comes first, then the rest in the order of the strip. "Four" is built too, as
  // a disabled trigger doesn't keep its page from being warmed.
  await expect.poll(() => built).toEqual(['Two', 'One', names[2], 'Four']);

  await tab('One').click();
  await expect.element(page.getByLabelText('Notes Two')).not.toBeVisible();
  await tab('Two').click();
  await expect.element(page.getByLabelText('Notes Two')).toHaveValue('kept');
});

test('the pill glides to the selected tab and covers it', async () => {
  const { container } = await render(tree(() => {}));
  // Relies on the list drawing its pill before the triggers.
  const pill = () => container.querySelector('[role="tablist"]')!.firstElementChild!.getBoundingClientRect();
  const covers = async (name: string) => {
    const { left, width } = tab(name).element().getBoundingClientRect();
    await expect.poll(() => [Math.round(pill().left), Math.round(pill().width)]).toEqual([left, width].map(Math.round));
  };
  await covers('Two');
  await tab('A much longer one').click();
  await covers('A much longer one');
  // `force` skips the wait for an enabled element, so the click is tried on the disabled tab and
  // the pill must stay.
  await tab('Four').click({ force: true });
  await covers('A much longer one');
});
