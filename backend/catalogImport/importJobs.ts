import type { CatalogImportJob } from "../../src/inventory/import/importClient";
import type { CatalogImportResult } from "../../src/inventory/import/importResult";
import { LONGEST_JOB_SILENCE_MS } from "../../src/inventory/import/importSession";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import type { ShopBatch } from "./readShop";

/**
 * Batches that are read in the background. The store's devices follow the document `catalog_import_jobs/{id}`. What was
 * found is too large for a document, so it is kept in a table of its own, for as long as a device remembers the batch.
 */
const JOBS = "catalog_import_jobs";
const RESULT_TABLE = "catalog-import-results";
const KEPT_MS = 7 * 24 * 60 * 60 * 1_000;
const MOST_AT_ONCE = 3;

interface KeptResult {
  result: CatalogImportResult;
}

export type JobState = Omit<CatalogImportJob, "id">;

const resultKey = ({ ownerUid }: StorePlace, jobId: string) => `${ownerUid}/${jobId}`;
const isOver = ({ status }: PlainRecord) => status === "completed" || status === "failed";
/** Returns whether a job was abandoned: whatever ran it has stopped, and nobody continues it. */
const isLeft = (job: PlainRecord, now: string) =>
  !isOver(job) && readText(job, "updatedAt") < addTime(now, -LONGEST_JOB_SILENCE_MS);

/** Holds the batches that still have to be read. Whoever finds one reads it. */
export const REQUEST_TABLE = "catalog-import-requests";

export interface ImportRequest extends StorePlace {
  jobId: string;
  batch: ShopBatch;
}

/** Returns undefined once devices have given up waiting for news of the job. */
export function findRequest(draft: Draft, key: string): ImportRequest | undefined {
  const request = draft.get<ImportRequest>(REQUEST_TABLE, key);
  const job = request && openAccount(draft, request.ownerUid).get(JOBS, request.jobId);
  return job && !isLeft(job, draft.now) ? request : undefined;
}

const requestKey = ({ ownerUid, jobId }: ImportRequest) => `${ownerUid}/${jobId}`;

export function beginJob(draft: Draft, place: StorePlace, batch: ShopBatch): string {
  const { ownerUid, storeId } = place;
  const account = openAccount(draft, ownerUid);
  const { now } = draft;
  const jobs = account.find(JOBS, { storeId });
  for (const [id, job] of jobs) if (readText(job, "keptUntil") < now) account.delete(JOBS, id);
  // Counted in all stores of the account, since it can have any number of them.
  const running = account.find(JOBS, { status: "processing" }).filter(([, job]) => !isLeft(job, now));
  if (running.length >= MOST_AT_ONCE) {
    throw new ServiceError("RESOURCE_EXHAUSTED", "Ya hay varios análisis en curso. Espera a que termine uno.");
  }
  const request = { ownerUid, storeId, jobId: draft.newId(), batch };
  const state: JobState = { status: "processing", stage: "queued", current: 0, total: 0, message: "" };
  const keptUntil = addTime(now, KEPT_MS);
  account.set(JOBS, request.jobId, { ...state, storeId, keptUntil, createdAt: now, updatedAt: now });
  draft.set(REQUEST_TABLE, requestKey(request), request, { until: keptUntil });
  return request.jobId;
}

/**
 * Saves how far a job is. Returns false when nobody wants to know any more, because somebody else has finished the job
 * or the store no longer has it.
 */
export function noteJob(draft: Draft, request: ImportRequest, state: JobState, result?: CatalogImportResult): boolean {
  const { ownerUid, jobId } = request;
  const account = openAccount(draft, ownerUid);
  const job = account.get(JOBS, jobId);
  if (!job || !draft.get(REQUEST_TABLE, requestKey(request))) return false;
  account.update(JOBS, jobId, { ...state, updatedAt: draft.now });
  if (isOver({ ...state })) draft.delete(REQUEST_TABLE, requestKey(request));
  const until = readText(job, "keptUntil");
  if (result) draft.set(RESULT_TABLE, resultKey(request, jobId), { result } satisfies KeptResult, { until });
  return true;
}

const openAccount = (draft: Draft, ownerUid: string) => new PlainDocuments(draft, accountDataPath(ownerUid));

export function readJobResult(draft: Draft, account: PlainDocuments, place: StorePlace, jobId: string) {
  const job = jobId ? account.get(JOBS, jobId) : undefined;
  const kept = draft.get<KeptResult>(RESULT_TABLE, resultKey(place, jobId));
  if (job?.storeId === place.storeId && isLeft(job, draft.now)) throw new ServiceError("NOT_FOUND", INTERRUPTED);
  if (job?.storeId !== place.storeId || (isOver(job) && !kept)) {
    throw new ServiceError("NOT_FOUND", "Este lote ya no esta disponible.");
  }
  if (!kept) throw new ServiceError("FAILED_PRECONDITION", "Este lote todavía se está analizando.");
  return kept.result;
}

const INTERRUPTED = "El análisis se interrumpió. Intenta nuevamente: Quorvi sigue desde el último punto guardado.";
