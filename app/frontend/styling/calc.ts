/**
 * Computes lengths in dp from text in two stages. The text is first cut into operators,
 * parentheses and numbers already converted to dp; a recursive descent then works through that
 * list. A sum asks for products, a product for factors, and a factor for a whole sum inside
 * parentheses, which is what makes "*" and "/" bind tighter than "+" and "-". The three share one
 * position in the list.
 */
interface WindowSize {
  width: number;
  height: number;
}

const TOKEN = /[()+*/]|(-?(?:\d+\.?\d*|\.\d+))\s*(px|vh|vw|rem|em)?|-/g;

/** A length in dp. */
export function toDp(amount: number, unit: string | undefined, window: WindowSize, remBase: number): number {
  if (unit === 'vw') return (amount / 100) * window.width;
  if (unit === 'vh') return (amount / 100) * window.height;
  return unit === 'rem' || unit === 'em' ? amount * remBase : amount;
}

function tokenize(expression: string, window: WindowSize, remBase: number): (string | number)[] {
  const tokens: (string | number)[] = [];
  for (const [text, digits, unit] of expression.matchAll(TOKEN)) {
    if (digits === undefined) {
      if (text !== '-' || follows(tokens)) tokens.push(text);
      continue;
    }
    // After a value a "-" subtracts; elsewhere it belongs to the number.
    const subtracts = digits.startsWith('-') && follows(tokens);
    // "3-2" is matched as "3" and "-2", and goes into the list as 3, "-", 2.
    if (subtracts) tokens.push('-');
    tokens.push(toDp(Number(subtracts ? digits.slice(1) : digits), unit, window, remBase));
  }
  return tokens;
}

const follows = (tokens: (string | number)[]) => typeof tokens.at(-1) === 'number' || tokens.at(-1) === ')';

/**
 * The value in dp of an expression such as "calc(100vw - 2rem)". Characters that mean nothing are skipped, a missing
 * ")" is accepted.
 */
export function evaluateCalc(expression: string, window: WindowSize, remBase = 16): number {
  const tokens = tokenize(expression, window, remBase);
  let at = 0;

  function sum(): number {
    let value = product();
    // Works from left to right, so 10 - 4 - 3 is 3.
    while (tokens[at] === '+' || tokens[at] === '-') value += tokens[at++] === '+' ? product() : -product();
    return value;
  }
  function product(): number {
    let value = factor();
    while (tokens[at] === '*' || tokens[at] === '/') value = tokens[at++] === '*' ? value * factor() : value / factor();
    return value;
  }
  function factor(): number {
    const token = tokens[at];
    if (typeof token === 'number') {
      at++;
      return token;
    }
    if (token !== '(') return 0;
    at++;
    const value = sum();
    if (tokens[at] === ')') at++;
    return value;
  }

  // With a window 400 wide and a rem of 16, "calc(100vw - 2rem)" becomes (, 400, -, 32, ) and
  // gives 368.
  return sum();
}
