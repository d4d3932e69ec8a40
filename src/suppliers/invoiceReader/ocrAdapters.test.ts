/*
 * Checks the common form into which recognised text is brought, whichever engine read it. Small
 * hand-made results of both engines go in, and the tests compare text, place, confidence and row
 * key. The samples leave out values on purpose, so that each fallback shows in the expected items.
 */
import { expect, test } from "vitest";
import { flattenTesseractWords, nativeScanToOcrPages } from "./ocrAdapters";
import { normalizeOcrItem, unionOcrBounds } from "./textPage";

test("a piece of text has a place and a confidence, whoever read it", () => {
  // The missing x and width and the negative height become 0, the missing confidence becomes 0.9,
  // and the page is the second argument.
  const item = normalizeOcrItem({ str: " Café \n molido ", y: 4, height: -2, lineKey: "fila 1" }, 2);
  expect(item).toEqual({
    text: "Café molido",
    x: 0,
    y: 4,
    width: 0,
    height: 0,
    confidence: 0.9,
    page: 2,
    rowKey: "fila 1",
  });
  const other = { ...item, x: -5, width: 10, y: 1, height: 2 };
  // Across, the boxes reach from -5 to 5, which is 10 wide. Down, they reach from 1 to 4, since
  // the first item stands at 4 without a height, which makes 3.
  expect(unionOcrBounds([item, other])).toEqual({ x: -5, y: 1, width: 10, height: 3 });
  expect(unionOcrBounds([])).toBeNull();
});

const bbox = { x0: 0, y0: 0, x1: 1, y1: 1 };
const word = (text: string) => ({ text, confidence: 90, bbox });

test("the words of a photo know the line that they stand in", () => {
  const line = (...texts: string[]) => ({ words: texts.map(word) });
  // The empty first block still counts, so the keys start with block 1. The loose word "no" is
  // ignored because the blocks gave words.
  const blocks = [{ paragraphs: [] }, { paragraphs: [{ lines: [line("Total"), line("5.000", "COP")] }] }];
  expect(flattenTesseractWords({ blocks, words: [word("no")] }).map(({ text, rowKey }) => [text, rowKey])).toEqual([
    ["Total", "tesseract-1-0-0"],
    ["5.000", "tesseract-1-0-1"],
    ["COP", "tesseract-1-0-1"],
  ]);
  expect(flattenTesseractWords({ blocks: null, words: [word("Total")] })).toEqual([word("Total")]);
});

test("the scanner's pages give their words, else their lines, else their text", () => {
  const box = { left: 10, top: 20, right: 50, bottom: 32 };
  const page = { uri: "", imageUri: "" };
  const elements = [
    { text: " Total ", box },
    { text: "5.000", confidence: 0.5, box: { left: 60, top: 20, width: 30, height: 12 } },
  ];
  // "Total" takes its line's 0.8, "5.000" keeps its own 0.5, and "Gracias" falls back on the
  // page's 0.7. The blank line is dropped.
  const lines = [{ confidence: 0.8, elements }, { text: "Gracias", box }, { text: " " }];
  const pages = [
    { ...page, confidence: 0.7, blocks: [{ lines }] },
    { ...page, text: "Factura\n\n FE-1 " },
    ...Array.from({ length: 9 }, () => page),
  ];
  const [first, second, ...others] = nativeScanToOcrPages({ pages });
  expect(first).toEqual({
    pageNumber: 1,
    yTolerance: 8,
    items: [
      { text: "Total", x: 10, y: 20, width: 40, height: 12, confidence: 0.8, rowKey: "mlkit-0-0" },
      { text: "5.000", x: 60, y: 20, width: 30, height: 12, confidence: 0.5, rowKey: "mlkit-0-0" },
      { text: "Gracias", x: 10, y: 20, width: 40, height: 12, confidence: 0.7, rowKey: "mlkit-0-1" },
    ],
  });
  // The blank row is removed before the rows are placed, so "FE-1" stands at 24 and not at 48.
  expect(second?.items).toMatchObject([
    { text: "Factura", y: 0, height: 18, confidence: 0 },
    { text: "FE-1", y: 24 },
  ]);
  // Eleven pages went in and ten came out: the two named above and these eight.
  expect(others).toHaveLength(8);
});
