import type { PdfTextPiece } from "../../core/documents/pdfTextPiece";
import { isPriceLine } from "./catalogPrice";
import { groupPdfTextRows, splitOcrLines } from "./textLines";

/** In heights of a letter. The lines of a paragraph are closer to each other, and so are the words of a line. */
const BAND_GAP = 1.2;
const COLUMN_GAP = 1;

/**
 * A page's lines in the order in which people read them. Catalogs set their products side by side, so that a line across
 * the page belongs to several: they are read card by card and column by column.
 */
export function listPdfLines(pieces: readonly PdfTextPiece[]): string[] {
  return splitBands(pieces).flatMap(splitColumns).flatMap(groupPdfTextRows);
}

const getLeft = ({ transform }: PdfTextPiece) => transform[4] ?? 0;
const getBase = ({ transform }: PdfTextPiece) => transform[5] ?? 0;

/** From top to bottom, apart wherever there is a picture or a wide gap across the page. */
function splitBands(pieces: readonly PdfTextPiece[]): PdfTextPiece[][] {
  const downwards = pieces.toSorted((one, other) => getBase(other) - getBase(one));
  return splitAt(downwards, (piece, previous) => {
    const gap = getBase(previous) - getBase(piece) - piece.height;
    return gap > BAND_GAP * Math.max(piece.height, previous.height);
  });
}

/** From left to right. What has no prices or names of its own belongs to its neighbour, as the columns of a table do. */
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

/** Whether there is at least one other line for each price. */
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
