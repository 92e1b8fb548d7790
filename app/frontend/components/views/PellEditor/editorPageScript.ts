import { FORMULA_ORDER_SCRIPT } from './formulaOrder';
import { PASTED_TEXT_SCRIPT } from './pastedText';

/** Runs in the editor's page, in whatever browser engine the phone has: plain old JavaScript. */
export const EDITOR_PAGE_SCRIPT = `
(function () {
  var editor = document.getElementById('editor');
  var lastHeight = 0;
  var seed = 0;
  var isFresh = true;
  var isEditing = false;
  var shown = '';

  function post(message) {
    if (window.ReactNativeWebView) window.ReactNativeWebView.postMessage(JSON.stringify(message));
  }
  function postSelection() {
    var state = {};
    ['bold', 'italic', 'underline', 'subscript', 'superscript'].forEach(function (command) {
      state[command] = document.queryCommandState(command);
    });
    post({ type: 'selection', state: state });
  }
  function showPlaceholder() {
    var isEmpty = !editor.textContent && editor.querySelectorAll('p, div').length < 2;
    editor.className = isEmpty ? 'empty' : '';
  }
  // Browsers take a line's direction from its first letter, also from one in a formula.
  function direct(block, text) {
    var words = text.replace(/\\$[^$]+\\$/g, '');
    var turns = words !== text && /^[^A-Za-z\\u00c0-\\u058f\\u0900-\\u1fff\\u2c00-\\ud7ff]*[\\u0590-\\u08ff\\ufb1d-\\ufefc]/.test(words);
    if (turns !== (block.dir === 'rtl')) block.dir = turns ? 'rtl' : '';
  }
  function directLines() {
    var blocks = editor.querySelectorAll('p, div');
    var first = document.createRange();
    first.selectNodeContents(editor);
    if (blocks.length) first.setEndBefore(blocks[0]);
    direct(editor, first.toString());
    blocks.forEach(function (block) { direct(block, block.textContent); });
  }
  function postHeight() {
    var content = document.createRange();
    content.selectNodeContents(editor);
    var bottom = content.getBoundingClientRect().bottom - editor.getBoundingClientRect().top + editor.scrollTop;
    var height = Math.max(40, Math.ceil(bottom + 12));
    if (height === lastHeight) return;
    lastHeight = height;
    post({ type: 'height', height: height });
  }
  function postChange(byUser) {
    showPlaceholder();
    directLines();
    loosenFrames();
    shown = editor.innerHTML;
    post({ type: 'change', html: shown, byUser: byUser, seed: seed });
    postHeight();
  }
  function followCaret() {
    try {
      var selection = window.getSelection();
      if (!selection.rangeCount) return;
      var caret = selection.getRangeAt(0).cloneRange();
      caret.collapse(false);
      var at = caret.getBoundingClientRect();
      var area = editor.getBoundingClientRect();
      if (!at || (at.top === 0 && at.bottom === 0)) editor.scrollTop = editor.scrollHeight;
      else if (at.bottom > area.bottom) editor.scrollTop += at.bottom - area.bottom + 8;
      else if (at.top < area.top) editor.scrollTop -= area.top - at.top + 8;
    } catch (error) {
      // Typing goes on with the caret out of sight.
    }
  }
  // Browsers refuse an edit from within the event of another.
  function edit(command, value) {
    isEditing = true;
    document.execCommand(command, false, value);
    isEditing = false;
  }
  function takeEdit(mayOrder) {
    if (mayOrder) orderFormulas();
    postChange(true);
    postSelection();
    followCaret();
  }
  function take(html, newSeed) {
    editor.innerHTML = orderedHtml(html);
    isFresh = true;
    seed = newSeed;
    lastHeight = -1;
    postChange(false);
  }

${FORMULA_ORDER_SCRIPT}
${PASTED_TEXT_SCRIPT}
  window.__editor = {
    exec: function (command, value) {
      editor.focus();
      edit(command, value === null || value === undefined ? null : String(value));
      takeEdit(true);
    },
    focus: function () {
      editor.focus();
      // One goes on writing where the text ends.
      if (isFresh) window.getSelection().modify('move', 'forward', 'documentboundary');
      isFresh = false;
    },
    blur: function () {
      editor.blur();
    },
    setHtml: take,
    clear: function (newSeed) {
      take('', newSeed);
    }
  };

  document.execCommand('defaultParagraphSeparator', false, 'p');
  editor.innerHTML = orderedHtml(editor.innerHTML);
  showPlaceholder();
  directLines();
  postHeight();
  editor.addEventListener('input', function (event) {
    if (isEditing) return;
    // Undo and Redo bring the order of their time, and a word that is being composed must not be touched.
    var step = /^history(Undo|Redo)/.exec(event.inputType);
    var last = '';
    while (step && isOrderAlone() && editor.innerHTML !== last) {
      last = editor.innerHTML;
      edit(step[1]);
    }
    takeEdit(!event.isComposing && !step);
  });
  editor.addEventListener('paste', function (event) {
    event.preventDefault();
    var pasted = readPasted(event.clipboardData.getData('text/html'), event.clipboardData.getData('text/plain'));
    edit('insertHTML', orderedHtml(pasted));
    takeEdit(true);
  });
  document.addEventListener('selectionchange', postSelection);
  editor.addEventListener('focus', function () {
    post({ type: 'focus' });
    postSelection();
  });
  editor.addEventListener('blur', function () {
    post({ type: 'blur' });
  });
})();
`;
