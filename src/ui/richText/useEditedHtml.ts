import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import { sanitizeAllowedHtml, sanitizeMarkup } from "../../core/rules/richText/sanitizeRichText";
import { getCaretOffset, setCaretOffset } from "./caret";
import { ZERO_WIDTH_SPACE } from "./textCommands";

const TYPING_PAUSE_MS = 240;

/**
 * Shows a stored text in an editable element, and reports what becomes of it. What the parent gives back of a report is
 * there already: it is never written again, so that the caret stays where somebody types.
 */
export function useEditedHtml(area: RefObject<HTMLElement | null>, value: string, onChange: (html: string) => void) {
  const known = useRef<string>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useLayoutEffect(() => {
    const element = area.current;
    if (!element || value === known.current) return;
    writeHtml(element, sanitizeAllowedHtml(value));
    known.current = readHtml(element);
  }, [area, value]);

  const report = () => {
    clearTimeout(timer.current);
    timer.current = undefined;
    const html = area.current ? readHtml(area.current) : known.current;
    if (html === undefined || html === known.current) return;
    known.current = html;
    onChange(html);
  };
  const latestReport = useRef(report);
  useLayoutEffect(() => {
    latestReport.current = report;
  });
  useEffect(() => {
    // On some phones, a tap on the save button leaves the focus in the text.
    const finish = () => timer.current !== undefined && latestReport.current();
    window.addEventListener("pointerdown", finish, { capture: true });
    return () => {
      window.removeEventListener("pointerdown", finish, { capture: true });
      clearTimeout(timer.current);
    };
  }, []);
  const reportSoon = () => {
    clearTimeout(timer.current);
    // Drawn at once: on a busy phone, a tap on the save button could come first, and save the text without its last words.
    timer.current = setTimeout(() => flushSync(() => latestReport.current()), TYPING_PAUSE_MS);
  };
  return { report, reportSoon };
}

function writeHtml(area: HTMLElement, html: string): void {
  const caret = area.matches(":focus") ? getCaretOffset(area) : undefined;
  area.innerHTML = html;
  if (caret !== undefined) setCaretOffset(area, caret);
}

function readHtml(area: HTMLElement): string {
  const copy = area.cloneNode(true) as HTMLElement;
  for (const paragraph of copy.querySelectorAll("p:has(p, div, ul, ol)")) {
    // Browsers build lists inside of paragraphs, where HTML allows none.
    const block = document.createElement("div");
    block.style.textAlign = (paragraph as HTMLElement).style.textAlign;
    block.append(...paragraph.childNodes);
    paragraph.replaceWith(block);
  }
  return sanitizeMarkup(copy.innerHTML.replaceAll(ZERO_WIDTH_SPACE, ""));
}
