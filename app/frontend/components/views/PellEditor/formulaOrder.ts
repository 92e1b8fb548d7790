/**
 * Part of the editor's page: among Hebrew or Arabic words the source of a formula would be taken apart, so it stands in an
 * element of its own, which keeps it from left to right. What is read from the page holds no such elements. They are set
 * and taken away as the browser's own edits, so that its Undo stays whole.
 */
export const FORMULA_ORDER_SCRIPT = String.raw`
  var RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufefc]/;

  function orderedHtml(html) {
    if (!RIGHT_TO_LEFT.test(html)) return html;
    return html.replace(/\$([^$<>\s]([^$<>]*[^$<>\s])?)\$(?!\d)/g, '$$<bdo dir="ltr">$1</bdo>$$');
  }

  function placeIn(line, offset) {
    var texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
    while (texts.nextNode() && offset > texts.currentNode.length) offset -= texts.currentNode.length;
    return { text: texts.currentNode, offset: offset };
  }

  // Of the line that is being written.
  function orderFormulas() {
    var selection = window.getSelection();
    var line = selection.focusNode;
    while (line && line !== editor && !/^(P|DIV)$/.test(line.nodeName)) line = line.parentNode;
    if (!line || !selection.isCollapsed || !RIGHT_TO_LEFT.test(line.textContent)) return;
    var before = document.createRange();
    before.setStart(line, 0);
    before.setEnd(selection.focusNode, selection.focusOffset);
    var caret = before.toString().length;
    var isChanged = false;
    function select(start, end) {
      var from = placeIn(line, start + 1);
      var to = placeIn(line, end);
      selection.setBaseAndExtent(from.text, from.offset - 1, to.text, to.offset);
      isChanged = true;
    }

    var formulas = [];
    var search = /\$([^$\s]([^$]*[^$\s])?)\$(?!\d)/g;
    for (var found = search.exec(line.textContent); found; found = search.exec(line.textContent)) {
      formulas.push({ start: found.index + 1, end: search.lastIndex - 1 });
    }
    line.querySelectorAll('bdo').forEach(function (frame) {
      before.setEndBefore(frame);
      var start = before.toString().length;
      var end = start + frame.textContent.length;
      var held = formulas.filter(function (formula) { return formula.start === start && formula.end === end; })[0];
      if (held) held.isOrdered = true;
      else if (end > start) {
        select(start, end);
        edit('removeFormat', null);
      }
    });
    formulas.forEach(function (formula) {
      if (formula.isOrdered) return;
      select(formula.start, formula.end);
      var source = document.createElement('bdo');
      source.dir = 'ltr';
      source.appendChild(selection.getRangeAt(0).cloneContents());
      edit('insertHTML', source.outerHTML);
    });
    if (!isChanged) return;
    var place = placeIn(line, caret);
    selection.collapse(place.text, place.offset);
  }
`;
