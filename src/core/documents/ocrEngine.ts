import type { PSM, Worker } from "tesseract.js";

const FOLDER = "/ocr/tesseract/v7.0.0";

/** The site serves them itself; the offline worker keeps the same files. */
export const ocrEngineFiles = Object.freeze({
  langPath: FOLDER,
  corePath: FOLDER,
  workerPath: `${FOLDER}/worker.min.js`,
});

/** One word in the engine's answer. */
export interface OcrWord {
  text: string;
  /** 0 to 100. */
  confidence: number;
  bbox: { x0: number; y0: number; x1: number; y1: number };
}

/** A tree, or only its words. */
export interface OcrEngineResult {
  blocks?: { paragraphs: { lines: { words: OcrWord[] }[] }[] }[] | null;
  words?: OcrWord[];
}

export type RecognisableImage = Blob | HTMLCanvasElement;

/** How the engine looks for text: in columns and paragraphs, or wherever something stands, as in a table's cells. */
type Segmentation = "columns" | "scattered";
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

/** Starts with the first picture, and reads all of them. */
export function createTextReader(start: () => Promise<OcrWorker>) {
  let worker: Promise<OcrWorker> | undefined;
  return {
    async recognize(image: RecognisableImage, segmentation: Segmentation): Promise<RecognisedText> {
      worker ??= start();
      return (await worker).recognize(image, segmentation);
    },
    dispose() {
      void worker?.then(({ terminate }) => terminate()).catch(() => {});
      worker = undefined;
    },
  };
}

/** The engine works apart from the page. Its files come from the site, and from nowhere else. `onProgress` hears from 0 to 1. */
export async function startTesseract(
  onProgress: (fraction: number) => void,
  assets = ocrEngineFiles,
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
        throw new Error("No se pudo reconocer el texto de la imagen.", { cause });
      }
    },
    terminate: () => void worker.terminate(),
  };
}

async function loadTesseract(assets: typeof ocrEngineFiles, onProgress: (fraction: number) => void): Promise<Worker> {
  const { createWorker, OEM } = (await import("tesseract.js")).default;
  return new Promise((resolve, reject) => {
    const options = {
      ...assets,
      // The offline worker keeps its files, and only sees what a script of the site itself asks for.
      cacheMethod: "none",
      workerBlobURL: false,
      logger: ({ status, progress }: { status: string; progress: number }) => {
        if (status === "recognizing text") onProgress(progress);
      },
      // Only this handler hears of a file that can't be loaded: the engine's own promise would never settle.
      errorHandler: reject,
    };
    createWorker("spa", OEM.LSTM_ONLY, options).then(resolve, reject);
  });
}
