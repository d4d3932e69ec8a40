import { escapeHtml } from "../../core/rules/escapeHtml";
import { normalizeRichTextFontSize, richTextFontSizeOptions } from "../../core/rules/richText/fonts";
import { CHECKLIST_CLASS } from "../../core/rules/richText/sanitizeRichText";
import { getCaretOffset, getSelectedRange, selectRange, setCaretOffset } from "./caret";

/**
 * Formats an editable text with the browser's own commands: they know its undo, and every on-screen keyboard. What is
 * chosen without a selection counts for the next letter:
 *
 *     "bold" at the caret ──> the browser remembers it ──> the next letter is bold
 *                                └─> the caret is set anew ──> forgotten, unless `resumeTypingStyle` brings it back
 */
const richTextFormatCommands = ["bold", "italic", "underline", "strikeThrough"] as const;
type FormatCommand = (typeof richTextFormatCommands)[number];

export function isFormatCommand(command: string): command is FormatCommand {
  return (richTextFormatCommands as readonly string[]).includes(command);
}

const alignmentCommands = ["justifyLeft", "justifyCenter", "justifyRight", "justifyFull"] as const;

export type TextCommand =
  | FormatCommand
  | (typeof alignmentCommands)[number]
  | "insertUnorderedList"
  | "checklist"
  | "insertOrderedList"
  | "removeFormat";

/** The style of the next typed letter, in the browser's own terms. */
export interface TypingStyle extends Record<FormatCommand, boolean> {
  foreColor: string;
  fontName: string;
  /** A size from 1 to 7. */
  fontSize: string;
}

export const plainTypingStyle: TypingStyle = {
  bold: false,
  italic: false,
  underline: false,
  strikeThrough: false,
  foreColor: "",
  fontName: "",
  fontSize: "",
};

export function readTypingStyle(): TypingStyle {
  const isOn = (command: FormatCommand) => document.queryCommandState(command);
  return {
    bold: isOn("bold"),
    italic: isOn("italic"),
    underline: isOn("underline"),
    strikeThrough: isOn("strikeThrough"),
    foreColor: document.queryCommandValue("foreColor"),
    fontName: document.queryCommandValue("fontName"),
    fontSize: readFontSize(),
  };
}

/** Brings back what was chosen for the next letter. */
export function resumeTypingStyle(style: TypingStyle): void {
  const current = readTypingStyle();
  for (const command of richTextFormatCommands) if (style[command] !== current[command]) run(command);
  for (const command of ["foreColor", "fontName", "fontSize"] as const) {
    if (style[command] && style[command] !== current[command]) run(command, style[command]);
  }
}

export function runTextCommand(area: HTMLElement, command: TextCommand): void {
  if (command === "removeFormat") clearFormat(document.getSelection());
  else if (command === "checklist") toggleList(area, true);
  else if (command === "insertUnorderedList") toggleList(area, false);
  else if (isFormatCommand(command)) run(command);
  else keepCaret(area, () => run(command));
}

export const setTextColor = (color: string) => run("foreColor", color);
export const setTextFont = (stack: string) => run("fontName", stack);

/** Several lines become several paragraphs. */
export const insertPlainText = (text: string) => run("insertText", text);

export function insertLink(href: string, text: string): void {
  run("insertHTML", `<a href="${escapeHtml(href)}">${escapeHtml(text)}</a>`);
  const link = document.getSelection()?.anchorNode?.parentElement?.closest("a");
  if (!link) return;
  // Firefox would go on writing in the link.
  const behind = document.createRange();
  behind.setStartAfter(link);
  selectRange(behind);
}

function run(command: string, value?: string): void {
  document.execCommand("styleWithCSS", false, "true");
  document.execCommand(command, false, value);
}

/**
 * Browsers have seven sizes of their own, written as a word or, in Firefox, as their number. The last six stand for ours,
 * until `writeSizesInPixels` names these in their place.
 */
const SIZE_WORDS = ["small", "medium", "large", "x-large", "xx-large", "xxx-large"];
const FIRST_SIZE = 2;
const LARGEST_SIZE = "34px";

export const setTextSize = (size: string) => run("fontSize", getBrowserSize(size));

/** The browser's name for a size; empty if it isn't one of ours. */
function getBrowserSize(size: string): string {
  const place = richTextFontSizeOptions.findIndex(({ value }) => value === size);
  return place < 0 ? "" : String(place + FIRST_SIZE);
}

export function writeSizesInPixels(area: HTMLElement): void {
  for (const element of area.querySelectorAll<HTMLElement>('[style*="font-size"], font[size]')) {
    const number = element.getAttribute("size");
    const place = number ? Number(number) - FIRST_SIZE : SIZE_WORDS.indexOf(element.style.fontSize);
    const size = richTextFontSizeOptions[place];
    if (size) element.style.fontSize = size.value;
    element.removeAttribute("size");
  }
}

export function getPixelSize({ fontSize }: TypingStyle): string {
  return richTextFontSizeOptions[Number(fontSize) - FIRST_SIZE]?.value ?? "";
}

/**
 * Our size for the browser's. For sizes in pixels, Chromium takes 34 for its sixth one, which is our 28, and Firefox
 * knows none.
 */
function readFontSize(): string {
  const { anchorNode } = document.getSelection() ?? {};
  const element = anchorNode instanceof Element ? anchorNode : anchorNode?.parentElement;
  const shown = element ? normalizeRichTextFontSize(getComputedStyle(element).fontSize) : "";
  const size = document.queryCommandValue("fontSize");
  return size && !(size === "6" && shown === LARGEST_SIZE) ? size : getBrowserSize(shown);
}

export const ZERO_WIDTH_SPACE = "\u200b";

/**
 * Removes the formatting. Without a selection it does so for what is typed next, by putting an invisible letter between
 * that and the formatted text.
 */
function clearFormat(selection: Selection | null): void {
  if (!selection?.isCollapsed) {
    run("removeFormat");
    return;
  }
  const alignment = alignmentCommands.find((command) => document.queryCommandState(command));
  run("insertText", ZERO_WIDTH_SPACE);
  selection.modify("extend", "backward", "character");
  run("removeFormat");
  selection.collapseToEnd();
  // The browser straightens the whole paragraph.
  if (alignment) run(alignment);
}

function toggleList(area: HTMLElement, isChecklist: boolean): void {
  const list = findList(area);
  if (list && list.classList.contains(CHECKLIST_CLASS) !== isChecklist) {
    list.classList.toggle(CHECKLIST_CLASS);
    return;
  }
  keepCaret(area, () => run("insertUnorderedList"));
  if (isChecklist) findList(area)?.classList.add(CHECKLIST_CLASS);
}

function findList(area: HTMLElement): Element | null {
  const place = getSelectedRange(area)?.startContainer;
  const element = place instanceof Element ? place : place?.parentElement;
  const list = element?.closest("ul, ol");
  return list?.localName === "ul" && area.contains(list) ? list : null;
}

/** Browsers lose the caret, and what was chosen for the next letter, when they rebuild a paragraph. */
function keepCaret(area: HTMLElement, change: () => void): void {
  const [offset, style] = [getCaretOffset(area), readTypingStyle()];
  change();
  if (!document.getSelection()?.isCollapsed) return;
  if (getCaretOffset(area) !== offset) setCaretOffset(area, offset);
  resumeTypingStyle(style);
}
