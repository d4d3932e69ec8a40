import type { PdfTextPiece } from "../../core/documents/pdfTextPiece";
import { isPriceLine } from "./catalogPrice";
import { groupPdfTextRows, splitOcrLines } from "./textLines";

/**
 * The gaps that separate two parts of a page, in heights of a letter. The lines of a paragraph and the words of a line
 * are closer together.
 */
const BAND_GAP = 1.2;
const COLUMN_GAP = 1;

/**
 * Lists a page's lines in the order in which people read them. Catalogs place their products side by side, so a line
 * across the page can belong to several. Therefore the page is read card by card and column by column.
 */
export function listPdfLines(pieces: readonly PdfTextPiece[]): string[] {
  return splitBands(pieces).flatMap(splitColumns).flatMap(groupPdfTextRows);
}

const getLeft = ({ transform }: PdfTextPiece) => transform[4] ?? 0;
const getBase = ({ transform }: PdfTextPiece) => transform[5] ?? 0;

/** Splits the page from top to bottom, wherever there is a picture or a wide gap across it. */
function splitBands(pieces: readonly PdfTextPiece[]): PdfTextPiece[][] {
  const downwards = pieces.toSorted((one, other) => getBase(other) - getBase(one));
  return splitAt(downwards, (piece, previous) => {
    const gap = getBase(previous) - getBase(piece) - piece.height;
    return gap > BAND_GAP * Math.max(piece.height, previous.height);
  });
}

/**
 * Splits a band from left to right. A column without prices or names of its own belongs to its neighbour, as in a
 * table.
 */
function splitColumns(band: readonly PdfTextPiece[]): PdfTextPiece[][] {
  const rightwards = band.toSorted((one, other) => getLeft(one) - getLeft(other));
  let right = Number.NEGATIVE_INFINITY;
  const columns = splitAt(rightwards, (piece, previous) => {
    right = Math.max(right, getLeft(previous) + previous.width);
    return getLeft(piece) - right > COLUMN_GAP * piece.height;
  });
  const complete: PdfTextPiece[][] = [];
  let open: PdfTextPiece[] = [];
  for (const column of columns) {
    open.push(...column);
    if (!hasNamedPrices(open)) continue;
    complete.push(open);
    open = [];
  }
  const last = complete.at(-1);
  if (!last) return [open];
  last.push(...open);
  return complete;
}

/** Returns whether there is at least one other line for each price. */
function hasNamedPrices(pieces: readonly PdfTextPiece[]): boolean {
  const lines = splitOcrLines(groupPdfTextRows(pieces));
  const prices = lines.filter(isPriceLine).length;
  return prices > 0 && 2 * prices <= lines.length;
}

function splitAt<Item>(items: readonly Item[], isNext: (item: Item, previous: Item) => boolean): Item[][] {
  const groups: Item[][] = [];
  let previous: Item | undefined;
  for (const item of items) {
    if (!previous || isNext(item, previous)) groups.push([]);
    groups.at(-1)?.push(item);
    previous = item;
  }
  return groups;
}
