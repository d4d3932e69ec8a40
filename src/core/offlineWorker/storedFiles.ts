/** How the worker keeps copies of files. */

/** Modules are asked for in another way than they were stored; the file is the same. */
export const STORED_FILE = { ignoreVary: true };

/** This cache exists once somebody has read an invoice on this device. */
export const INVOICE_OCR_CACHE_NAME = "quorvi-invoice-ocr-tesseract-7.0.0-spa-v1";

export function isHtml({ headers }: Response): boolean {
  return headers.get("Content-Type")?.startsWith("text/html") ?? false;
}

/**
 * Whether a page came instead of a file: while a file is missing, as during a deployment, the site answers with its
 * page and a status of success.
 */
export function isMissingFile(address: string, response: Response): boolean {
  return isHtml(response) && /\.(?!html$)\w+$/.test(new URL(address, location.origin).pathname);
}

/**
 * Finds a stored file in any cache. A page stored in the place of a file, as earlier workers did it, doesn't count.
 * Where the browser can't read its caches, the network has to do.
 */
export async function findStored(address: string, options?: MultiCacheQueryOptions): Promise<Response | undefined> {
  const stored = await caches.match(address, { ...STORED_FILE, ...options }).catch(() => undefined);
  return stored && !isMissingFile(address, stored) ? stored : undefined;
}

/** A success, or a photo from a site that lets nobody read it. */
export function isCacheablePublicResponse({ ok, type }: Response): boolean {
  return ok || type === "opaque";
}

/** Needn't be waited for. A full disk keeps no copy, and the page gets its file all the same. */
export async function keepCopy(cacheName: string, address: string, response: Response): Promise<void> {
  if (!isCacheablePublicResponse(response) || isMissingFile(address, response)) return;
  const copy = response.clone();
  await caches
    .open(cacheName)
    .then((cache) => cache.put(address, copy))
    .catch(() => {});
}

/** Fails where the file isn't there: half of a build or of a catalog opens nothing. */
export async function fetchWholeFile(address: string): Promise<Response> {
  // The page has just loaded many of them, and their names change with their content.
  const isAsset = new URL(address, location.origin).pathname.startsWith("/assets/");
  const held = isAsset && (await fetch(address, { mode: "same-origin" }));
  if (held && isWhole(address, held)) return held;
  // Past the browser's own cache, which may still hold the files of the build before, or that one was missing.
  const response = await fetch(address, { mode: "same-origin", cache: "reload" });
  if (!isWhole(address, response)) throw new Error(`file-missing: ${address}`);
  return response;
}

const isWhole = (address: string, response: Response) => response.ok && !isMissingFile(address, response);

const DOWNLOADS_AT_ONCE = 4;

/** Leaves room on the line for what a person asks for meanwhile. */
export async function fourAtATime<Item>(items: Item[], work: (item: Item) => Promise<void>): Promise<void> {
  const waiting = items.values();
  const workOn = async () => {
    for (const item of waiting) await work(item);
  };
  await Promise.all(Array.from({ length: Math.min(DOWNLOADS_AT_ONCE, items.length) }, workOn));
}
