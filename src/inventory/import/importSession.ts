import { isRecord } from "../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../core/rules/codes";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray } from "../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { normalizeImportUrl, sanitizeSessionUrl } from "./importAddress";
import type { CatalogImportPagination, CatalogImportReviewItem } from "./importResult";
import { collapseText } from "./importText";
import { importSeenKey } from "./seenProducts";

/** How much of somebody else's page a store has imported. Such pages are read in batches. */
export interface CatalogImportSession {
  version: 1;
  sessionId: string;
  storeId: string;
  ownerUid: string;
  /** The page's address, without anything that could be a credential. */
  url: string;
  /** True if something was left out of `url`, which may then lead to another page than the one that was read. */
  isUrlCut?: boolean;
  batchSize: ImportBatchSize;
  /** Where the next batch begins in the page's list of products. */
  cursorOffset: number;
  processedCount: number;
  foundCount: number;
  foundCountExact: boolean;
  hasMore: boolean;
  /** The `importSeenKey` of every product in earlier batches. */
  seenKeys: string[];
  /** The id of the job that is reading a batch now. */
  activeJobId: string;
  /** The id of the job whose result somebody is reviewing. */
  resultJobId: string;
  lastJobId: string;
  status: "ready" | "processing" | "review" | "completed";
  createdAt: string;
  updatedAt: string;
}

export const IMPORT_BATCH_SIZES = [100, 200, 300] as const;
export type ImportBatchSize = (typeof IMPORT_BATCH_SIZES)[number];

/** While the cloud works on a job, it reports more often than this. After a longer silence, nothing more will come. */
export const LONGEST_JOB_SILENCE_MS = 5 * 60_000;

const LIFETIME_MS = 7 * 24 * 60 * 60 * 1_000;
const MOST_SEEN_KEYS = 6_000;

/** Cleans an id that becomes part of the name of a key or a document. */
export function sanitizeImportId(id: unknown): string {
  return collapseText(id, 120)
    .replace(/[^\w-]/g, "")
    .slice(0, 90);
}

export function snapImportBatchSize(size: unknown): ImportBatchSize {
  const asked = Number(size ?? 200);
  if (asked < 150) return 100;
  return asked > 250 ? 300 : 200;
}

export function catalogImportSessionKey(storeId: unknown): string {
  return `quorvi:catalog-import-session:${sanitizeImportId(storeId)}`;
}

interface NewSession {
  storeId: string;
  ownerUid: string;
  url: string;
  batchSize?: number;
}

/**
 * Creates a session. It should be stored once its first job has started, because the last session can still be
 * continued until then.
 */
export function createCatalogImportSession({ storeId, ownerUid, url, batchSize }: NewSession): CatalogImportSession {
  const now = new Date();
  return normalizeSession({
    version: 1,
    sessionId: `cis_${now.getTime().toString(36)}_${drawRandomCharacters(8)}`,
    storeId,
    ownerUid,
    url,
    batchSize: snapImportBatchSize(batchSize),
    cursorOffset: 0,
    processedCount: 0,
    foundCount: 0,
    foundCountExact: false,
    hasMore: true,
    seenKeys: [],
    activeJobId: "",
    resultJobId: "",
    lastJobId: "",
    status: "ready",
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
  });
}

/**
 * Returns the address from which the next batch is read. If the stored address isn't complete, `typedAddress` must be
 * the complete one. Otherwise the result is empty, and people are asked for the address again.
 */
export function findNextBatchUrl({ url, isUrlCut }: CatalogImportSession, typedAddress: string): string {
  if (!isUrlCut) return normalizeImportUrl(url);
  const typed = normalizeImportUrl(typedAddress);
  return typed !== url && sanitizeSessionUrl(typed) === url ? typed : "";
}

/** Returns null if the store has no session that this owner can continue. */
export function loadCatalogImportSession(storeId: string, ownerUid = ""): CatalogImportSession | null {
  const key = catalogImportSessionKey(storeId);
  const session = sanitizeImportId(storeId) ? readStoredJson(key) : undefined;
  if (session === undefined) return null;
  if (!isRecord(session) || !isUsable(session, storeId, ownerUid)) {
    removeStored(key);
    return null;
  }
  const stored = session as Partial<CatalogImportSession> as CatalogImportSession;
  return { ...stored, batchSize: snapImportBatchSize(stored.batchSize), seenKeys: cutSeenKeys(stored.seenKeys) };
}

