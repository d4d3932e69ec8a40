import { normalizeImportUrl } from "../../src/inventory/import/importAddress";
import { snapImportBatchSize } from "../../src/inventory/import/importSession";
import type { StorePlace } from "../accessRules";
import { fetchImage } from "../catalogImport/fetchImages";
import { ImportJob, readJobResult } from "../catalogImport/importJobs";
import { createPageOpener } from "../catalogImport/openPage";
import { type ReadingTools, readShopBatch, type ShopBatch } from "../catalogImport/readShop";
import { ServiceError, toServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readNumber, readText, requireRecords } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { inventoryEditor } from "../profileRights";

/** A device waits for its answer no longer than 70 seconds, and the last page may take half a minute. */
const WAITING_LIMIT_MS = 30_000;
const JOB_LIMIT_MS = 8 * 60_000;
/** Each is a write that reaches every device of the store that looks on. */
const SHORTEST_NEWS_MS = 400;
const MOST_IMAGES = 8;

export interface ImportSurroundings {
  /** Beginnings of addresses on this machine that may be read, beside all public ones. */
  localSites: readonly string[];
  /** Ends what still runs. */
  signal: AbortSignal;
}

/** Other people's web pages, read for those who make products of them. */
export function createCatalogImportFunctions({ localSites, signal }: ImportSurroundings): FunctionGroup {
  const readBatch = (batch: ShopBatch, limitMs: number, report: ReadingTools["report"], onRetry = () => {}) => {
    const end = Date.now() + limitMs;
    const openPage = createPageOpener({ localSites, signal, onRetry });
    return readShopBatch(batch, { openPage, report, isTimeUp: () => Date.now() > end });
  };

  async function runJob(job: ImportJob, batch: ShopBatch): Promise<void> {
    let lastNews = { stage: "", at: 0 };
    const report = (stage: string, current: number, total: number) => {
      if (stage === lastNews.stage && Date.now() - lastNews.at < SHORTEST_NEWS_MS) return;
      lastNews = { stage, at: Date.now() };
      // A store that is gone needs no news.
      job.note({ status: "processing", stage, current, total }).catch(() => {});
    };
    try {
      const result = await readBatch(batch, JOB_LIMIT_MS, report, () => report("retrying", 0, 0));
      const count = result.products.length;
      await job.note({ status: "completed", stage: "completed", current: count, total: count }, result);
    } catch (error) {
      if (signal.aborted) return;
      const { status, message } = toServiceError(error);
      // What only developers understand, the screen says in its own words.
      await job.note({ status: "failed", message: status === "INTERNAL" ? "" : message });
    }
  }

  return {
    catalogImportAnalyzeWeb: {
      async inSteps(request, step) {
        const batch = await step((call) => openBatch(request, call).batch);
        return toPlain(await readBatch(batch, WAITING_LIMIT_MS, () => {}));
      },
    },
    catalogImportStartWeb: {
      async inSteps(request, step) {
        const { place, batch } = await step((call) => openBatch(request, call));
        const job = new ImportJob(place, step);
        await job.begin();
        runJob(job, batch).catch(() => {});
        return { jobId: job.id };
      },
    },
    catalogImportGetJobResult(request, call) {
      const place = openStore(request, call);
      return toPlain(
        readJobResult(call.draft, call.accountDocuments(place.ownerUid), place, readText(request, "jobId")),
      );
    },
    catalogImportFetchImage: {
      async inSteps(request, step) {
        await step((call) => openStore(request, call));
        const fetchOne = (image: PlainRecord) =>
          fetchImage({ url: readText(image, "url"), sourcePageUrl: readText(image, "sourcePageUrl") }, localSites);
        if (request.images === undefined) return toPlain(await fetchOne(request));
        const images = requireRecords(request, "images");
        if (images.length > MOST_IMAGES)
          throw new ServiceError("INVALID_ARGUMENT", "Son demasiadas imagenes a la vez.");
        return { results: (await Promise.all(images.map(fetchOne))).map(toPlain) };
      },
    },
  };
}

const toPlain = (answer: object) => answer as PlainRecord;

function openStore(request: PlainRecord, call: FunctionCall): StorePlace {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!place.storeId || !call.actsForStore(place, [inventoryEditor])) throw storeAccessRefused();
  return place;
}

function openBatch(request: PlainRecord, call: FunctionCall): { place: StorePlace; batch: ShopBatch } {
  const place = openStore(request, call);
  const url = normalizeImportUrl(request.url);
  if (!url) throw new ServiceError("INVALID_ARGUMENT", "Escribe el enlace de una pagina publica.");
  const cursorOffset = Math.max(0, Math.floor(readNumber(request, "cursorOffset")));
  return { place, batch: { url, batchSize: snapImportBatchSize(request.batchSize), cursorOffset } };
}
