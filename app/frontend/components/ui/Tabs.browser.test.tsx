import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Tabs, TabsContent, TabsList, TabsTrigger } from './Tabs';

const names = ['One', 'Two', 'A much longer one', 'Four'];
const tab = (name: string) => page.getByRole('tab', { name });

const tree = (built: (name: string) => void, value?: string) => (
  <StyleProvider>
    <Tabs defaultValue="Two" value={value}>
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
    return () => built(`no ${name}`);
  }, [name, built]);
  return <input aria-label={`Notes ${name}`} />;
}

test('pages are built when shown, the others one by one, and keep their state', async () => {
  const built = vi.fn();
  const start = performance.now();
  await render(tree(built));
  expect(built.mock.calls).toEqual([['Two']]);
  await page.getByLabelText('Notes Two').fill('kept');
  await tab('A much longer one').click();
  expect(built.mock.calls).toEqual([['Two'], ['A much longer one']]);
  await expect.element(page.getByLabelText('Notes Two')).not.toBeVisible();

  await expect.poll(() => built.mock.calls.length, { timeout: 3000 }).toBe(4);
  expect(performance.now() - start).toBeGreaterThan(600);
  await tab('Two').click();
  await expect.element(page.getByLabelText('Notes Two')).toHaveValue('kept');
  expect(built.mock.calls.flat().sort()).toEqual([...names].sort());
});

test('the pill glides to the selected tab and covers it', async () => {
  const { container } = await render(tree(() => {}));
  const pill = () => container.querySelector('[role="tablist"]')!.firstElementChild!.getBoundingClientRect();
  const covers = async (name: string) => {
    const { left, width } = tab(name).element().getBoundingClientRect();
    await expect.poll(() => [Math.round(pill().left), Math.round(pill().width)]).toEqual([left, width].map(Math.round));
  };
  await covers('Two');
  await tab('A much longer one').click();
  await covers('A much longer one');
  await tab('Four').click({ force: true });
  await covers('A much longer one');
});
