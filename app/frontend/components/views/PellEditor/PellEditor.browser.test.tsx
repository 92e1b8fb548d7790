import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { buildHtml } from './editorPage';
import { PellEditor, type PellEditorHandle, type PellEditorProps } from './PellEditor';

let editor: PellEditorHandle;
const onChange = vi.fn();
const onSelectionChange = vi.fn();
const onContentHeightChange = vi.fn();
const reports = { onChange, onSelectionChange, onContentHeightChange };
const lastHeight = () => onContentHeightChange.mock.lastCall?.[0];

async function open(props: PellEditorProps = {}) {
  const take = (handle: PellEditorHandle | null) => {
    if (handle) editor = handle;
  };
  await render(
    <StyleProvider>
      <PellEditor ref={take} {...reports} {...props} style={{ width: 200, height: 100, flex: 0 }} />
    </StyleProvider>,
  );
}

/** The page is a process of its own, which takes its time on a busy machine. */
const pageRuns = () => expect.poll(lastHeight).toBeGreaterThan(0);

async function type(text: string) {
  await pageRuns();
  editor.focus();
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  await userEvent.keyboard(text);
}

/** Behind a first word. */
async function paste(html: string, plain: string) {
  const give = vi.fn((event: ClipboardEvent) => {
    event.preventDefault();
    if (html) event.clipboardData!.setData('text/html', html);
    event.clipboardData!.setData('text/plain', plain);
  });
  document.addEventListener('copy', give, { once: true });
  // On a busy machine the keys may still go to the editor of the test before, a process of its own.
  await expect.poll(() => userEvent.copy().then(() => give.mock.calls.length)).toBe(1);
  await type('So:');
  await userEvent.paste();
}

afterEach(async () => {
  await cleanup();
  vi.clearAllMocks();
});

test('a text given before the page runs is not lost, and is no change by the user', async () => {
  await open({ initialHtml: 'First' });
  editor.setHtml('Second<p>line</p>');
  await pageRuns();
  await expect.poll(() => onChange.mock.calls).toEqual([['Second<p>line</p>', false]]);
  await type('!');
  await expect.poll(() => onChange.mock.lastCall).toEqual(['Second<p>line!</p>', true]);
});

test('news of a text that has been replaced meanwhile are dropped', async () => {
  await open();
  await type('a');
  await expect.poll(() => onChange.mock.lastCall).toEqual(['a', true]);
  onChange.mockClear();
  editor.exec('insertText', 'b');
  editor.setHtml('Other');
  await expect.poll(() => onChange.mock.lastCall).toEqual(['Other', false]);
  expect(onChange).toHaveBeenCalledOnce();
});

test('what is typed while the page is about to take the focus is in the text', async () => {
  await open({ initialHtml: 'Well' });
  await pageRuns();
  await userEvent.keyboard(', hallo{Backspace}{Backspace}{Backspace}{Backspace}ello');
  editor.focus();
  await expect.poll(() => onChange.mock.lastCall).toEqual(['Well, hello', true]);
});

test('formats, and tells what holds at the caret', async () => {
  await open();
  await type('a');
  editor.exec('bold');
  await expect.poll(() => onSelectionChange.mock.lastCall?.[0]).toMatchObject({ bold: true, italic: false });
  await type('b{Enter}c');
  await expect.poll(() => onChange.mock.lastCall?.[0]).toBe('a<b>b</b><p><b>c</b></p>');
});

test('grows with its text: a first line that wraps, and each further one', async () => {
  await open();
  await pageRuns();
  expect(lastHeight()).toBe(40);
  await type('one long line that wraps in a narrow card');
  await expect.poll(lastHeight).toBeGreaterThan(55);
  const wrapped = lastHeight();
  await type('{Enter}two');
  await expect.poll(lastHeight).toBeGreaterThan(wrapped + 15);
  editor.clear();
  await expect.poll(lastHeight).toBe(40);
});

const WORD_PROCESSOR = `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head>
<!--[if gte mso 9]><xml><o:Settings/></xml><![endif]-->
<style><!-- p.MsoNormal {font-size:12.0pt; color:white} span.Loud {font-weight:bold} --></style></head><body><!--StartFragment-->
<p class=MsoNormal><span style='font-size:11.0pt'>A force is a push or a
pull, in kg m s<sup>-2</sup>, <span class=Loud>always</span>.<o:p></o:p></span></p>
<p class=MsoNormal><o:p>&nbsp;</o:p></p>
<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='font-family:Symbol'><span
style='mso-list:Ignore'>·<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span></span><![endif]>Gravity</p>
<p class=MsoListParagraph style='mso-list:l1 level2 lfo2'><![if !supportLists]><span
style='mso-list:Ignore'>2.<span>&nbsp;&nbsp; </span></span><![endif]>Friction</p>
<!--EndFragment--></body></html>`;

