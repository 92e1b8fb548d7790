/*
 * Runs reduceHtml over pairs of input and exact expected output, from plain text to unbalanced,
 * dropped and very deep markup.
 */
import { expect, test } from 'vitest';
import { reduceHtml } from './reduceHtml';

// In '<b><i>x</b></i>y' the closing b first closes the open i, then b itself; the later closing i
// finds nothing open and vanishes.
test.each([
  ['plain text & <3', 'plain text & &lt;3'],
  ['two\nlines', 'two\nlines'],
  [
    '<p>a <b>bold</b> <span style="color: #f00; font-size: 20px">red</span></p>',
    '<p>a <b>bold</b> <span style="color: #f00; font-size: 20px">red</span></p>',
  ],
  ['<p>open <i>end', '<p>open <i>end</i></p>'],
  ['<b><i>x</b></i>y', '<b><i>x</i></b>y'],
  ['<h1>Title</h1><ul><li>one</li></ul>', '<div>Title</div><div>one</div>'],
  ['a<script>alert(1)</script>b<style>p{}</style>c', 'abc'],
  ['a<script>alert(1)', 'a'],
  ['<img src=x onerror=alert(1)>x', 'x'],
  ['<p onclick="x()" style="background:url(//a); color: expression(1)">x</p>', '<p>x</p>'],
  ['<span style=\'font-family: "Big Font", serif\'>x</span>', `<span style="font-family: 'Big Font', serif">x</span>`],
  ['<scr<script>ipt>alert(1)</scr</script>ipt>', '&lt;script&gt;'],
  ['<p style="constructor: x">x</p>', '<p>x</p>'],
  ['<!-- <b> -->x<!-- ', 'x'],
  ['<p title=">"><b>x</b></p>', '<p><b>x</b></p>'],
  [`${'<b>'.repeat(1000)}x`, `${'<b>'.repeat(100)}x${'</b>'.repeat(100)}`],
])('%s', (html, reduced) => {
  expect(reduceHtml(html)).toBe(reduced);
  // Reducing twice must change nothing: ampersands stay unescaped, so '&lt;' does not grow into
  // '&amp;lt;'.
  expect(reduceHtml(reduced)).toBe(reduced);
});
