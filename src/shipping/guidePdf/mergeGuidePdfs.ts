/*
 * Sends the guides to a worker, passes its progress on and turns its final reply into a file with
 * the list of included guides. Without worker support the same composing code runs in the page.
 * Guides are known to the worker by their position, which is how its reply is matched to the
 * caller's objects.
 */
import type { GuideBatch, GuideFile } from "./composeGuideBatch";
import type { GuideBatchReply, GuideBatchRequest } from "./envios99GuideBatchWorker";
import { isTccCarrierGuide } from "./tccGuide";

const NOT_STARTED = "No se pudo iniciar la composición del PDF de guías.";
const NOT_COMPOSED = "No se pudo componer el PDF unificado de guías.";

type OnProgress = (completed: number, total: number) => void;
type MergedGuides<File extends GuideFile> = Pick<GuideBatch<File>, "blob" | "includedGuideFiles">;

/** Joins all guides into one file, in their order. This runs in a worker if the browser supports it. */
export async function mergeGuidePdfs<File extends GuideFile>(
  guideFiles: readonly File[],
  generatedAt: string,
  onProgress: OnProgress,
): Promise<MergedGuides<File>> {
  if (typeof Worker === "undefined") {
    const { composeGuideBatchPdf } = await import("./composeGuideBatch");
    return composeGuideBatchPdf(guideFiles, generatedAt, onProgress);
  }
  const worker = new Worker(new URL("./envios99GuideBatchWorker.ts", import.meta.url), { type: "module" });
  try {
    // Listening starts before anything is sent, so no reply is missed.
    const outcome = readOutcome(worker, onProgress);
    // Waiting for both lets a failed worker end the call while guides are still being sent, and a
    // file that can't be read end it although no reply would come.
    await Promise.all([outcome, sendGuides(worker, guideFiles, generatedAt)]);
    const { bytes, includedIndexes } = await outcome;
    return {
      blob: bytes && new Blob([bytes], { type: "application/pdf" }),
      includedGuideFiles: guideFiles.filter((_, index) => includedIndexes.includes(index)),
    };
  } finally {
    // This also runs after a failure, so no worker is left behind with the guides in its memory.
    worker.terminate();
  }
}

/** Hands the guides' bytes over to the worker without copying them. */
async function sendGuides(worker: Worker, guideFiles: readonly GuideFile[], generatedAt: string): Promise<void> {
  const send = (request: GuideBatchRequest, transfer: Transferable[] = []) => worker.postMessage(request, transfer);
  for (const [index, file] of guideFiles.entries()) {
    // One guide is read at a time. The buffer is a copy of the blob's content, so transferring it
    // leaves the caller's file usable.
    const bytes = await file.blob.arrayBuffer();
    send({ type: "guide", index, bytes, carrierName: isTccCarrierGuide(file) ? "tcc" : "" }, [bytes]);
  }
  // Messages arrive in the order they were sent, so the worker has every guide by then.
  send({ type: "build", generatedAt });
}

type Outcome = Extract<GuideBatchReply, { type: "done" }>;

function readOutcome(worker: Worker, onProgress: OnProgress): Promise<Outcome> {
  return new Promise((resolve, reject) => {
    worker.addEventListener("error", () => reject(new Error(NOT_STARTED)));
    worker.addEventListener("message", ({ data }: MessageEvent<GuideBatchReply>) => {
      if (data.type === "progress") onProgress(data.completed, data.total);
      else if (data.type === "done") resolve(data);
      else reject(new Error(NOT_COMPOSED));
    });
  });
}
