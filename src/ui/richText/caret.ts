/** Where somebody is in an editable text. */
export function getSelectedRange(area: HTMLElement): Range | undefined {
  const selection = document.getSelection();
  // `getRangeAt(0)` throws when there is no range.
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  // The common ancestor covers both ends, so a selection that reaches out of the area counts as
  // none.
  return range && area.contains(range.commonAncestorContainer) ? range : undefined;
}

/** The number of letters before the caret. It stays valid when the elements around them are replaced. */
export function getCaretOffset(area: HTMLElement): number {
  const range = getSelectedRange(area);
  if (!range) return 0;
  const before = document.createRange();
  before.selectNodeContents(area);
  // With a selection, its end counts. Only text is counted: line breaks made by elements add
  // nothing.
  before.setEnd(range.endContainer, range.endOffset);
  return before.toString().length;
}

export function setCaretOffset(area: HTMLElement, offset: number): void {
  const texts = document.createTreeWalker(area, NodeFilter.SHOW_TEXT);
  let rest = offset;
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // With the texts "Pan" and "Sal", offset 4 leaves 1 and lands behind the "S". Offset 3 stays
    // at the end of "Pan".
    if (rest <= text.length) {
      document.getSelection()?.collapse(text, rest);
      return;
    }
    rest -= text.length;
  }
  // Reached when the text is shorter than the offset, or there is none.
  setCaretToEnd(area);
}

export function setCaretToEnd(area: HTMLElement): void {
  const selection = document.getSelection();
  selection?.selectAllChildren(area);
  selection?.collapseToEnd();
}

export function selectRange(range: Range): void {
  const selection = document.getSelection();
  // A range that is still there could keep the new one from being added.
  selection?.removeAllRanges();
  selection?.addRange(range);
}
