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
    if (last && item.x - last.right <= widestGap) {
      last.right = Math.max(last.right, right);
      last.items.push(item);
    } else prints.push({ left: item.x, right, items: [item] });
  }
  return prints;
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

/** Its usual width, by which gaps are judged: readers disagree about the height. */
export function measureLetter(items: readonly OcrItem[]): number {
  const letters = items.reduce((count, { text }) => count + text.length, 0);
  const width = items.reduce((sum, item) => sum + item.width, 0);
  return width / letters || 1;
}

/** Nothing but a number, with what may stand around it. */
export function isNumber({ text }: OcrItem): boolean {
  return /^[$|[{\s-]*\d[\d.,]*[%|\])}\s]*$/.test(text);
}
