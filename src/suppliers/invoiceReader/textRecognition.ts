import {
  createTextReader,
  type OcrWorker,
  type RecognisableImage,
  type RecognisedText,
  startTesseract,
} from "../../core/documents/ocrEngine";
import { buildInvoiceDraftFromPages } from "./draftFromPages";
import { scoreInvoiceDraft } from "./draftScore";
import type { ReadingOptions } from "./invoiceAnalyzer";
import { ocrGoodEnoughScore } from "./limits";
import { flattenTesseractWords, invoiceOcrAssets, listPlainRows } from "./ocrAdapters";
import { prepareSecondPassImage } from "./secondPassImage";
import type { OcrPage } from "./textPage";
import { scoreOcrText } from "./textScore";

export interface InvoiceOcrRecognizer {
  recognize(image: RecognisableImage, pageNumber: number): Promise<OcrPage>;
  dispose(): void;
}

interface RecognizerOptions extends Pick<ReadingOptions, "onProgress"> {
  assets?: typeof invoiceOcrAssets;
  workerFactory?: () => Promise<OcrWorker>;
}

/** The result of one reading of a picture. */
interface Pass {
  page: OcrPage;
  textScore: number;
  draftScore: number;
  isGoodEnough: boolean;
}

/** Creates a reader for the text of pictures. One engine serves all of them, and starts with the first. */
export function createInvoiceOcrRecognizer({
  assets = invoiceOcrAssets,
  onProgress = () => {},
  workerFactory = () => startTesseract((progress) => onProgress({ phase: "ocr", progress }), assets),
}: RecognizerOptions): InvoiceOcrRecognizer {
  const reader = createTextReader(workerFactory);
  return {
    async recognize(image, pageNumber) {
      onProgress({ phase: "ocr", label: "Reconociendo texto con máxima nitidez" });
      const firstText = await settle(reader.recognize(image, "columns"));
      const first = "value" in firstText ? await assessPass(firstText.value, pageNumber) : null;
      if (first?.isGoodEnough) return first.page;

      onProgress({ phase: "preprocess", label: "Corrigiendo sombras y contraste para una segunda lectura" });
      const corrected = await prepareSecondPassImage(image).catch(() => image);
      onProgress({ phase: "ocr", label: "Verificando detalles difíciles de la factura" });
      const secondText = await settle(reader.recognize(corrected, "scattered"));
      const second = "value" in secondText ? await assessPass(secondText.value, pageNumber) : null;

      const best = chooseBetter(first, second);
      if (best) return best.page;
      throw "error" in firstText ? firstText.error : new Error("No se pudo reconocer el texto de la factura.");
    },
    dispose: reader.dispose,
  };
}

type Settled<Value> = { value: Value } | { error: unknown };

const settle = <Value>(work: Promise<Value>): Promise<Settled<Value>> =>
  work.then(
    (value) => ({ value }),
    (error: unknown) => ({ error }),
  );

/** Returns the better reading. When both are equal the first one is used, because it read the original picture. */
function chooseBetter(first: Pass | null, second: Pass | null): Pass | null {
  if (!first || !second) return first ?? second;
  const isBetter =
    second.draftScore > first.draftScore ||
    (second.draftScore === first.draftScore && second.textScore > first.textScore);
  return isBetter ? second : first;
}

async function assessPass(text: RecognisedText, pageNumber: number): Promise<Pass> {
  const page = tesseractResultToPage(text, pageNumber);
  const textScore = scoreOcrText(text.text);
  // The back of a sheet may be blank. That is no failure, but such a page doesn't count as well read either.
  if (page.items.length === 0) return { page, textScore, draftScore: scoreInvoiceDraft(null), isGoodEnough: false };
  const draft = await buildInvoiceDraftFromPages({ pages: [page], textMode: "ocr", sourceKind: "pwa-tesseract" });
  const isGoodEnough = textScore >= ocrGoodEnoughScore && draft.confidence >= 0.8;
  return { page, textScore, draftScore: scoreInvoiceDraft(draft), isGoodEnough };
}

/**
 * Texts with a lower confidence are dropped. They are rows of dashes or the edge of the sheet, which would be read as a
 * product's name.
 */
const LEAST_CONFIDENCE = 0.25;

export function tesseractResultToPage(result: RecognisedText, pageNumber: number): OcrPage {
  const words = flattenTesseractWords(result);
  if (words.length === 0) {
    const rows = listPlainRows({ text: result.text, confidence: result.confidence / 100 });
    return { pageNumber, items: rows, yTolerance: 5 };
  }
  const items = words.map(({ text, confidence, rowKey, bbox: { x0, y0, x1, y1 } }) => ({
    text,
    rowKey,
    confidence: confidence / 100,
    x: x0,
    y: y0,
    width: Math.max(0, x1 - x0),
    height: Math.max(0, y1 - y0),
  }));
  return {
    pageNumber,
    items: items.filter(({ text, confidence }) => text.trim() && confidence >= LEAST_CONFIDENCE),
    yTolerance: 8,
  };
}
