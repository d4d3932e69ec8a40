import { composeGuideBatchPdf, type GuideFile } from "./composeGuideBatch";

/*
 * Joins many guides into one file in a worker, so that the page stays responsive. The page sends the guides one by one,
 * and then asks for the file:
 *
 *   page   "guide" "guide" … "build"
 *   worker                           "progress" … "done" or "error"
 */

export type GuideBatchRequest =
  { type: "guide"; index: number; bytes: ArrayBuffer; carrierName: string } | { type: "build"; generatedAt: string };

export type GuideBatchReply =
  | { type: "progress"; completed: number; total: number }
  /** `bytes` is null when no guide could be included. */
  | { type: "done"; bytes: ArrayBuffer | null; includedIndexes: number[]; failedIndexes: number[] }
  | { type: "error"; code: "guide_batch_pdf_build_failed" };

const guideFiles: (GuideFile & { index: number })[] = [];

self.addEventListener("message", ({ data }: MessageEvent<GuideBatchRequest>) => {
  if (data.type === "guide") {
    const { index, bytes, carrierName } = data;
    guideFiles.push({ index, carrierName, blob: new Blob([bytes], { type: "application/pdf" }) });
  } else if (data.type === "build") void build(data.generatedAt);
});

async function build(generatedAt: string): Promise<void> {
  try {
    const batch = await composeGuideBatchPdf(guideFiles, generatedAt, (completed, total) =>
      reply({ type: "progress", completed, total }),
    );
    const bytes = (await batch.blob?.arrayBuffer()) ?? null;
    const [includedIndexes, failedIndexes] = [batch.includedGuideFiles, batch.failedGuideFiles].map((files) =>
      files.map(({ index }) => index),
    ) as [number[], number[]];
    reply({ type: "done", bytes, includedIndexes, failedIndexes }, bytes ? [bytes] : []);
  } catch {
    reply({ type: "error", code: "guide_batch_pdf_build_failed" });
  }
}

function reply(message: GuideBatchReply, transfer: Transferable[] = []): void {
  self.postMessage(message, { transfer });
}
