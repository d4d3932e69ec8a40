import { doc, type Firestore, onSnapshot } from "firebase/firestore";
import { getOwnerDataPath } from "../../core/backend/accountPaths";
import {
  type CallableClientSettings,
  type CallableFailure,
  createFailure,
  createFunctionCaller,
} from "../../core/backend/callableClient";
import { isUnauthenticatedCallableError } from "../../core/backend/cloudErrors";
import { toText } from "../../core/rules/text";
import type { CatalogImportResult } from "./importResult";

/** The cloud functions that read other people's pages. A device may not read them itself, and would need too long. */
export const catalogImportCallableNames = Object.freeze({
  analyzeWeb: "catalogImportAnalyzeWeb",
  startWeb: "catalogImportStartWeb",
  getJobResult: "catalogImportGetJobResult",
  fetchImage: "catalogImportFetchImage",
});

export interface ImportScope {
  storeId: string;
  ownerUid: string;
}

interface WebBatch extends ImportScope {
  url: string;
  batchSize: number;
  cursorOffset: number;
}

export interface ImportImageAddress {
  url: string;
  /** The address of the page that shows the image. */
  sourcePageUrl: string;
}

export interface FetchedImportImage {
  dataUrl?: string;
  errorCode?: string;
}

/** A job of the cloud, which reads one batch. Only the cloud writes these documents. */
export interface CatalogImportJob {
  id: string;
  /** The job is still running unless this is "completed" or "failed". */
  status?: string;
  /** The current step. The screen's texts have the same names. */
  stage?: string;
  current?: number;
  total?: number;
  /** The reason why the job failed. */
  message?: string;
  /** When the cloud last updated the job. */
  updatedAt?: string;
}

export interface CatalogImportClientSettings extends CallableClientSettings {
  /** Without it, a batch is read in a single call. */
  firestoreDb?: Firestore | null;
  /** Resolves once it is certain that somebody is signed in. */
  prepareAuthenticatedSession?: ((options: { force: boolean }) => Promise<unknown>) | null;
}

export interface CatalogImportClient {
  callableNames: typeof catalogImportCallableNames;
  prepareSession(options?: { force?: boolean }): Promise<unknown>;
  analyzeWeb(batch: WebBatch): Promise<CatalogImportResult>;
  startWeb(batch: WebBatch): Promise<{ jobId?: string }>;
  getJobResult(job: ImportScope & { jobId: string }): Promise<CatalogImportResult>;
  fetchImage(image: ImportScope & ImportImageAddress): Promise<FetchedImportImage>;
  /** Missing if the cloud only returns one image at a time. */
  fetchImages?(request: ImportScope & { images: ImportImageAddress[] }): Promise<{ results?: FetchedImportImage[] }>;
  subscribeJob(
    job: { ownerUid: string; jobId: string },
    /** Called with null if the cloud has no such job. */
    onJob: (job: CatalogImportJob | null) => void,
    onError?: (error: Error) => void,
  ): () => void;
}

export function createCatalogImportClient(settings: CatalogImportClientSettings): CatalogImportClient {
  const { firestoreDb, prepareAuthenticatedSession } = settings;
  let prepared: Promise<unknown> | undefined;

  const prepareSession = async ({ force = false } = {}): Promise<unknown> => {
    if (!prepareAuthenticatedSession) return;
    if (force) prepared = undefined;
    prepared ??= prepareAuthenticatedSession({ force });
    const current = prepared;
    return current.catch((error: unknown) => {
      if (prepared === current) prepared = undefined;
      throw error;
    });
  };

  /** If the cloud refuses the session, it is renewed once. */
  const call = async <Answer>(name: string, payload: object): Promise<Answer> => {
    await prepareSession();
    try {
      return await callCatalogImportFunction<Answer>(settings, name, payload);
    } catch (error) {
      if (!prepareAuthenticatedSession || !isUnauthenticatedCallableError(error)) throw error;
      await prepareSession({ force: true });
      return callCatalogImportFunction<Answer>(settings, name, payload);
    }
  };

  return {
    callableNames: catalogImportCallableNames,
    prepareSession,
    analyzeWeb: (batch) => call(catalogImportCallableNames.analyzeWeb, batch),
    startWeb: (batch) => call(catalogImportCallableNames.startWeb, batch),
    getJobResult: (job) => call(catalogImportCallableNames.getJobResult, job),
    fetchImage: (image) => call(catalogImportCallableNames.fetchImage, image),
    fetchImages: (request) => call(catalogImportCallableNames.fetchImage, request),
    subscribeJob({ ownerUid, jobId }, onJob, onError) {
      if (!firestoreDb || !ownerUid || !jobId) return () => {};
      const path = [...getOwnerDataPath(ownerUid), "catalog_import_jobs", jobId].join("/");
      return onSnapshot(
        doc(firestoreDb, path),
        // Without these changes, nobody would hear that the cloud has no such job, once the device is back in its
        // network.
        { includeMetadataChanges: true },
        (snapshot) => {
          if (snapshot.exists()) onJob({ ...snapshot.data(), id: snapshot.id });
          else if (!snapshot.metadata.fromCache) onJob(null);
        },
        (error) => onError?.(toCatalogImportError(error)),
      );
    },
  };
}

export const IMPORT_FAILED = "No fue posible analizar este catalogo. Intenta nuevamente.";

function callCatalogImportFunction<Answer>(
  settings: CallableClientSettings,
  name: string,
  payload: object,
): Promise<Answer> {
  const call = createFunctionCaller(settings, { unreachable: IMPORT_FAILED, describeFailure: toCatalogImportError });
  return call<Answer>(name, payload);
}

/** Creates an error with a message for the person. It keeps the code, by which callers decide about another attempt. */
export function toCatalogImportError(failure: Partial<CallableFailure> | null | undefined): Error {
  const code = toText(failure?.code) || "catalog-import/error";
  const message = toText(failure?.message)
    .replace(/^FirebaseError:\s*/i, "")
    .trim();
  return createFailure(chooseMessage(code, message), { code, cause: failure });
}

function chooseMessage(code: string, message: string): string {
  if (/(^|\/)unauthenticated$/i.test(code.trim())) {
    return "No se pudo validar la sesión. Espera unos segundos e intenta nuevamente.";
  }
  const isNameless = /(internal|unknown)$/i.test(code.trim()) || /^(internal|unknown)$/i.test(message);
  return isNameless || !message ? IMPORT_FAILED : message;
}
