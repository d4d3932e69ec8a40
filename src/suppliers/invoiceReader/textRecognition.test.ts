/*
 * Drives the recogniser with an engine whose answers are prepared, so that each test decides what
 * a reading returns and can count the readings. The factory hands over that engine, and `dispose`
 * is expected to end it. The last test goes past the recogniser and gives boxed words straight to
 * `tesseractResultToPage`.
 */
import { expect, type Mock, test, vi } from "vitest";
import type { OcrWorker, RecognisedText } from "../../core/documents/ocrEngine";
import { createInvoiceOcrRecognizer, tesseractResultToPage } from "./textRecognition";

const CLEAR = `Distribuidora El Roble S.A.S.
NIT: 900.482.117-3
FACTURA ELECTRÓNICA DE VENTA No. FEV2481
Fecha de emisión: 2026-03-14
CAF-500 Café molido 12 18.500 222.000
PAN-110 Panela redonda 24 4.200 100.800
Cantidad Producto Precio
Subtotal: 322.800
IVA: 61.332
Total: 384.132`;
const UNCLEAR = "NlT 9oo.482 Panela 24 4.2o0 1O0.80";

/**
 * The confidence is the same for every text, so it can't be what makes one reading better than
 * another.
 */
const asResult = (text: string): RecognisedText => ({ text, confidence: 93, blocks: [] });

/** Returns an engine that gives these texts one after the other, and fails for an undefined one. */
function engineThatReads(...texts: (string | undefined)[]) {
  // All calls share this iterator. Once it is used up it gives undefined, so a reading beyond the
  // prepared texts fails too.
  const waiting = texts.values();
  const recognize = vi.fn(async () => {
    const text = waiting.next().value;
    // The running call is already counted, so the first failure is `failure 1`.
    if (text === undefined) throw new Error(`failure ${recognize.mock.calls.length}`);
    return asResult(text);
  }) as Mock<OcrWorker["recognize"]>;
  return { recognize, terminate: vi.fn() };
}

const firstRow = (text: string) => text.split("\n")[0];

test.each([
  { case: "A clear picture is read once", texts: [CLEAR], read: CLEAR },
  { case: "A doubtful one is read again, and the better reading stays", texts: [UNCLEAR, CLEAR], read: CLEAR },
  { case: "The first reading stays when the second is no better", texts: [UNCLEAR, ""], read: UNCLEAR },
  { case: "Where the first finds nothing, the second may", texts: ["", CLEAR], read: CLEAR },
  { case: "Where the first fails, the second may not", texts: [undefined, CLEAR], read: CLEAR },
  { case: "A blank page is no failure", texts: ["", " \n"], read: undefined },
])("$case", async ({ texts, read }) => {
  const engine = engineThatReads(...texts);
  const recognizer = createInvoiceOcrRecognizer({ workerFactory: async () => engine });
  const page = await recognizer.recognize(new Blob(), 3);
  expect(page.pageNumber).toBe(3);
  // For a blank page both sides are undefined, since there is no first item.
  expect(page.items[0]?.text).toBe(read && firstRow(read));
  expect(engine.recognize).toHaveBeenCalledTimes(texts.length);
});

test("when both readings fail, the first one says why, and the engine ends with the reading", async () => {
  const engine = engineThatReads();
  const recognizer = createInvoiceOcrRecognizer({ workerFactory: async () => engine });
  await expect(recognizer.recognize(new Blob(), 1)).rejects.toThrow("failure 1");
  recognizer.dispose();
  // `dispose` isn't awaited, so the engine may end a little later.
  await vi.waitFor(() => expect(engine.terminate).toHaveBeenCalled());
});

test("dashes that the engine takes for letters are left out", () => {
  const bbox = { x0: 10, y0: 20, x1: 50, y1: 32 };
  const words = [
    { text: "Leche", confidence: 92, bbox },
    { text: "oe...Zo];", confidence: 14, bbox },
  ];
  const lines = [{ words }];
  const { items } = tesseractResultToPage({ ...asResult(""), blocks: [{ paragraphs: [{ lines }] }] }, 1);
  // Both words have the same box, so only the text or the confidence of 14 can exclude the second.
  // The width is 50 - 10 = 40.
  expect(items).toEqual([
    { text: "Leche", confidence: 0.92, rowKey: "tesseract-0-0-0", x: 10, y: 20, width: 40, height: 12 },
  ]);
});
