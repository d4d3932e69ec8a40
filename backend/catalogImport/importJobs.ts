import { randomUUID } from "node:crypto";
import type { CatalogImportJob } from "../../src/inventory/import/importClient";
import type { CatalogImportResult } from "../../src/inventory/import/importResult";
import { LONGEST_JOB_SILENCE_MS } from "../../src/inventory/import/importSession";
import type { StorePlace } from "../accessRules";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { RunStep } from "../functionCall";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";

/**
 * Batches that are read while nobody waits at the line. The store's devices follow the document
 * `catalog_import_jobs/{id}`; what was found is too large for one, and is kept beside them for as long as a device
 * remembers the batch.
 */
const JOBS = "catalog_import_jobs";
const RESULT_TABLE = "catalog-import-results";
const KEPT_MS = 7 * 24 * 60 * 60 * 1_000;
const MOST_AT_ONCE = 3;

interface KeptResult {
  result: CatalogImportResult;
}

type JobState = Omit<CatalogImportJob, "id">;

const resultKey = ({ ownerUid }: StorePlace, jobId: string) => `${ownerUid}/${jobId}`;
const isOver = ({ status }: PlainRecord) => status === "completed" || status === "failed";
/** Whatever ran it has stopped, and nobody goes on with it. */
const isLeft = (job: PlainRecord, now: string) =>
  !isOver(job) && readText(job, "updatedAt") < addTime(now, -LONGEST_JOB_SILENCE_MS);

/** One job of a store, from its beginning to its end. */
export class ImportJob {
  readonly id = randomUUID();

  constructor(
    private readonly place: StorePlace,
    private readonly step: RunStep,
  ) {}

  begin(): Promise<void> {
    const { ownerUid, storeId } = this.place;
    return this.step((call) => {
      const account = call.accountDocuments(ownerUid);
      const jobs = account.find(JOBS, { storeId });
      const now = call.now;
      for (const [id, job] of jobs) if (readText(job, "keptUntil") < now) account.delete(JOBS, id);
      if (jobs.filter(([, job]) => !isOver(job) && !isLeft(job, now)).length >= MOST_AT_ONCE) {
        throw new ServiceError("RESOURCE_EXHAUSTED", "Ya hay varios analisis en curso. Espera a que termine uno.");
      }
      const state: JobState = { status: "processing", stage: "queued", current: 0, total: 0, message: "" };
      const keptUntil = addTime(now, KEPT_MS);
      account.set(JOBS, this.id, { ...state, storeId, keptUntil, createdAt: now, updatedAt: now });
    });
  }

  /** Fails when the store doesn't have the job any more. */
  note(state: JobState, result?: CatalogImportResult): Promise<void> {
    return this.step((call) => {
      const account = call.accountDocuments(this.place.ownerUid);
      account.update(JOBS, this.id, { ...state, updatedAt: call.now });
      if (!result) return;
      const until = readText(account.get(JOBS, this.id) ?? {}, "keptUntil");
      call.draft.set(RESULT_TABLE, resultKey(this.place, this.id), { result } satisfies KeptResult, { until });
    });
  }
}

export function readJobResult(draft: Draft, account: PlainDocuments, place: StorePlace, jobId: string) {
  const job = jobId ? account.get(JOBS, jobId) : undefined;
  const kept = draft.get<KeptResult>(RESULT_TABLE, resultKey(place, jobId));
  if (job?.storeId === place.storeId && isLeft(job, draft.now)) throw new ServiceError("NOT_FOUND", INTERRUPTED);
  if (job?.storeId !== place.storeId || (isOver(job) && !kept)) {
    throw new ServiceError("NOT_FOUND", "Este lote ya no esta disponible.");
  }
  if (!kept) throw new ServiceError("FAILED_PRECONDITION", "Este lote todavia se esta analizando.");
  return kept.result;
}

const INTERRUPTED = "El analisis se interrumpio. Intenta nuevamente: Quorvi sigue desde el ultimo punto guardado.";
