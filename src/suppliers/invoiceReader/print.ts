import type { OcrItem } from "./textPage";

/** Print without a gap: a heading, a cell, or all values of a column. */
export interface Print {
  left: number;
  right: number;
  items: OcrItem[];
}

/** From left to right, with what stands close enough to belong together. */
export function joinPrint(items: readonly OcrItem[], widestGap: number): Print[] {
  const prints: Print[] = [];
  // A bar is the table's own line.
  for (const item of items.filter(({ text }) => text !== "|").toSorted((one, other) => one.x - other.x)) {
    const last = prints.at(-1);
    const right = item.x + item.width;
    if (last && item.x - last.right <= (isRate(last, item) ? 2 : 1) * widestGap) {
      last.right = Math.max(last.right, right);
      last.items.push(item);
    } else prints.push({ left: item.x, right, items: [item] });
  }
  return prints;
}

/** "Dcto %" and "10 %" are one, also in print whose blanks are as wide as a letter. */
function isRate(print: Print, next: OcrItem): boolean {
  return next.text === "%" || print.items.every(({ text }) => text === "%");
}

export function mergeOverlaps(prints: readonly Print[]): Print[] {
  const merged: Print[] = [];
  for (const print of prints.toSorted((one, other) => one.left - other.left)) {
    const last = merged.at(-1);
    if (last && print.left < last.right) {
      last.right = Math.max(last.right, print.right);
      last.items.push(...print.items);
    } else merged.push({ ...print, items: [...print.items] });
  }
  return merged;
}

/**
 * How wide a letter usually is. Gaps are judged by it, since readers disagree about its height. Stains and lines that pass
 * for letters are of any width, and change nothing in the middle of all.
 */
export function measureLetter(items: readonly OcrItem[]): number {
  const widths = items.map(({ width, text }) => width / text.length).sort((one, other) => one - other);
  return widths[Math.floor(widths.length / 2)] || 1;
}

/** Nothing but a number, with what may stand around it. */
export function isNumber({ text }: OcrItem): boolean {
  return /^[$|[{\s-]*\d[\d.,]*[%|\])}\s]*$/.test(text);
}
