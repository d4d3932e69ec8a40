import type { RawOcrItem } from "../invoiceReader/textPage";

const LETTER = { width: 6, height: 10 };
const ROW_HEIGHT = 16;

interface Printing {
  /** How the text is split. The pieces of a PDF end at two blanks, and those of a photo at each blank. */
  pieces?: "cells" | "words";
  /** How much lower each letter stands than the one before, for a sheet that was photographed at an angle. */
  slope?: number;
  confidence?: number;
}

/** Returns the pieces of text that a reader would find on a page with this text. */
export function printPage(
  text: string,
  { pieces = "cells", slope = 0, confidence = 0.98 }: Printing = {},
): RawOcrItem[] {
  const piece = pieces === "cells" ? /\S+(?: \S+)*/g : /\S+/g;
  return text.split("\n").flatMap((row, index) =>
    Array.from(row.matchAll(piece), (found) => ({
      text: found[0],
      x: found.index * LETTER.width,
      y: index * ROW_HEIGHT + found.index * slope,
      width: found[0].length * LETTER.width,
      height: LETTER.height,
      confidence,
    })),
  );
}
