import type { OcrEngineResult, OcrWord, RecognisableImage, RecognisedText } from "../../core/documents/ocrEngine";
import type { PdfTextPiece } from "../../core/documents/pdfTextPiece";
import { listPdfLines } from "./pdfColumns";

/** The text in a picture, with the engine's confidence from 0 to 100. */
export type OcrReading = Pick<RecognisedText, "text" | "confidence">;

interface TextReader {
  recognize(image: RecognisableImage, segmentation: "scattered"): Promise<RecognisedText>;
}

/**
 * Reads the text of a menu. Prices are far from their names, and the engine misses many of them unless it looks for
 * scattered text. It then recognises no lines, so each piece of text is placed by its position, like those of a PDF.
 */
export async function readMenuPicture(reader: TextReader, picture: HTMLCanvasElement): Promise<OcrReading> {
  const { text, confidence, blocks } = await reader.recognize(picture, "scattered");
  const lines = listOcrLines({ blocks });
  return { text: lines.length > 0 ? lines.join("\n") : text, confidence };
}

/** The height of the letters on a usual PDF page. */
const LETTER_HEIGHT = 10;
/** The engine takes the lines of tables and the edges of pictures for these characters. */
const RULES = /^[|[\]{}—–_=~-]+|[|[\]{}—–_=~-]+$/g;
/** The engine takes the dots between a name and its price for a word that is longer than any real one. */
const DOTS = /^\p{L}{30,}$/u;

export function listOcrLines({ blocks }: Pick<OcrEngineResult, "blocks">): string[] {
  const paragraphs = (blocks ?? []).flatMap((block) => block.paragraphs);
  const pieces = paragraphs.flatMap(({ lines }) => lines).flatMap(({ words }) => placeWords(words));
  const heights = pieces.map(({ height }) => height).sort((one, other) => one - other);
  const scale = LETTER_HEIGHT / (heights[Math.floor(heights.length / 2)] || LETTER_HEIGHT);
  return listPdfLines(
    pieces.map(({ str, transform, width, height }) => ({
      str,
      width: scale * width,
      height: scale * height,
      transform: transform.map((number) => scale * number),
    })),
  );
}

function placeWords(words: readonly OcrWord[]): PdfTextPiece[] {
  const cleaned = words.map((word) => ({ ...word, text: word.text.replace(RULES, "") }));
  const printed = cleaned.filter(({ text }) => text && !DOTS.test(text));
  if (printed.length === 0) return [];
  const left = Math.min(...printed.map(({ bbox }) => bbox.x0));
  const right = Math.max(...printed.map(({ bbox }) => bbox.x1));
  const top = Math.min(...printed.map(({ bbox }) => bbox.y0));
  // Words with a "g" or a "$" reach below the line, so the words without them show where it is.
  const base = Math.min(...printed.map(({ bbox }) => bbox.y1));
  const str = printed.map(({ text }) => text).join(" ");
  return [{ str, transform: [1, 0, 0, 1, left, -base], width: right - left, height: base - top }];
}
