/*
 * Checks that touching pieces of letters become one word, while a gap or a digit keeps pieces
 * apart.
 */
import { expect, test } from "vitest";
import { joinTornWords } from "./pdfTextPiece";

test("a word that its PDF tore is whole again", () => {
  const piece = (str: string, x: number) => ({
    str,
    width: 10 * str.length,
    height: 10,
    transform: [10, 0, 0, 10, x, 700],
  });
  // "Oil" ends at 30, short of 35; "fi" ends at 55, where "ltro" begins; "5" touches at 95 but is
  // no letter.
  const torn = [piece("Oil", 0), piece("fi", 35), piece("ltro", 55), piece("5", 95)];
  expect(joinTornWords(torn).map(({ str }) => str)).toEqual(["Oil", "filtro", "5"]);
});
