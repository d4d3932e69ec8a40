import { isDeviceOnline, OFFLINE } from "../../core/native/deviceNetwork";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import { type CatalogImport, isImportBusy, isIncomplete, isUnpriced, NO_RESULT, showItems } from "./catalogImport";
import { keepUnfinishedJob, waitForCatalogImportJob } from "./followImportJob";
import { normalizeImportUrl } from "./importAddress";
import type { CatalogImportProgress, CatalogImportResult } from "./importResult";
import {
  type CatalogImportSession,
  createCatalogImportSession,
  findNextBatchUrl,
  markImportBatchProcessed,
  saveCatalogImportSession,
} from "./importSession";
import { markInventoryDuplicates } from "./inventoryDuplicates";
import { filterUnseenProducts } from "./seenProducts";

const FIRST_LABELS = { web: "Revisando pagina...", pdf: "Preparando PDF...", photo: "Preparando imagen..." };

interface ContinuedImport {
  /** The session to continue. Without one, the page is read from its beginning. */
  session?: CatalogImportSession;
  /** The id of the job of a batch that was already read, or is still being read. */
  jobId?: string;
}

/** Reads the chosen source, one at a time. */
export async function runCatalogImportAnalysis(panel: CatalogImport, continued: ContinuedImport = {}): Promise<void> {
  const { store } = panel;
  const { sourceKind } = store.getState();
  if (isImportBusy(store.getState())) return;
  const progress = { current: 0, total: 0, label: FIRST_LABELS[sourceKind] };
  store.setState({ ...NO_RESULT, progress, step: "analyzing" });
  try {
    if (sourceKind === "web") await readPage(panel, continued);
    else applyCatalogImportResult(panel, await readChosenFile(panel));
  } catch (error) {
    store.setState({ step: "error", message: describeFailure(error, "No fue posible analizar esta fuente.") });
  }
}

export const describeFailure = (error: unknown, fallback: string): string =>
  toText((error as Partial<Error> | null)?.message).trim() || fallback;

async function readChosenFile({ store }: CatalogImport): Promise<CatalogImportResult> {
  const { sourceKind, pdf, photo } = store.getState();
  const onProgress = (progress: CatalogImportProgress) => store.setState({ progress });
  if (sourceKind === "photo") return (await import("./readPhoto")).importCatalogPhoto(photo as File, onProgress);
  return (await import("./readPdf")).importCatalogPdf(pdf as File, onProgress);
}

async function readPage(panel: CatalogImport, continued: ContinuedImport): Promise<void> {
  const { store, client, texts } = panel;
  const { storeId, ownerUid, firestoreDb } = panel.getShell();
  // A job that is followed would only report a missing network after minutes.
  if (!isDeviceOnline()) throw new Error(OFFLINE);
  await client.prepareSession();
  const { address, batchSize } = store.getState();
  const url = continued.session ? findNextBatchUrl(continued.session, address) : normalizeImportUrl(address);
  if (!url && !continued.jobId) throw new Error(INCOMPLETE_ADDRESS);
  if (url) store.setState({ address: url });
  const session = continued.session ?? createCatalogImportSession({ storeId, ownerUid, url, batchSize });
  const batch = { storeId, ownerUid, url, batchSize: session.batchSize, cursorOffset: session.cursorOffset };
  if (!firestoreDb) return applyCatalogImportResult(panel, await client.analyzeWeb(batch), { session });

  // If the new page brings nothing, for example because of a typing error, the last import is put back afterwards.
  const last = continued.session ? null : store.getState().session;
  const signal = panel.follow();
  const jobId = continued.jobId || toText((await client.startWeb(batch))?.jobId);
  if (!jobId) throw new Error("No fue posible iniciar el analisis del catalogo.");
  // The new session is only saved now, because the last one can still be continued until a job has started.
  const followed = continued.jobId
    ? session
    : keepSession(panel, { ...session, activeJobId: jobId, resultJobId: "", status: "processing" });
  try {
    const result = await waitForCatalogImportJob({
      client,
      storeId,
      ownerUid,
      jobId,
      signal,
      stageLabels: texts.webStages,
      fallbackLabel: texts.analyzingFallback,
      onProgress: (progress) => store.setState({ progress }),
    });
    applyCatalogImportResult(panel, result, { session: followed, jobId });
    if (last && asArray(result.products).length === 0) keepSession(panel, last);
  } catch (error) {
    const unfinished = keepUnfinishedJob(followed, error);
    keepSession(panel, last && !unfinished.activeJobId ? last : unfinished);
    throw error;
  }
}

const INCOMPLETE_ADDRESS =
  "Escribe de nuevo el enlace completo: Quorvi no guarda las claves que algunos enlaces llevan.";

/** Saves the session. If the device has no room for it, it lasts as long as the screen. */
export function keepSession({ store }: CatalogImport, session: CatalogImportSession): CatalogImportSession {
  const kept = saveCatalogImportSession(session) ?? session;
  store.setState({ session: kept });
  return kept;
}

/** Shows the products that were found, except those that earlier batches of the page brought. */
function applyCatalogImportResult(
  panel: CatalogImport,
  result: CatalogImportResult,
  web?: { session: CatalogImportSession; jobId?: string },
): void {
  const { store, texts } = panel;
  const jobId = web?.jobId ?? "";
  const products = asArray(result.products);
  const found = web ? products.length : Math.max(products.length, toAmount(result.summary.detected));
  const pagination = result.pagination ?? describeWhole(products.length, found);
  const notice = found > products.length ? describeCut(products.length, found) : "";
  const unseen = web ? filterUnseenProducts(products, web.session.seenKeys) : products;
  const items = markInventoryDuplicates(unseen, panel.getShell().inventory ?? []).map((item) =>
    isIncomplete(item) ? { ...item, selected: false, ...(isUnpriced(item) && { typedPrice: "" }) } : item,
  );
  if (web) {
    const { totalExact, hasMore, foundCount = 0 } = pagination;
    const read = keepSession(panel, {
      ...web.session,
      activeJobId: "",
      resultJobId: jobId,
      status: "review",
      foundCount: Math.max(web.session.foundCount, foundCount),
      foundCountExact: totalExact === true,
      hasMore: hasMore === true,
    });
    if (products.length === 0) keepSession(panel, markImportBatchProcessed(read, [], pagination, jobId));
  }
  if (products.length === 0) {
    store.setState({ ...NO_RESULT, message: result.message || texts.noClearItems, step: "incompatible" });
    return;
  }
  store.setState({
    ...showItems(items),
    source: result.source,
    batch: { jobId, products, pagination },
    message: items.length === 0 ? texts.repeatedBatchOnly : notice,
    step: "review",
  });
}

/** What is read at once. Of a long file, only the first products are shown. */
const describeWhole = (count: number, found: number) => ({
  batchSize: count,
  cursorOffset: 0,
  nextOffset: count,
  foundCount: found,
  processed: count,
  remaining: found - count,
  hasMore: false,
  totalExact: true,
});

const describeCut = (count: number, found: number): string =>
  `El archivo tiene ${found.toLocaleString("es-CO")} productos, y aquí están los primeros ${count}. Divide el archivo para importar los demás.`;
