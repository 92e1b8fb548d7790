/**
 * Part of the editor's page: among Hebrew or Arabic words the source of a formula would be taken apart, so it stands in an
 * element of its own, which keeps it from left to right. What is read from the page holds no such elements. They are set
 * and taken away as links, the one edit of browsers that leaves all else about a text as it is, so that Undo stays whole.
 */
export const FORMULA_ORDER_SCRIPT = String.raw`
  var RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufefc]/;

  function orderedHtml(html) {
    if (!RIGHT_TO_LEFT.test(html)) return html;
    return html.replace(/\$([^$<>\s]([^$<>]*[^$<>\s])?)\$(?!\d)/g, '$$<a>$1</a>$$');
  }

  // Browsers take away only links that lead somewhere, but copy them as such, and write on beside them, not in them.
  function loosenFrames() {
    editor.querySelectorAll('a').forEach(function (frame) { frame.removeAttribute('href'); });
  }

  function isOrderAlone() {
    var html = editor.innerHTML;
    var frames = /<\/?a\b[^>]*>/g;
    return html !== shown && html.replace(frames, '') === shown.replace(frames, '');
  }

  // Of each line of a paragraph, without those of the paragraphs in it.
  function textsOf(paragraph, lines) {
    lines = lines || [[]];
    paragraph.childNodes.forEach(function (node) {
      if (node.nodeType === 3) lines[lines.length - 1].push(node);
      else if (/^(BR|P|DIV)$/.test(node.nodeName)) lines.push([]);
      else textsOf(node, lines);
    });
    return lines;
  }

  // Of the line that is being written.
  function orderFormulas() {
    var selection = window.getSelection();
    var paragraph = selection.focusNode;
    while (paragraph && paragraph !== editor && !/^(P|DIV)$/.test(paragraph.nodeName)) paragraph = paragraph.parentNode;
    if (!paragraph || !selection.isCollapsed) return;
    if (!RIGHT_TO_LEFT.test(paragraph.textContent) && !paragraph.querySelector('a')) return;
    var before = document.createRange();
    before.setStart(paragraph, 0);
    before.setEnd(selection.focusNode, selection.focusOffset);
    var number = textsOf(before.cloneContents()).length - 1;
    var texts = textsOf(paragraph)[number];
    if (!texts.length) return;
    before.setStartBefore(texts[0]);
    var caret = before.toString().length;

    var length = 0;
    var frames = [];
    // Of texts side by side: no formula reaches beyond them.
    var runs = [];
    var last = null;
    texts.forEach(function (text) {
      var frame = text.parentNode.closest('a');
      var node = frame || text;
      if (!last || (node !== last && node.previousSibling !== last)) runs.push({ start: length, text: '' });
      if (frame && node !== last) frames.push({ start: length });
      length += text.length;
      runs[runs.length - 1].text += text.data;
      if (frame) frames[frames.length - 1].end = length;
      last = node;
    });

    var isBackward = runs.some(function (run) { return RIGHT_TO_LEFT.test(run.text); });
    var formulas = [];
    runs.forEach(function (run) {
      var search = /\$([^$\s]([^$]*[^$\s])?)\$(?!\d)/g;
      for (var found = isBackward && search.exec(run.text); found; found = search.exec(run.text)) {
        formulas.push({ start: run.start + found.index + 1, end: run.start + search.lastIndex - 1 });
      }
    });
    function without(places, others) {
      return places.filter(function (place) {
        return !others.some(function (other) { return other.start === place.start && other.end === place.end; });
      });
    }
    var wrong = without(frames, formulas);
    var missing = without(formulas, frames);
    if (!wrong.length && !missing.length) return;

    function select(start, end) {
      var places = [start, end].map(function (offset, index) {
        var texts = textsOf(paragraph)[number];
        // A start lies before a sign, an end behind one.
        while (texts.length > 1 && offset + !index > texts[0].length) offset -= texts.shift().length;
        return { text: texts[0], offset: offset };
      });
      selection.setBaseAndExtent(places[0].text, places[0].offset, places[1].text, places[1].offset);
    }
    paragraph.querySelectorAll('a').forEach(function (frame) { frame.href = '#'; });
    wrong.forEach(function (place) {
      select(place.start, place.end);
      edit('unlink');
    });
    missing.forEach(function (place) {
      select(place.start, place.end);
      edit('createLink', '#');
    });
    select(caret, caret);
    selection.collapse(selection.focusNode, selection.focusOffset);
  }
`;
