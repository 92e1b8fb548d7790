/**
 * Part of the editor's page: a page or a word processor gives a formula as a tree of parts, which is written here as texts
 * hold formulas. In a form, #1 is the first part, @1 the same in braces unless it is a single sign, and #0 all of them.
 */
export const PASTED_FORMULAS_SCRIPT = String.raw`
  var TABLE = '\\begin{matrix}#0\\end{matrix}';
  var FORMS = {
    mfrac: '\\frac{#1}{#2}', msqrt: '\\sqrt{#0}', mroot: '\\sqrt[#2]{#1}',
    msup: '@1^@2', msub: '@1_@2', msubsup: '@1_@2^@3',
    mover: '\\overset{#2}{#1}', munder: '\\underset{#2}{#1}', munderover: '\\overset{#3}{\\underset{#2}{#1}}',
    mtable: TABLE, mspace: '\\,', mphantom: '',
    // Those of word processors.
    f: '\\frac{#1}{#2}', rad: '\\sqrt[#1]{#2}', ssup: '@1^@2', ssub: '@1_@2', ssubsup: '@1_@2^@3', spre: '{}_@1^@2#3',
    nary: '_@1^@2#3', limupp: '\\overset{#2}{#1}', limlow: '\\underset{#2}{#1}', bar: '\\overline{#1}',
    m: TABLE, eqarr: TABLE
  };
  var BETWEEN = { mtable: '\\\\', mtr: '&', m: '\\\\', mr: '&', eqarr: '\\\\', mfenced: ',', d: ',' };
  var ACCENTS = {
    overline: '¯‾―_\u0305', overrightarrow: '→\u20d7', widehat: '^ˆ\u0302', widetilde: '~˜\u0303', dot: '˙\u0307', ddot: '¨\u0308'
  };
  var LETTERS = { normal: 'mathrm', bold: 'mathbf', 'double-struck': 'mathbb' };

  function signsOf(text) {
    return text.replace(/[\s\u2061-\u2064]+/g, '').replace(/\\/g, '\\backslash ').replace(/[{}%#&_]/g, '\\$&')
      .replace(/(^|[^a-z])((?:arc)?(?:sin|cos|tan)|log|ln|lim|max|min|exp)(?![a-z])/g, '$1\\$2 ');
  }

  function fenced(open, tex, close) {
    if (!/\\(frac|begin|overset|underset)/.test(tex)) return signsOf(open) + tex + signsOf(close);
    return '\\left' + (signsOf(open) || '.') + tex + '\\right' + (signsOf(close) || '.');
  }

  function texOf(node) {
    if (node.nodeType !== 1) return node.nodeType === 3 ? signsOf(node.data) : '';
    var name = node.localName.replace(/^(mml|m):/, '');
    var text = node.textContent.replace(/\s+/g, ' ');
    if (/^annotation/.test(name)) return '';
    if (name === 'mtext') return text.trim() && '\\text{' + text.replace(/[\\{}]/g, '') + '}';
    if (name === 'mn') return signsOf(text).replace(/,/g, '{,}');
    if (name === 'mi') {
      var letters = LETTERS[node.getAttribute('mathvariant')] || (/^ ?\w\w/.test(text) && 'mathrm');
      return signsOf(text).replace(/^\w+$/, letters ? '\\' + letters + '{$&}' : '$&');
    }

    var parts = [].slice.call(node.children);
    // How word processors note that a part looks otherwise than usual.
    var notes = parts[0] && /pr$/.test(parts[0].localName) ? parts.shift() : null;
    function noted(name, usual) {
      var note = notes && notes.getElementsByTagName('m:' + name)[0];
      return note ? note.getAttribute('m:val') || '' : usual;
    }
    function textAt(at) {
      return parts[at] ? parts[at].textContent.trim() : '';
    }
    function rowOf(parts) {
      return parts.map(texOf).join(BETWEEN[name] || '');
    }

    var form = FORMS[name];
    var last = parts.length - 1;
    if (name === 'd') return fenced(noted('begchr', '('), rowOf(parts), noted('endchr', ')'));
    if (name === 'mfenced') {
      return fenced(node.getAttribute('open') || '(', rowOf(parts), node.getAttribute('close') || ')');
    }
    if (name === 'mrow' && last > 0 && /^[([{|]$/.test(textAt(0)) && /^[)\]}|]?$/.test(textAt(last))) {
      return fenced(textAt(0), rowOf(parts.slice(1, last)), textAt(last));
    }
    if (name === 'nary') form = noted('chr', '∫') + form;
    if (name === 'mmultiscripts') {
      var before = 1;
      while (parts[before] && !/mprescripts$/.test(parts[before].localName)) before += 2;
      form = '{}_@' + (before + 2) + '^@' + (before + 3) + (before > 1 ? '@1_@2^@3' : '#1');
    }
    var accent = name === 'acc' ? noted('chr', '\u0302') : name === 'mover' && textAt(1);
    for (var command in ACCENTS) if (accent && ACCENTS[command].indexOf(accent) >= 0) form = '\\' + command + '{#1}';
    if (typeof form !== 'string') return BETWEEN[name] ? rowOf(parts) : [].map.call(node.childNodes, texOf).join('');
    return form.replace(/([#@])(\d+)/g, function (_, kind, number) {
      var tex = rowOf(number === '0' ? parts : parts.slice(number - 1, number));
      return kind === '#' || tex.length === 1 ? tex : '{' + tex + '}';
    });
  }
`;