function isUsable(session: Record<string, unknown>, storeId: string, ownerUid: string): boolean {
  const isOwners = !ownerUid || sanitizeImportId(session.ownerUid) === sanitizeImportId(ownerUid);
  const isStores = sanitizeImportId(session.storeId) === sanitizeImportId(storeId);
  const age = Date.now() - Date.parse(String(session.updatedAt));
  return session.version === 1 && isStores && isOwners && age <= LIFETIME_MS;
}

/**
 * Saves the session and returns it as it is stored, or null if it can't be kept. Thousands of keys fill much of what a
 * browser gives a site. If there is no room, the oldest keys are dropped, and a product of long ago may be offered
 * again.
 */
export function saveCatalogImportSession(session: CatalogImportSession): CatalogImportSession | null {
  const saved = { ...normalizeSession(session), updatedAt: new Date().toISOString() };
  if (!saved.storeId) return null;
  const key = catalogImportSessionKey(saved.storeId);
  while (!writeStored(key, JSON.stringify(saved))) {
    if (saved.seenKeys.length === 0) return null;
    saved.seenKeys = saved.seenKeys.slice(Math.ceil(saved.seenKeys.length / 2));
  }
  return saved;
}

export function clearCatalogImportSession(storeId: string): void {
  removeStored(catalogImportSessionKey(storeId));
}

function normalizeSession(session: CatalogImportSession): CatalogImportSession {
  const url = sanitizeSessionUrl(session.url);
  return {
    ...session,
    version: 1,
    storeId: sanitizeImportId(session.storeId),
    ownerUid: sanitizeImportId(session.ownerUid),
    url,
    isUrlCut: session.isUrlCut === true || url !== normalizeImportUrl(session.url),
    batchSize: snapImportBatchSize(session.batchSize),
    cursorOffset: toAmount(session.cursorOffset),
    processedCount: toAmount(session.processedCount),
    foundCount: toAmount(session.foundCount),
    seenKeys: cutSeenKeys(session.seenKeys),
    activeJobId: sanitizeImportId(session.activeJobId),
    resultJobId: sanitizeImportId(session.resultJobId),
  };
}

function cutSeenKeys(keys: unknown): string[] {
  const texts = asArray(keys).map((key) => collapseText(key, 700));
  return texts.filter(Boolean).slice(-MOST_SEEN_KEYS);
}

/** Returns the session after somebody has finished with a batch, whatever they took from it. */
export function markImportBatchProcessed(
  session: CatalogImportSession,
  products: CatalogImportReviewItem[],
  pagination: CatalogImportPagination | undefined,
  jobId: string,
): CatalogImportSession {
  const { nextOffset, processed, foundCount, totalFound, totalExact, foundCountExact, hasMore } = pagination ?? {};
  const cursorOffset = toAmount(nextOffset ?? processed ?? session.cursorOffset);
  return {
    ...session,
    seenKeys: cutSeenKeys([...new Set([...session.seenKeys, ...products.map(importSeenKey)])]),
    cursorOffset,
    foundCount: Math.max(cursorOffset, toAmount(foundCount ?? totalFound ?? session.foundCount)),
    processedCount: Math.max(cursorOffset, toAmount(session.processedCount)),
    foundCountExact: totalExact === true || foundCountExact === true,
    hasMore: hasMore === true,
    activeJobId: "",
    resultJobId: "",
    lastJobId: sanitizeImportId(jobId),
    status: hasMore === true ? "ready" : "completed",
    updatedAt: new Date().toISOString(),
  };
}

interface ImportCounts {
  found: number;
  processed: number;
  remaining: number;
  /** False if there may be more. */
  exact: boolean;
}

export function summarizeImportSession(session: CatalogImportSession) {
  const [found, processed] = [toAmount(session.foundCount), toAmount(session.processedCount)];
  const counts = { found, processed, remaining: Math.max(0, found - processed), exact: session.foundCountExact };
  return { ...counts, hasMore: session.hasMore, text: describeImportCounts(counts) };
}

export function describeImportCounts({ found, processed, remaining, exact }: ImportCounts): string {
  const [foundText, processedText, remainingText] = [found, processed, remaining].map((count) =>
    count.toLocaleString("es-CO"),
  );
  return exact
    ? `${foundText} encontrados, ${processedText} procesados, ${remainingText} por procesar.`
    : `Al menos ${foundText} encontrados, ${processedText} procesados, al menos ${remainingText} por procesar.`;
}
