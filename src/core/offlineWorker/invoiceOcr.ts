/** What reads an invoice's text from its photo. It is large, so it comes when the scanner first asks for it. */
import { fetchWholeFile, INVOICE_OCR_CACHE_NAME, keepCopy } from "./storedFiles";

const INVOICE_OCR_ASSETS = [
  "worker.min.js",
  "spa.traineddata.gz",
  "tesseract-core-lstm.wasm.js",
  "tesseract-core-simd-lstm.wasm.js",
  "tesseract-core-relaxedsimd-lstm.wasm.js",
].map((file) => `/ocr/tesseract/v7.0.0/${file}`);

const SAME_FILE = { ignoreSearch: true, ignoreVary: true };

/** Returns how many of the files are on the device afterwards. */
export async function precacheInvoiceOcrAssets() {
  const store = async (address: string) => {
    const cache = await caches.open(INVOICE_OCR_CACHE_NAME);
    if (!(await cache.match(address, SAME_FILE))) await cache.put(address, await fetchWholeFile(address));
  };
  const results = await Promise.allSettled(INVOICE_OCR_ASSETS.map(store));
  const cachedCount = results.filter(({ status }) => status === "fulfilled").length;
  return { ready: cachedCount === INVOICE_OCR_ASSETS.length, cachedCount, totalCount: INVOICE_OCR_ASSETS.length };
}

export async function cacheInvoiceOcrAsset(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const cache = await caches.open(INVOICE_OCR_CACHE_NAME);
  const stored = await cache.match(request, SAME_FILE);
  if (stored) return stored;
  const response = await fetch(request);
  event.waitUntil(keepCopy(INVOICE_OCR_CACHE_NAME, request.url, response));
  return response;
}
