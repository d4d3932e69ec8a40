/*
 * Checks the order in which text placed on a page is read, for PDF pieces and for words recognised
 * in a photo. Both kinds end in `listPdfLines`, which the photo reaches through `listOcrLines`
 * after cleaning and scaling. The positions decide the results, so moving a piece can change which
 * gaps split the page.
 */
import { expect, test } from "vitest";
import { listOcrLines } from "./ocrLines";
import { listPdfLines } from "./pdfColumns";

/** Each text with its distance from the left and from the top, in letters of ten units. */
type Sheet = [text: string, left: number, top: number][];

/**
 * Heights in a PDF grow upwards, so the distance from the top is subtracted from 800.
 */
const print = (sheet: Sheet) =>
  sheet.map(([str, left, top]) => ({
    str,
    width: 6 * str.length,
    height: 10,
    transform: [10, 0, 0, 10, left, 800 - top],
  }));

// The table's columns are over 10 units apart, as the cards are, but codes or names without prices
// stay open until the price column joins them. In the last sheet "Jugo" and "Agua" are complete
// with their prices, so "Sopa" starts a new column.
test.each<{ page: string; sheet: Sheet; lines: string[] }>([
  {
    page: "Cards are read one after another",
    sheet: [
      ...([
        ["Ropa de verano para toda la familia", 0, 0],
        ["Camisa", 0, 100],
        ["Falda", 150, 100],
      ] satisfies Sheet),
      ...([
        ["$ 80.000", 0, 112],
        ["$ 60.000", 150, 112],
        ["Lino", 0, 124],
        ["Saco", 0, 300],
        ["$ 9.000", 0, 312],
      ] satisfies Sheet),
    ],
    lines: [
      "Ropa de verano para toda la familia",
      "Camisa",
      "$ 80.000",
      "Lino",
      "Falda",
      "$ 60.000",
      "Saco",
      "$ 9.000",
    ],
  },
  {
    page: "A table's columns belong together",
    sheet: [
      ["R-1", 0, 0],
      ["Arroz", 60, 0],
      ["$ 3.000", 200, 0],
      ["R-2", 0, 12],
      ["Panela", 60, 12],
      ["$ 4.000", 200, 12],
    ],
    lines: ["R-1 Arroz $ 3.000", "R-2 Panela $ 4.000"],
  },
  {
    page: "Two columns of dishes are read in turn, also without currency signs",
    sheet: [
      ["Jugo", 0, 0],
      ["6.000", 90, 0],
      ["Sopa", 200, 0],
      ["9.000", 300, 0],
      ["Agua", 0, 12],
      ["3.000", 90, 12],
    ],
    lines: ["Jugo 6.000", "Agua 3.000", "Sopa 9.000"],
  },
])("$page", ({ sheet, lines }) => expect(listPdfLines(print(sheet))).toEqual(lines));

test("in a photo a price stands beside its name, whatever the dots between them pass for", () => {
  const read = (text: string, x0: number, y0: number, y1: number) => ({
    words: [{ text, confidence: 90, bbox: { x0, x1: x0 + 30 * text.length, y0, y1 } }],
  });
  // The median height is 40, so everything shrinks to a quarter. The bases of "Jugo" and its
  // price, 60 and 52, end up 2 apart and share a row. The bar becomes empty without its rule
  // character, and the 32 letters in a row pass for dots.
  const lines = [
    read("Sopa", 0, 100, 140),
    read("|", 700, 0, 300),
    read("Jugo", 0, 10, 60),
    read("eobecoccaocorancarcooccaceccaooo", 150, 40, 50),
    read("$6.000]", 900, 12, 52),
  ];
  expect(listOcrLines({ blocks: [{ paragraphs: [{ lines }] }] })).toEqual(["Jugo $6.000", "Sopa"]);
});
