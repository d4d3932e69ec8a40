import { normalizeImportUrl } from "../../src/inventory/import/importAddress";
import { snapImportBatchSize } from "../../src/inventory/import/importSession";
import { fetchImage } from "../catalogImport/fetchImages";
import { beginJob, readJobResult } from "../catalogImport/importJobs";
import { type ImportSurroundings, readBatch } from "../catalogImport/readBatch";
import type { ShopBatch } from "../catalogImport/readShop";
import { countReading } from "../deviceAccess/namelessReadings";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readNumber, readText, requireRecords } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { inventoryEditor } from "../rights/profileRights";
import type { StorePlace } from "../storePlace";

/**
 * After this time no further page is opened. A device waits at most 70 seconds for its answer, and the last page may
 * take half a minute.
 */
const WAITING_LIMIT_MS = 30_000;
const MOST_IMAGES = 8;

/** Reads other people's web pages for those who turn them into products. */
export function createCatalogImportFunctions(surroundings: ImportSurroundings): FunctionGroup {
  const { localSites } = surroundings;
  return {
    catalogImportAnalyzeWeb: {
      async inSteps(request, step) {
        const batch = await step((call) => openBatch(request, call).batch);
        return toPlain(await readBatch(batch, surroundings, { limitMs: WAITING_LIMIT_MS, report: () => {} }));
      },
    },
    catalogImportStartWeb(request, call) {
      const { place, batch } = openBatch(request, call);
      return { jobId: beginJob(call.draft, place, batch) };
    },
    catalogImportGetJobResult(request, call) {
      const place = openStore(request, call);
      return toPlain(
        readJobResult(call.draft, call.accountDocuments(place.ownerUid), place, readText(request, "jobId")),
      );
    },
    catalogImportFetchImage: {
      async inSteps(request, step) {
        await step((call) => countReading(call, openStore(request, call).ownerUid));
        const fetchOne = (image: PlainRecord) =>
          fetchImage({ url: readText(image, "url"), sourcePageUrl: readText(image, "sourcePageUrl") }, localSites);
        if (request.images === undefined) return toPlain(await fetchOne(request));
        const images = requireRecords(request, "images");
        if (images.length > MOST_IMAGES)
          throw new ServiceError("INVALID_ARGUMENT", "Son demasiadas imágenes a la vez.");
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
  if (!url) throw new ServiceError("INVALID_ARGUMENT", "Escribe el enlace de una página pública.");
  countReading(call, place.ownerUid);
  const cursorOffset = Math.max(0, Math.floor(readNumber(request, "cursorOffset")));
  return { place, batch: { url, batchSize: snapImportBatchSize(request.batchSize), cursorOffset } };
}
