import type { RawOcrItem } from "../invoiceReader/textPage";

const LETTER = { width: 6, height: 10 };
const ROW_HEIGHT = 16;

interface Printing {
  /** A PDF's pieces end at two blanks, a photo's at each. */
  pieces?: "cells" | "words";
  /** How much each letter stands lower than the one before, on a sheet that lay askew. */
  slope?: number;
  confidence?: number;
}

/** What a reader finds on a page that looks like this text. */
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
