import { isRecord, toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { toPositiveInteger } from "../../../core/rules/wholeNumbers";
import { readStored, readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { clipText } from "../../../shipping/quotes/values";

/**
 * What this device prints for a store, kept until the orders say that their guides are printed: somebody can close the
 * application in the middle of it.
 *
 *   preparing ── the one PDF is on the device ──► file_saved ── the orders are marked ──► (removed)
 */
export interface GuideBatchJob {
  version: 1;
  jobId: string;
  storeId: string;
  stage: "preparing" | "file_saved";
  generateMissingGuides: boolean;
  /** Orders whose guides may be printed. */
  targetOrderIds: string[];
  /** Orders whose guides are in the file. This field and those below are empty before there is one. */
  includedOrderIds: string[];
  batchId: string;
  printedAt: string;
  savedFile: GuideBatchFile;
  startedAt: string;
  updatedAt: string;
}

interface GuideBatchFile {
  filename: string;
  mimeType: string;
  uri: string;
  path: string;
  sizeBytes: number;
}

const KEY = "quorvi-99envios-guide-batch-job:";
const LIFETIME_MS = 30 * 24 * 3_600_000;
const MOST_GUIDES = 500;
const [LONGEST_ID, LONGEST_TIME, LONGEST_ADDRESS] = [160, 50, 1_000];

/** The key in the device's storage; empty without a store. */
export function getGuideBatchJobKey(storeId: string): string {
  const id = clipText(storeId, LONGEST_ID);
  return id && KEY + id;
}

export function createGuideBatchJob(
  storeId: string,
  targetOrderIds: readonly string[],
  generateMissingGuides: boolean,
): GuideBatchJob | null {
  const startedAt = new Date().toISOString();
  const jobId = `guide-batch-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
  return normalizeGuideBatchJob({ jobId, storeId, targetOrderIds, generateMissingGuides, startedAt });
}

type SavedBatch = Pick<GuideBatchJob, "includedOrderIds" | "batchId" | "printedAt"> & {
  savedFile: Partial<GuideBatchFile>;
};

export function markGuideBatchJobFileSaved(job: GuideBatchJob, saved: SavedBatch): GuideBatchJob | null {
  return normalizeGuideBatchJob({ ...job, ...saved, stage: "file_saved", updatedAt: new Date().toISOString() });
}

/** Null for anything that can't be a batch. */
function normalizeGuideBatchJob(value: unknown): GuideBatchJob | null {
  const job = toFields(value);
  const isSaved = job.stage === "file_saved";
  const startedAt = clipText(job.startedAt, LONGEST_TIME);
  const normalized: GuideBatchJob = {
    version: 1,
    jobId: clipText(job.jobId, LONGEST_ID),
    storeId: clipText(job.storeId, LONGEST_ID),
    stage: isSaved ? "file_saved" : "preparing",
    generateMissingGuides: job.generateMissingGuides === true,
    targetOrderIds: normalizeIds(job.targetOrderIds),
    includedOrderIds: isSaved ? normalizeIds(job.includedOrderIds) : [],
    batchId: clipText(job.batchId, LONGEST_ID),
    printedAt: clipText(job.printedAt, LONGEST_TIME),
    savedFile: normalizeGuideBatchFile(isSaved && job.savedFile),
    startedAt,
    updatedAt: clipText(job.updatedAt, LONGEST_TIME) || startedAt,
  };
  const { jobId, storeId, targetOrderIds } = normalized;
  return jobId && storeId && startedAt && targetOrderIds.length > 0 ? normalized : null;
}

function normalizeIds(ids: unknown): string[] {
  const known = asArray(ids).map((id) => clipText(id, LONGEST_ID));
  return [...new Set(known)].filter(Boolean).slice(0, MOST_GUIDES);
}

function normalizeGuideBatchFile(file: unknown): GuideBatchFile {
  if (!isRecord(file)) return { filename: "", mimeType: "", uri: "", path: "", sizeBytes: 0 };
  return {
    filename: clipText(file.filename, 180),
    mimeType: clipText(file.mimeType, 100) || "application/pdf",
    uri: clipText(file.uri, LONGEST_ADDRESS),
    path: clipText(file.path, LONGEST_ADDRESS),
    sizeBytes: toPositiveInteger(file.sizeBytes),
  };
}

/** The store's batch. Null if there is none, or if it is so old that nobody would remember it. */
export function loadGuideBatchJob(storeId: string): GuideBatchJob | null {
  const key = getGuideBatchJobKey(storeId);
  if (!key || readStored(key) === null) return null;
  const job = normalizeGuideBatchJob(readStoredJson(key));
  const age = Date.now() - (toTimestampMs(job?.updatedAt) ?? 0);
  if (job && age <= LIFETIME_MS) return job;
  removeStored(key);
  return null;
}

/** A batch that can't be kept is printed all the same. */
export function saveGuideBatchJob(job: GuideBatchJob): boolean {
  return writeStored(getGuideBatchJobKey(job.storeId), JSON.stringify(job));
}

/** Removes this batch. Another window may have begun the next one meanwhile, which stays. */
export function removeGuideBatchJob({ storeId, jobId }: Pick<GuideBatchJob, "storeId" | "jobId">): void {
  const stored = loadGuideBatchJob(storeId);
  if (!stored || stored.jobId === jobId) removeStored(getGuideBatchJobKey(storeId));
}
