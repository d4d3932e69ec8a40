import { createFailure } from "../../core/backend/callableClient";
import { readBase64AsBlob } from "../../core/native/fileContents";
import { toLowerText } from "../../core/rules/text";
import { fetchHostedSiteImage, readBlobAsDataUrl } from "./hostedSiteImage";
import type { CatalogImportClient, FetchedImportImage, ImportImageAddress, ImportScope } from "./importClient";

const BATCH_SIZE = 4;
const MOST_BATCHES_AT_ONCE = 2;
/** How long to collect images, because those that appear together are requested together. */
const GATHERING_MS = 18;
const RETRY_WAITS_MS = [350, 900];

interface ResolveImage {
  image: string;
  /** The address of the page that shows the image. */
  sourcePageUrl: string;
  /** A set that collects the addresses that couldn't be loaded at the first attempt. */
  retriedImageSources?: Set<string>;
}

export interface CatalogImportImageResolver {
  /** Returns the picture as a data URL, which no longer needs its source. */
  resolve(request: ResolveImage): Promise<string>;
  /** Returns the picture as a file. As texts, the pictures of some hundred products would fill a phone's memory. */
  resolveFile(request: ResolveImage): Promise<Blob>;
  clear(): void;
}

interface WaitingImage extends ImportImageAddress {
  resolve(dataUrl: string): void;
  reject(error: unknown): void;
}

/** Loads the pictures of one import. The cloud may get pictures that a page refuses to other sites. */
export function createCatalogImportImageResolver(
  client: Pick<CatalogImportClient, "fetchImage" | "fetchImages">,
  storeId: string,
  ownerUid: string,
): CatalogImportImageResolver {
  const files = new Map<string, Promise<Blob>>();
  const fetchFromCloud = createImageQueue(client, { storeId, ownerUid });

  const fetchWithRetries = async ({ image, sourcePageUrl, retriedImageSources }: ResolveImage): Promise<string> => {
    const direct = await fetchHostedSiteImage(image).catch(() => "");
    if (direct) return direct;
    for (const wait of RETRY_WAITS_MS) {
      try {
        return await fetchFromCloud({ url: image, sourcePageUrl });
      } catch (error) {
        if (!isRetryableImageError(error)) throw error;
      }
      retriedImageSources?.add(image);
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
    return fetchFromCloud({ url: image, sourcePageUrl });
  };

  const resolveFile = async (request: ResolveImage): Promise<Blob> => {
    const { image } = request;
    if (!image || isDataAddress(image)) return readFile(image);
    const known = files.get(image);
    if (known) return known;
    const file = fetchWithRetries(request).then(readFile);
    files.set(image, file);
    return file.catch((error: unknown) => {
      if (files.get(image) === file) files.delete(image);
      throw error;
    });
  };

  return {
    async resolve(request) {
      const { image } = request;
      return !image || isDataAddress(image) ? image : readBlobAsDataUrl(await resolveFile(request));
    },
    resolveFile,
    clear: () => files.clear(),
  };
}

const isDataAddress = (image: string) => /^data:image\//i.test(image);

function readFile(dataAddress: string): Blob {
  const file = readBase64AsBlob(dataAddress, /^data:([^;,]+)/i.exec(dataAddress)?.[1] ?? "");
  if (!file) throw createImageError("catalog-import-image-empty");
  return file;
}

/**
 * Requests a few images at a time from the cloud. Once it refuses to take several, they are requested one by one from
 * then on.
 */
function createImageQueue(client: Pick<CatalogImportClient, "fetchImage" | "fetchImages">, scope: ImportScope) {
  const waiting: WaitingImage[] = [];
  let batchesInFlight = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let takesBatches = client.fetchImages !== undefined;

  const fetchOne = async ({ url, sourcePageUrl, resolve, reject }: WaitingImage) => {
    await client
      .fetchImage({ ...scope, url, sourcePageUrl })
      .then(readImage)
      .then(resolve, reject);
  };

  const fetchBatch = async (batch: WaitingImage[]): Promise<void> => {
    if (!takesBatches || !client.fetchImages) {
      await Promise.all(batch.map(fetchOne));
      return;
    }
    try {
      const images = batch.map(({ url, sourcePageUrl }) => ({ url, sourcePageUrl }));
      const results = readResults(await client.fetchImages({ ...scope, images }), batch.length);
      for (const [index, { resolve, reject }] of batch.entries()) {
        try {
          resolve(readImage(results[index]));
        } catch (error) {
          reject(error);
        }
      }
    } catch (error) {
      if (!isBatchUnsupportedError(error)) {
        for (const { reject } of batch) reject(error);
        return;
      }
      takesBatches = false;
      await fetchBatch(batch);
    }
  };

  const flush = () => {
    while (batchesInFlight < MOST_BATCHES_AT_ONCE && waiting.length > 0) {
      batchesInFlight++;
      void fetchBatch(waiting.splice(0, BATCH_SIZE)).finally(() => {
        batchesInFlight--;
        flush();
      });
    }
  };

  return (image: ImportImageAddress): Promise<string> =>
    new Promise((resolve, reject) => {
      waiting.push({ ...image, resolve, reject });
      if (timer !== undefined || batchesInFlight >= MOST_BATCHES_AT_ONCE) return;
      timer = setTimeout(() => {
        timer = undefined;
        flush();
      }, GATHERING_MS);
    });
}

function readResults(answer: { results?: FetchedImportImage[] } | undefined, count: number): FetchedImportImage[] {
  const results = answer?.results;
  if (Array.isArray(results) && results.length === count) return results;
  throw createFailure("catalog-import-image-batch-invalid-response", { code: "functions/failed-precondition" });
}

function readImage(image: FetchedImportImage | undefined): string {
  if (image?.dataUrl) return image.dataUrl;
  throw createImageError(image?.errorCode || "catalog-import-image-empty");
}

const createImageError = (code: string) => createFailure(code, { code });

const readSigns = (error: unknown) => {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return { code: toLowerText(code), message: toLowerText(message) };
};

/** Returns whether another attempt may bring the image. */
export function isRetryableImageError(error: unknown): boolean {
  const { code, message } = readSigns(error);
  return (
    !code ||
    /unavailable|deadline-exceeded|internal|unknown|aborted/.test(code) ||
    /network|timeout|timed out|fetch failed|econnreset|http-(408|425|429|500|502|503|504)/.test(message)
  );
}

/** Returns whether the cloud only takes one image at a time. */
export function isBatchUnsupportedError(error: unknown): boolean {
  const { code, message } = readSigns(error);
  return (
    /invalid-argument|failed-precondition/.test(code) &&
    /lote|batch|no fue posible importar esta imagen|imagen no usa/.test(message)
  );
}
