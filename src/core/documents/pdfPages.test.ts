/*
 * Checks that a text's place is given as the reader sees the page, whatever the page's turn, cut
 * or the text's direction. A fake page supplies the viewport and one text, and the expected place
 * is the last two numbers of the resulting transform.
 */
import type { PDFPageProxy } from "pdfjs-dist";
import { expect, test } from "vitest";
import { readPdfTextLayer } from "./pdfPages";

const UPRIGHT = { width: 600, height: 800, transform: [1, 0, 0, -1, 0, 800] };
const TURNED = { width: 800, height: 600, transform: [0, 1, 1, 0, 0, 0] };
/**
 * The cut shifts the origin: x is 60 - 20 = 40, and 830 - 730 = 100 from the top gives a height of
 * 700.
 */
const CUT_OUT = { width: 600, height: 800, transform: [1, 0, 0, -1, -20, 830] };

test.each([
  { text: "on an upright page", shown: UPRIGHT, transform: [9, 0, 0, 9, 40, 700], place: [40, 700] },
  {
    text: "on a page that is turned when it is shown",
    shown: TURNED,
    transform: [0, 9, -9, 0, 50, 40],
    place: [40, 550],
  },
  { text: "on a page with a part cut off", shown: CUT_OUT, transform: [9, 0, 0, 9, 60, 730], place: [40, 700] },
  { text: "that runs up the margin", shown: UPRIGHT, transform: [0, 9, -9, 0, 15, 300], place: [300, -15] },
  { text: "that runs down the margin", shown: UPRIGHT, transform: [0, -9, 9, 0, 585, 300], place: [500, -15] },
])("a text $text is found where somebody reads it", async ({ shown, transform, place }) => {
  const texts = { items: [{ str: "Total", transform, width: 25, height: 9 }] };
  // The empty blob ends at once, and `flush` then sends the only part before the stream closes.
  const parts = new Blob([]).stream().pipeThrough(new TransformStream({ flush: (stream) => stream.enqueue(texts) }));
  const page = { getViewport: () => shown, streamTextContent: () => parts } as unknown as PDFPageProxy;
  const [piece] = await readPdfTextLayer(page);
  expect(piece?.transform.slice(4)).toEqual(place);
});
