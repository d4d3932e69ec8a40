import type { OcrItem } from "./textPage";

/** Printed text without a gap: a heading, a cell, or all values of a column. */
export interface Print {
  left: number;
  right: number;
  items: OcrItem[];
}

/** Joins pieces of text that stand close together, from left to right. */
export function joinPrint(items: readonly OcrItem[], widestGap: number): Print[] {
  const prints: Print[] = [];
  // Bars are skipped, since they are the table's own lines.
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

/**
 * Returns true when one of the two is a percent sign. "Dcto %" and "10 %" belong together even if the blank between
 * them is as wide as a letter.
 */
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
 * Returns the usual width of a letter. Gaps are compared with it, because the readers disagree about the height. The
 * median is used, so that stains and lines that were read as letters don't matter.
 */
export function measureLetter(items: readonly OcrItem[]): number {
  const widths = items.map(({ width, text }) => width / text.length).sort((one, other) => one - other);
  return widths[Math.floor(widths.length / 2)] || 1;
}

/** Returns true for a number alone, with the signs that may stand around it. */
export function isNumber({ text }: OcrItem): boolean {
  return /^[$|[{\s-]*\d[\d.,]*[%|\])}\s]*$/.test(text);
}
