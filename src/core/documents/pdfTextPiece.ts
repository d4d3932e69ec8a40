/**
 * A piece of a page's text. The last two numbers of its transform are its place, counted from the lower left of the page as
 * it is shown. What runs up or down a margin belongs to no row: it stands below the page.
 */
export interface PdfTextPiece {
  str: string;
  transform: readonly number[];
  width: number;
  height: number;
}

/** PDFs tear words where two letters share one sign: "fi" and "ltro" touch, and are a "filtro". */
export function joinTornWords(pieces: readonly PdfTextPiece[]): PdfTextPiece[] {
  const words: PdfTextPiece[] = [];
  for (const piece of pieces) {
    const last = words.at(-1);
    if (last && isTorn(last, piece)) {
      const width = (piece.transform[4] ?? 0) + piece.width - (last.transform[4] ?? 0);
      words.splice(-1, 1, { ...last, str: `${last.str}${piece.str}`, width });
    } else words.push(piece);
  }
  return words;
}

function isTorn(one: PdfTextPiece, next: PdfTextPiece): boolean {
  const [x = 0, y] = one.transform.slice(4);
  const [nextX = 0, nextY] = next.transform.slice(4);
  const isOneRow = y === nextY && one.height === next.height;
  const touches = Math.abs(nextX - x - one.width) < 0.05 * one.height;
  return isOneRow && touches && /\p{L}$/u.test(one.str) && /^\p{L}/u.test(next.str);
}
