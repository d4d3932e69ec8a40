import type { PSM, Worker } from "tesseract.js";
import type { ReadingOptions } from "./invoiceAnalyzer";
import type { invoiceOcrAssets, OcrEngineResult } from "./ocrAdapters";

export type RecognisableImage = Blob | HTMLCanvasElement;

/** How the engine looks for text: in columns and paragraphs, or wherever something stands, as in a table's cells. */
export type Segmentation = "columns" | "scattered";
const SEGMENTATION_MODES = { columns: "3", scattered: "11" };

export interface RecognisedText extends OcrEngineResult {
  text: string;
  /** 0 to 100. */
  confidence: number;
}

export interface OcrWorker {
  recognize(image: RecognisableImage, segmentation: Segmentation): Promise<RecognisedText>;
  terminate(): void;
}

export const NOT_RECOGNISED = "No se pudo reconocer el texto de la factura.";

/** The engine works apart from the page. Its files come from the site, and from nowhere else. */
export async function startTesseract(
  assets: typeof invoiceOcrAssets,
  onProgress: NonNullable<ReadingOptions["onProgress"]>,
): Promise<OcrWorker> {
  const worker = await loadTesseract(assets, onProgress).catch((cause: unknown) => {
    throw new Error("No se pudo cargar el lector de fotos. Conéctate a internet e inténtalo de nuevo.", { cause });
  });
  return {
    async recognize(image, segmentation) {
      try {
        const tessedit_pageseg_mode = SEGMENTATION_MODES[segmentation] as PSM;
        await worker.setParameters({ tessedit_pageseg_mode, preserve_interword_spaces: "1" });
        return (await worker.recognize(image as File, { rotateAuto: true }, { text: true, blocks: true })).data;
      } catch (cause) {
        throw new Error(NOT_RECOGNISED, { cause });
      }
    },
    terminate: () => void worker.terminate(),
  };
}

async function loadTesseract(
  assets: typeof invoiceOcrAssets,
  onProgress: NonNullable<ReadingOptions["onProgress"]>,
): Promise<Worker> {
  const { createWorker, OEM } = (await import("tesseract.js")).default;
  return new Promise((resolve, reject) => {
    const options = {
      ...assets,
      // The offline worker keeps its files, and only sees what a script of the site itself asks for.
      ...{ cacheMethod: "none", workerBlobURL: false },
      logger: ({ status, progress }: { status: string; progress: number }) => {
        if (status === "recognizing text") onProgress({ phase: "ocr", progress });
      },
      // Only this hears of a file that can't be had: the engine itself would be waited for in vain.
      errorHandler: reject,
    };
    createWorker("spa", OEM.LSTM_ONLY, options).then(resolve, reject);
  });
}
