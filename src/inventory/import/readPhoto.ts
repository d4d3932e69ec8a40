/*
 * Turns a photo of a menu into products to review. The photo is scaled and judged, then read from
 * a grey version with more contrast, and a weak score leads to a second reading in the original
 * colours. The better text is split into lines and parsed like a one-page catalog. The photo's
 * quality and the engine's confidence then decide how far the products are trusted, or which
 * message is shown if there are none.
 */
import { createTextReader, startTesseract } from "../../core/documents/ocrEngine";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import type { CatalogImportProgress, CatalogImportResult } from "./importResult";
import { collapseText } from "./importText";
import { type OcrReading, readMenuPicture } from "./ocrLines";
import { buildReviewItemsFromPages } from "./parseCatalogText";
import {
  assessPhotoReadability,
  LONGEST_READ_SIDE,
  measurePhotoStatistics,
  type PhotoReadability,
  preparePhotoCanvas,
} from "./photoReadability";
import { splitOcrLines } from "./textLines";

const MAX_BYTES = 18 * 1_024 * 1_024;
const ACCEPTED_TYPE = /^image\/(jpe?g|png|webp)$/i;
/** A reading with a lower score is compared with one of the photo in its own colours. */
const GOOD_SCORE = 70;

/** Reads a photographed menu or price list on the device. */
export async function importCatalogPhoto(
  file: File,
  onProgress: (progress: CatalogImportProgress) => void = () => {},
): Promise<CatalogImportResult> {
  // The cheap checks come first, so a refused file is never decoded and no text reader is created
  // for it.
  if (!ACCEPTED_TYPE.test(file.type)) throw new Error(NO_PHOTO);
  if (file.size > MAX_BYTES) throw new Error("La foto supera el limite seguro de 18 MB.");
  if (typeof createImageBitmap !== "function") throw new Error("Este dispositivo no permite analizar fotos de menu.");
  const report = (current: number, label: string) => onProgress({ current, total: 1, label });

  report(0.08, "Revisando nitidez, luz y reflejos...");
  // A file can have an accepted type and still not be decodable. The person then gets the same
  // message as for a wrong type, and the real error stays available as the cause.
  const photo = await readScaledPhoto(file, LONGEST_READ_SIDE).catch((cause: unknown) => {
    throw new Error(NO_PHOTO, { cause });
  });
  let isFirstReading = true;
  // The callback looks at the flag whenever progress arrives, so clearing it later silences the
  // second reading. The first one moves the bar from 0.18 to 0.73 as the fraction goes from 0 to
  // 1.
  const reader = createTextReader(() =>
    startTesseract((fraction) => {
      // The second reading must not send the progress bar back to its beginning.
      if (isFirstReading) report(0.18 + 0.55 * fraction, "Haciendo legible la foto y reconociendo el menu...");
    }),
  );
  try {
    const readability = assessPhotoReadability(measurePhotoStatistics(photo));
    const contrastBoost = readability.needsEnhancement ? 1.48 : 1.22;
    const enhanced = await readMenuPicture(reader, preparePhotoCanvas(photo, { grey: true, contrastBoost }));
    let original: OcrReading | undefined;
    // With a confidence of 60 and 64 characters the score is 60 + 8 = 68, so the photo is read
    // again. With a confidence of 66 it is 74, and the second reading is saved.
    if (scoreOcrReading(enhanced) < GOOD_SCORE) {
      isFirstReading = false;
      report(0.78, "Verificando la lectura contra la foto original...");
      original = await readMenuPicture(reader, preparePhotoCanvas(photo));
    }
    report(0.94, "Separando platos, precios y descripciones...");
    return buildPhotoResult(file.name || "Foto de menu", readability, enhanced, original);
  } finally {
    // Both are released on failure too. The photo can't be closed earlier, because the second
    // canvas is drawn from it.
    photo.close();
    reader.dispose();
  }
}

/** Scores a reading. Much text and a confident engine give a high score. */
export function scoreOcrReading({ text, confidence }: OcrReading): number {
  // The text's share is capped at 35, reached with 280 characters. Long gibberish therefore can't
  // reach a good score of 70 without a confidence of at least 35.
  return Math.max(0, confidence) + Math.min(35, collapseText(text).length / 8);
}

/** Builds the result from the better of the two readings. */
export function buildPhotoResult(
  title: string,
  { level, likelyUnreadable }: PhotoReadability,
  enhancedReading: OcrReading,
  originalReading?: OcrReading,
): CatalogImportResult {
  // A tie goes to the enhanced reading. Keeping the missing-reading check in this constant also
  // lets TypeScript know that `originalReading` exists in the other branch below.
  const enhanced = !originalReading || scoreOcrReading(enhancedReading) >= scoreOcrReading(originalReading);
  const { text, confidence } = enhanced ? enhancedReading : originalReading;
  const lines = splitOcrLines(text.split("\n"));
  const result = buildReviewItemsFromPages([{ pageNumber: 1, lines, images: [] }], title);
  const source = { type: "image", title, readability: level };
  if (result.products.length === 0) {
    // Few letters or low confidence blame the photo only if it was judged unreadable as well.
    // Otherwise the person is told that it was read but no dishes were separated.
    const isWeak = confidence < 34 || collapseText(text).length < 24;
    return { ...result, source, message: likelyUnreadable && isWeak ? ILLEGIBLE : NO_DISHES };
  }
  // Either cause is enough: a medium photo read with a confidence of 90 is doubtful, and so is a
  // sharp one read with 61.
  const isDoubtful = level !== "high" || confidence < 62;
  const evidence = isDoubtful ? CONFIRM : VERIFIED;
  // Trust is only ever lowered here. A good reading leaves the parser's confidence as it was, and
  // the new evidence goes after the parser's own.
  const products = result.products.map((product) => ({
    ...product,
    confidence: isDoubtful ? ("low" as const) : product.confidence,
    evidence: [...product.evidence, evidence],
  }));
  return { ...result, source: { ...source, enhanced }, products };
}

const NO_PHOTO = "Selecciona una foto JPG, PNG o WEBP.";
const ILLEGIBLE =
  "La foto no es legible. Por favor intenta nuevamente con una foto bien iluminada, legible y sin reflejos.";
const NO_DISHES =
  "La foto se pudo leer, pero no fue posible separar platos con nombre y precio. Intenta una toma frontal del menu completo o revisa que los precios sean visibles.";
const VERIFIED = {
  source: "image-ocr",
  detail: "Texto verificado en la foto del menu.",
  confidence: "medium",
} as const;
const CONFIRM = {
  source: "image-ocr",
  detail: "Foto mejorada localmente; confirma nombre y precio.",
  confidence: "low",
} as const;
