import { PASTED_FORMULAS_SCRIPT } from './pastedFormulas';

/**
 * Part of the editor's page: makes what is pasted a text like a typed one. Sizes, colours and typefaces of another page are
 * not those of the canvas. What is bold there, hidden or a line of its own is asked of the browser, which knows all the
 * ways to say so.
 */
export const PASTED_TEXT_SCRIPT = String.raw`${PASTED_FORMULAS_SCRIPT}
  function readPasted(html, text) {
    // Some programs give a formula alone as the source of its page.
    if (!html && /^\s*<(mml:)?math[\s>]/.test(text)) html = text;
    // Word processors keep their formulas in what browsers take for remarks, and pictures of them beside.
    html = html.replace(/<!--\[if gte msEquation \d+\]>([\s\S]*?)<!\[endif\]-->/g, '$1');
    var host = document.createElement('div');
    host.style.display = 'none';
    document.body.appendChild(host);
    var page = host.attachShadow({ mode: 'open' });
    if (html) page.innerHTML = html;
    else page.textContent = text;
    var lines = linesOf(page.childNodes, { look: {}, isPre: !html, depth: 0 });
    host.remove();
    while (lines.length > 1 && !lines[lines.length - 1].length) lines.pop();
    return lines.map(htmlOf).join('<br>');
  }

  function htmlOf(line) {
    return line.map(function (piece) {
      var text = piece.text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
      return ['sup', 'sub', 'u', 'i', 'b'].reduce(function (inner, tag) {
        return piece.look[tag] ? '<' + tag + '>' + inner + '</' + tag + '>' : inner;
      }, text);
    }).join('');
  }

  function lookOf(element, style, around) {
    var isRaised = element.tagName === 'SUP' || style.verticalAlign === 'super';
    var isLowered = element.tagName === 'SUB' || style.verticalAlign === 'sub';
    return {
      b: /^(bold|[6-9])/.test(style.fontWeight),
      i: style.fontStyle !== 'normal',
      u: around.u || /underline/.test(style.textDecorationLine),
      sup: isRaised || (around.sup && !isLowered),
      sub: isLowered || (around.sub && !isRaised)
    };
  }

  function markOf(type, number) {
    if (type === 'none') return '';
    if (/^(disc|circle|square|["'])/.test(type)) return '•';
    if (!/alpha|latin/.test(type) || number < 1 || number > 26) return number + '.';
    return String.fromCharCode((/^upper/.test(type) ? 64 : 96) + number) + '.';
  }

  var FORMULA = 'math, mml\\:math, m\\:omath';
  // How its page notes that it is written, or else what its parts say.
  function formulaIn(node) {
    var formula = node && getComputedStyle(node).display !== 'none' && (node.matches(FORMULA) ? node : node.querySelector(FORMULA));
    if (!formula || formula.textContent.trim() !== node.textContent.trim()) return '';
    var note = formula.querySelector('annotation[encoding="application/x-tex"]');
    return note ? note.textContent : texOf(formula).replace(/[_^]\{\}|(\\sqrt)\[\]/g, '$1');
  }

  // A line is a list of pieces of one look each.
  function linesOf(nodes, around) {
    var lines = [];
    var line = null;
    var mark = '';

    function endLine() {
      if (!line) return;
      var last = line[line.length - 1];
      last.text = last.text.replace(/ $/, '');
      lines.push(line.some(function (piece) { return piece.text.trim(); }) ? line : []);
      line = null;
    }
    function breakLine() {
      if (line) endLine();
      else lines.push([]);
    }
    function add(text, around) {
      // Of several blanks a page shows one.
      if (!line || / $/.test(line[line.length - 1].text)) text = text.replace(/^ /, around.isPre ? '\u00a0' : '');
      if (!text) return;
      if (!line) line = mark ? [{ text: mark + ' ', look: {} }] : [];
      mark = '';
      line.push({ text: text, look: around.look });
    }
    function addText(text, around) {
      // PDFs bring signs that nobody is meant to see; the canvas would show them as boxes.
      text = text.replace(/[\0-\x08\x0e-\x1f\x7f-\x9f]/g, '');
      if (!around.isPre) return add(text.replace(/[ \t\r\n\v\f]+/g, ' '), around);
      text.split(/\r?\n|[\v\f]/).forEach(function (part, index) {
        if (index) breakLine();
        add(part.replace(/\t/g, '\u2003').replace(/ (?= )/g, '\u00a0'), around);
      });
    }

    function walk(nodes, around, number) {
      nodes.forEach(function (node) {
        if (node.nodeType === Node.TEXT_NODE) addText(node.data, around);
        if (node.nodeType !== Node.ELEMENT_NODE) return;
        if (node.tagName === 'BR') return breakLine();
        var style = getComputedStyle(node);
        if (style.display === 'none' || /^(svg|select|textarea|object|iframe)$/i.test(node.tagName)) return;
        // Web pages show a formula as loose signs or a picture, and hold it beside them for those who can't see.
        var isLook = node.getAttribute('aria-hidden') === 'true';
        if (isLook && (formulaIn(node.previousElementSibling) || formulaIn(node.nextElementSibling))) return;
        if (node.matches(FORMULA + ', img')) {
          var formula = formulaIn(node) || (/^\{\\displaystyle/.test(node.alt) ? node.alt : '');
          formula = formula.replace(/\s+/g, ' ').replace(/^ ?\{\\displaystyle(.*)\} ?$/, '$1').trim();
          if (formula) add(/\$/.test(formula) ? formula : '$' + formula + '$', around);
          return;
        }
        // Word processors write the marks of their lists as text.
        var list = /mso-list:\s*(?:(ignore)|\S+ level(\d+))/i.exec(node.getAttribute('style')) || [];
        var isList = /^[OU]L$/.test(node.tagName);
        var within = {
          look: lookOf(node, style, around.look),
          isPre: /^(pre|break)/.test(style.whiteSpace),
          depth: Number(list[2]) || around.depth + isList
        };
        var indent = '\u00a0\u00a0\u00a0'.repeat(Math.max(0, within.depth - 1));
        if (list[1]) {
          var written = node.textContent.trim();
          mark = indent + (/\d|[.)]$/.test(written) ? written : '•');
          return;
        }
        var isBlock = !/^(inline|contents|table-cell|ruby)/.test(style.display);
        if (isBlock) endLine();
        if (style.display === 'list-item') {
          if (node.hasAttribute('value')) number = node.value;
          mark = markOf(style.listStyleType, number++);
          if (mark) mark = indent + mark;
        }
        if (style.display === 'table-row') lines = lines.concat(rowOf(node, within));
        else walk(node.childNodes, within, node.tagName === 'OL' ? node.start : 1);
        if (!isBlock) return;
        endLine();
        mark = '';
      });
    }

    walk(nodes, around, 1);
    endLine();
    return lines;
  }

  // One line with its cells apart from each other. Cells of several lines follow each other.
  function rowOf(row, around) {
    var cells = [].map.call(row.children, function (cell) { return linesOf([cell], around); });
    if (cells.some(function (lines) { return lines.length > 1; })) return [].concat.apply([], cells);
    return [cells.reduce(function (line, lines, index) {
      return line.concat(index ? { text: '\u2003', look: {} } : [], lines[0] || []);
    }, [])];
  }
`;
