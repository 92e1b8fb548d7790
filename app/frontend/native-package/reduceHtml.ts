/**
 * Texts come from peers, pasted pages and foreign files. They are rebuilt from a short list of harmless tags and styles,
 * so nothing else ever reaches a page; the result is always balanced.
 */
const KEPT = new Set(['p', 'div', 'br', 'span', 'b', 'strong', 'i', 'em', 'u', 'sub', 'sup']);
/** These start a line of their own, so their text does too. */
const BLOCKS = new Set(['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'li', 'tr', 'pre', 'blockquote', 'section', 'article']);
/** What these hold is no text for a reader. */
const DROPPED = new Set([
  'script',
  'style',
  'head',
  'title',
  'template',
  'iframe',
  'object',
  'svg',
  'math',
  'noscript',
  'textarea',
  'select',
]);

const DEEPEST = 100;

const STYLES = new Map([
  ['color', /^(#[0-9a-f]{3,8}|[a-z]+|(rgb|hsl)a?\([\d\s.,%/]+\))$/i],
  ['font-size', /^(\d*\.?\d+(px|pt|em|rem|%)|[a-z-]+)$/i],
  ['font-family', /^[\w\s,'-]+$/],
]);

const TOKEN = /<!--[\s\S]*?(?:-->|$)|<(\/?)([a-z][a-z0-9:-]*)((?:"[^"]*"|'[^']*'|[^<>"'])*)>/gi;
const STYLE = /(?:^|\s)style\s*=\s*(?:"([^"]*)"|'([^']*)')/i;

function keptStyle(attributes: string): string {
  const match = STYLE.exec(attributes);
  const declarations = (match?.[1] ?? match?.[2] ?? '').replace(/&quot;|&#34;|"/g, "'").split(';');
  const kept = declarations.flatMap((declaration) => {
    const colon = declaration.indexOf(':');
    const name = declaration.slice(0, colon).trim().toLowerCase();
    const value = declaration.slice(colon + 1).trim();
    return STYLES.get(name)?.test(value) ? [`${name}: ${value}`] : [];
  });
  return kept.length ? ` style="${kept.join('; ')}"` : '';
}

const plain = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;');

export function reduceHtml(html: string): string {
  if (!/[<>]/.test(html)) return html;
  const open: string[] = [];
  let result = '';
  let at = 0;
  TOKEN.lastIndex = 0;
  for (let token = TOKEN.exec(html); token; token = TOKEN.exec(html)) {
    result += plain(html.slice(at, token.index));
    at = TOKEN.lastIndex;
    if (token[2] === undefined) continue;
    const closing = token[1] === '/';
    const written = token[2].toLowerCase();
    const name = BLOCKS.has(written) ? 'div' : written;
    if (DROPPED.has(name) && !closing) {
      const rest = html.slice(at);
      const end = rest.search(new RegExp(`</${name}[\\s>]`, 'i'));
      at = end < 0 ? html.length : at + end;
      TOKEN.lastIndex = at;
    } else if (name === 'br') {
      result += '<br>';
    } else if (KEPT.has(name) && !closing) {
      // Its text stays; browsers take ages over tags that lie thousands deep.
      if (open.length === DEEPEST) continue;
      open.push(name);
      result += `<${name}${keptStyle(token[3])}>`;
    } else if (KEPT.has(name) && open.includes(name)) {
      let last = '';
      while (last !== name) {
        last = open.pop()!;
        result += `</${last}>`;
      }
    }
  }
  result += plain(html.slice(at));
  while (open.length) result += `</${open.pop()}>`;
  return result;
}