test.each([
  [
    'a word processor',
    WORD_PROCESSOR,
    [
      'A force is a push or a pull, in kg m s<sup>-2</sup>, <b>always</b>.',
      '',
      '• Gravity',
      '&nbsp;&nbsp;&nbsp;2. Friction',
    ],
  ],
  [
    'an editor that wraps all in what is not bold',
    `<b style="font-weight:normal"><p><span style="font-size:11pt;white-space:pre-wrap">H</span><span
      style="vertical-align:sub">2</span><span style="font-weight:700;font-style:italic">O</span></p></b><br>`,
    ['H<sub>2</sub><b><i>O</i></b>'],
  ],
  [
    'a spreadsheet',
    `<style>.x65 {font-weight:700}</style><table><tr>
      <td class=x65>Name</td> <td><p>Mass</p></td></tr> <tr><td></td><td>2,5</td></tr></table>`,
    ['<b>Name</b>\u2003Mass', '\u20032,5'],
  ],
  [
    'a dark page with lists',
    `<h2 style="font-weight: 400; color: rgb(230, 237, 243)">Steps <u>now</u></h2><ol start="3"><li>heat<ul><li><p>slowly</p></li>
      <li></li></ul></li><li>stir</li></ol><ol type="a"><li>yes</li></ol><p style="display: none">Advertisement</p>
      <p><span><math><mi>E</mi></math></span><span aria-hidden="true">E</span></p>`,
    ['Steps <u>now</u>', '3. heat', '&nbsp;&nbsp;&nbsp;• slowly', '4. stir', 'a. yes', '$E$'],
  ],
  [
    'a page with formulas',
    String.raw`<p>Area <span><span><math><mi>r</mi><mn>2</mn><annotation encoding="application/x-tex">\pi r^2</annotation></math></span><span
      aria-hidden="true">πr<span>2</span></span></span>, <img alt="Logo"><i aria-hidden="true">✓</i></p>
      <p><span><math><annotation encoding="application/x-tex">{\displaystyle v}</annotation></math></span><img aria-hidden="true" alt="{\displaystyle v}"></p>
      <p><span style="display: none"><math><annotation encoding="application/x-tex">{\displaystyle c^{2}}</annotation></math></span><img
      aria-hidden="true" alt="{\displaystyle c^{2}}"></p>`,
    [String.raw`Area $\pi r^2$, <i>✓</i>`, '$v$', '$c^{2}$'],
  ],
  [
    'a page that notes its formulas as trees alone',
    `<p>Then <math><mi>x</mi><mo>=</mo><mfrac><mrow><mo>−</mo><mi>b</mi><mo>±</mo><msqrt><msup><mi>b</mi><mn>2</mn></msup><mo>−</mo><mi>c</mi></msqrt></mrow>
      <mn>2,5</mn></mfrac></math> and <math><munderover><mo>∑</mo><mrow><mi>i</mi><mo>=</mo><mn>1</mn></mrow><mi>n</mi></munderover><msub><mi>a</mi><mi>ij</mi></msub></math></p>
      <div><nobr aria-hidden="true">v</nobr><span><math><mover><mi>v</mi><mo>→</mo></mover><mspace/><mtext>in m</mtext></math></span></div>
      <mml:math><mml:mrow><mml:mo>(</mml:mo><mml:mtable><mml:mtr><mml:mtd>1</mml:mtd> <mml:mtd>0</mml:mtd></mml:mtr>
      <mml:mtr><mml:mtd>0</mml:mtd> <mml:mtd>1</mml:mtd></mml:mtr></mml:mtable><mml:mo>)</mml:mo></mml:mrow></mml:math>
      <div><math><mo>→</mo><mmultiscripts><mi>C</mi><mprescripts/><mn>6</mn><mn>14</mn></mmultiscripts></math>, <math><mi>p</mi><mo>=</mo><mn>$5</mn></math></div>`,
    [
      String.raw`Then $x=\frac{−b±\sqrt{b^2−c}}{2{,}5}$ and $\overset{n}{\underset{i=1}{∑}}a_{\mathrm{ij}}$`,
      String.raw`$\overrightarrow{v}\,\text{in m}$`,
      String.raw`$\left(\begin{matrix}1&amp;0\\0&amp;1\end{matrix}\right)$`,
      '$→{}_6^{14}C$, p=$5',
    ],
  ],
  [
    'a word processor with formulas',
    `<p>Area <!--[if gte msEquation 12]><m:oMath><i><span><m:r>A=π</m:r></span></i><m:sSup><m:sSupPr><span><m:ctrlPr></m:ctrlPr></span></m:sSupPr><m:e><i><m:r>r</m:r></i></m:e><m:sup><m:r>2</m:r></m:sup></m:sSup></m:oMath><![endif]--><![if !msEquation]><img src="file:///1.png"><![endif]>
      or <!--[if gte msEquation 12]><m:oMath><m:nary><m:naryPr><m:chr m:val="∑"/><m:ctrlPr/></m:naryPr><m:sub><m:r>k</m:r></m:sub><m:sup></m:sup><m:e><m:rad><m:radPr></m:radPr><m:deg></m:deg><m:e><m:r>k</m:r></m:e></m:rad></m:e></m:nary></m:oMath><![endif]--></p>`,
    [String.raw`Area $A=πr^2$ or $∑_k\sqrt{k}$`],
  ],
  ['a plain text', '', ['if a &lt; b:', '&nbsp; stop\u2003now', '', 'end']],
])('what is pasted from %s looks as if typed', async (_source, html, lines) => {
  await open();
  await paste(html, 'if a < b:\n  st\u0002op\tnow\n\fend');
  await expect.poll(() => onChange.mock.lastCall).toEqual([`So:${lines.join('<br>')}`, true]);
});

