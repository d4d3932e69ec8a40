import { createFailure } from "../../core/backend/callableClient";
import { isSameValue } from "../../core/rules/fingerprint";
import { toAmount } from "../../core/rules/recordAmounts";
import { type CatalogImportClient, type CatalogImportJob, IMPORT_FAILED, type ImportScope } from "./importClient";
import type { CatalogImportProgress, CatalogImportResult } from "./importResult";
import { type CatalogImportSession, LONGEST_JOB_SILENCE_MS } from "./importSession";

const JOB_FAILED = "catalog-import/job-failed";
const JOB_GONE = "catalog-import/job-gone";
/** The code of an error that says that there is no result. The job itself may still exist. */
const RESULT_GONE = "functions/not-found";

export interface FollowedImportJob extends ImportScope {
  client: Pick<CatalogImportClient, "subscribeJob" | "getJobResult">;
  jobId: string;
  onProgress: (progress: CatalogImportProgress) => void;
  /** The texts that people read for each stage, and for a stage without a text. */
  stageLabels: Partial<Record<string, string>>;
  fallbackLabel: string;
  /**
   * A signal that ends the wait without a result. The promise then never settles. Only one job is followed at a time.
   */
  signal?: AbortSignal;
}

/** Follows a job of the cloud to its result. */
export function waitForCatalogImportJob(job: FollowedImportJob): Promise<CatalogImportResult> {
  const { client, storeId, ownerUid, jobId, onProgress, signal } = job;
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return;
    if (!ownerUid || !jobId) {
      reject(createFailure(IMPORT_FAILED, { code: "catalog-import/no-job" }));
      return;
    }
    let isOver = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let lastState: CatalogImportJob | undefined;
    let unsubscribe = () => {};

    const stop = () => {
      isOver = true;
      clearTimeout(timer);
      signal?.removeEventListener("abort", stop);
      unsubscribe();
    };
    const fail = (error: Error) => {
      if (isOver) return;
      stop();
      reject(error);
    };
    const expectChange = () => {
      clearTimeout(timer);
      timer = setTimeout(async () => {
        fail((await findEnd()) ?? createFailure(SILENT_TEXT, { code: "catalog-import/job-silent" }));
      }, LONGEST_JOB_SILENCE_MS);
    };
    /**
     * Returns the reason why a job that still seems to run has stopped reporting. Only the cloud knows it, since a
     * device's clock may be wrong.
     */
    const findEnd = () =>
      client.getJobResult({ storeId, ownerUid, jobId }).then(
        () => undefined,
        (error) => (error.code === RESULT_GONE ? (error as Error) : undefined),
      );
    const take = (state: CatalogImportJob | null) => {
      if (isOver) return;
      if (!state) return fail(createFailure(GONE_TEXT, { code: JOB_GONE }));
      if (!isSameValue(state, lastState)) {
        expectChange();
        if (seemsLeft(state)) findEnd().then((end) => end && fail(end));
      }
      lastState = state;
      onProgress(describeProgress(state, job));
      if (state.status === "failed") fail(createFailure(state.message || FAILED_TEXT, { code: JOB_FAILED }));
      if (state.status !== "completed") return;
      stop();
      client.getJobResult({ storeId, ownerUid, jobId }).then(
        (result) => signal?.aborted || resolve(result),
        (error: unknown) => signal?.aborted || reject(error),
      );
    };

    signal?.addEventListener("abort", stop);
    expectChange();
    unsubscribe = client.subscribeJob({ ownerUid, jobId }, take, fail);
    // The first answer may have come before the subscription could be ended.
    if (isOver) unsubscribe();
  });
}

function seemsLeft({ status = "", updatedAt = "" }: CatalogImportJob): boolean {
  return !["completed", "failed"].includes(status) && Date.parse(updatedAt) < Date.now() - LONGEST_JOB_SILENCE_MS;
}

const GONE_TEXT = "Este lote ya no esta disponible. Quorvi puede volver a procesarlo desde el ultimo punto guardado.";
const FAILED_TEXT = "No fue posible completar el analisis.";
const SILENT_TEXT = "El análisis no ha avanzado en cinco minutos. Revisa la conexión y usa Recuperar lote pendiente.";

function describeProgress(
  { stage = "", status = "", current, total }: CatalogImportJob,
  { stageLabels, fallbackLabel }: FollowedImportJob,
): CatalogImportProgress {
  const label = stageLabels[stage] ?? stageLabels[status] ?? fallbackLabel;
  return { current: toAmount(current), total: toAmount(total), label };
}

/**
 * Returns the session after an analysis that didn't work out. A job that failed or no longer exists is forgotten, and
 * the next one reads the same batch. Any other job may still finish, or already has, so its result is requested again.
 */
export function keepUnfinishedJob(session: CatalogImportSession, error: unknown): CatalogImportSession {
  const { code } = (error ?? {}) as { code?: unknown };
  const isOver = [JOB_FAILED, JOB_GONE, RESULT_GONE].includes(String(code));
  const hasJob = session.activeJobId !== "" || session.resultJobId !== "";
  if (hasJob && !isOver) return session;
  return { ...session, activeJobId: "", resultJobId: "", status: "ready" };
}
