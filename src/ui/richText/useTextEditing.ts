/*
 * Remembers the last selection inside an editable element and the typing style there, and applies
 * changes at that place. Each `selectionchange` updates both through `look`, as long as the
 * selection is in the area. `edit` restores them if the selection has gone elsewhere, runs the
 * change, looks again and reports the new text.
 */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { hasSameContent } from "../../core/rules/fingerprint";
import { getSelectedRange, selectRange, setCaretToEnd } from "./caret";
import { plainTypingStyle, readTypingStyle, resumeTypingStyle } from "./textCommands";

/**
 * Knows where somebody is in the text and how the next letter will look, and goes on from there after a menu, a form or a
 * dialog has had the focus.
 */
export function useTextEditing(area: RefObject<HTMLElement | null>, report: () => void) {
  const [style, setStyle] = useState(plainTypingStyle);
  const place = useRef<Range>(undefined);

  const look = () => {
    const range = area.current && getSelectedRange(area.current);
    // A selection elsewhere leaves the remembered place as it is, so that `edit` can return to it.
    if (!range) return;
    // The selection's own range may move along with it, so a copy is kept.
    place.current = range.cloneRange();
    const current = readTypingStyle();
    // Returning the known object lets React skip the render when the caret moves without a change
    // of style.
    setStyle((known) => (hasSameContent(known, current) ? known : current));
  };
  // The listener is registered once, yet calls the `look` of the latest render.
  const followSelection = useEffectEvent(look);
  useEffect(() => {
    const listen = () => followSelection();
    document.addEventListener("selectionchange", listen);
    return () => document.removeEventListener("selectionchange", listen);
  }, []);

  const edit = (change: (element: HTMLElement) => void) => {
    const element = area.current;
    if (!element) return;
    // Has to be read before `focus`, which may itself put a caret in the area.
    const isThere = getSelectedRange(element) !== undefined;
    element.focus({ preventScroll: true });
    if (!isThere && place.current) {
      selectRange(place.current);
      // Setting the caret makes the browser forget the style chosen for the next letter. With
      // letters selected, the same commands would format those instead.
      if (place.current.collapsed) resumeTypingStyle(style);
    } else if (!isThere) setCaretToEnd(element);
    change(element);
    look();
    report();
  };
  // The text comes from the remembered range, so it can still be read while a dialog has the
  // focus.
  return { style, edit, getSelectedText: () => place.current?.toString().trim() ?? "" };
}