test('Hebrew lines run from right to left, and the formulas in them from left to right, also while they are changed', async () => {
  const frame = document.createElement('iframe');
  const colors = { text: 'black', placeholder: 'grey' };
  const initialHtml = String.raw`שלום.<p>One.</p><p>$\frac{1}{2}$ הוא $x^2$</p>`;
  frame.srcdoc = buildHtml({ initialHtml, placeholder: '', colors });
  document.body.append(frame);
  await expect.poll(() => '__editor' in frame.contentWindow!).toBe(true);
  const page = frame.contentDocument!;
  const seen = () => {
    const letters: { letter: string; place: DOMRect }[] = [];
    const texts = page.createTreeWalker(page.getElementById('editor')!, NodeFilter.SHOW_TEXT);
    const range = page.createRange();
    while (texts.nextNode()) {
      [...texts.currentNode.textContent!].forEach((letter, at) => {
        range.setStart(texts.currentNode, at);
        range.setEnd(texts.currentNode, at + 1);
        letters.push({ letter, place: range.getBoundingClientRect() });
      });
    }
    letters.sort((a, b) => a.place.top - b.place.top || a.place.left - b.place.left);
    return letters.map(({ letter }) => letter).join('');
  };
  expect(seen()).toBe(String.raw`.םולשOne.$x^2$ אוה $\frac{1}{2}$`);
  const { focus, exec } = Reflect.get(frame.contentWindow!, '__editor');
  focus();
  exec('delete');
  exec('insertText', '+{1}$ לא.');
  expect(seen()).toBe(String.raw`.םולשOne..אל $x^2+{1}$ אוה $\frac{1}{2}$`);
  frame.remove();
});

test('among bold Hebrew words a formula is as bold, and each Undo takes back what one sees', async () => {
  await open({ initialHtml: '<b>כוח</b>' });
  await type(' $F=ma$!{ArrowRight>2/}+1');
  const last = () => onChange.mock.lastCall?.[0].replaceAll('&nbsp;', ' ');
  await expect.poll(last).toBe('<b>כוח $F=ma+1$!</b>');
  for (const before of ['<b>כוח $F=ma$!</b>', '<b>כוח $F=ma$</b>', '<b>כוח</b>']) {
    await userEvent.keyboard('{Control>}z{/Control}');
    await expect.poll(last).toBe(before);
  }
});

test("nothing in another's text runs, loads or reaches the app", async () => {
  const loaded = vi.fn();
  window.addEventListener('message', loaded);
  const evil =
    '<b onclick="x()">Hi</b><script>parent.postMessage("ran", "*")</script><img src=x onerror="parent.postMessage(1, \'*\')">';
  await open({ initialHtml: evil, placeholder: '"<b>' });
  editor.setHtml(evil);
  await pageRuns();
  await expect.poll(() => onChange.mock.lastCall).toEqual(['<b>Hi</b>', false]);
  // Pasted into the page itself, past the app.
  editor.exec('insertHTML', '<img src="x" onerror="parent.postMessage(1, \'*\')">');
  await expect.poll(() => onChange.mock.calls.length).toBeGreaterThan(1);
  await new Promise((done) => setTimeout(done, 100));
  expect(loaded.mock.calls.map(([{ data }]) => data).filter((data) => data === 1 || data === 'ran')).toEqual([]);
  expect(() => document.querySelector('iframe')!.contentWindow!.document).toThrow();
  window.removeEventListener('message', loaded);
});
