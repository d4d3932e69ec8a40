import type { PageViewport, PDFPageProxy } from "pdfjs-dist";
import { withTimeout } from "../runtime/timeLimits";
import { joinTornWords, type PdfTextPiece } from "./pdfTextPiece";
import { drawOnWhite } from "./whitePage";

const CANT_OPEN = "No fue posible abrir el PDF. Confirma que no esté dañado ni protegido con contraseña.";

/**
 * The limit for each thing asked of the reader, which also has to start its worker and unpack scanned pictures on old
 * phones.
 */
const STEP_LIMIT_MS = 30_000;
/** The limit for the text of one page. A full page takes a second or two, and a broken one would never end. */
const TEXT_LIMIT_MS = 10_000;
/** Many times the texts of ten full pages. */
const MOST_TEXTS = 20_000;
/** In pixels. Some scanners call a sheet a metre high. */
const LONGEST_SIDE = 3_000;

export type PdfReader = typeof import("./pdfReader");

/** The library has two megabytes, and comes with the first PDF. */
export async function loadPdfReader(): Promise<PdfReader> {
  try {
    const reader = await import("./pdfReader");
    await reader.fetchPdfWorker();
    return reader;
  } catch (cause) {
    throw new Error("No se pudo cargar el lector de PDF. Conéctate a internet e inténtalo de nuevo.", { cause });
  }
}

/** Waits for an answer of the reader. What it can't do, or not in time, it won't do at another attempt either. */
export async function askPdfReader<Answer>(work: Promise<Answer>, limitMs = STEP_LIMIT_MS): Promise<Answer> {
  try {
    return await withTimeout(work, limitMs);
  } catch (cause) {
    throw new Error(CANT_OPEN, { cause });
  }
}

export function readPdfTextLayer(page: PDFPageProxy): Promise<PdfTextPiece[]> {
  return askPdfReader(readTextPieces(page).then(joinTornWords), TEXT_LIMIT_MS);
}

async function readTextPieces(page: PDFPageProxy): Promise<PdfTextPiece[]> {
  const shown = page.getViewport({ scale: 1 });
  const pieces: PdfTextPiece[] = [];
  const parts = page.streamTextContent().getReader();
  for (let part = await parts.read(); !part.done; part = await parts.read()) {
    for (const piece of part.value.items as Partial<PdfTextPiece>[]) {
      if (piece.str?.trim()) pieces.push(placeAsShown(piece as PdfTextPiece, shown));
    }
    if (pieces.length > MOST_TEXTS) throw new Error("pdf-text-without-end");
  }
  return pieces;
}

/** Programs that print on a broad sheet often write it upright, and have it turned by whatever shows it. */
function placeAsShown(piece: PdfTextPiece, { transform: turn, width, height }: PageViewport): PdfTextPiece {
  const [a = 1, b = 0, c = 0, d = -1, e = 0, f = height] = turn;
  const [along = 1, up = 0, , , x = 0, y = 0] = piece.transform;
  const [towardsRight, downwards] = [a * along + c * up, b * along + d * up];
  const [fromLeft, fromTop] = [a * x + c * y + e, b * x + d * y + f];

  let place = [fromLeft, height - fromTop];
  if (Math.abs(downwards) > Math.abs(towardsRight)) {
    place = downwards < 0 ? [height - fromTop, -fromLeft] : [fromTop, fromLeft - width];
  }
  return { ...piece, transform: [...piece.transform.slice(0, 4), ...place] };
}

/** The page on white. `cantDraw` is what people read where the browser gives nothing to draw on. */
export async function drawPdfPage(
  page: PDFPageProxy,
  wantedScale: number,
  cantDraw: string,
): Promise<HTMLCanvasElement> {
  const { width, height } = page.getViewport({ scale: 1 });
  const scale = Math.min(wantedScale, LONGEST_SIDE / Math.max(width, height));
  const viewport = page.getViewport({ scale });
  const canvasContext = preparePaper(viewport, cantDraw);
  // Pages are drawn as for a printer, since drawing for the screen pauses while the person looks at something else.
  await askPdfReader(page.render({ canvas: null, canvasContext, viewport, intent: "print" }).promise);
  return canvasContext.canvas;
}

function preparePaper(size: { width: number; height: number }, cantDraw: string): CanvasRenderingContext2D {
  try {
    return drawOnWhite(null, size);
  } catch (cause) {
    throw new Error(cantDraw, { cause });
  }
}
