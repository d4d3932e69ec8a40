import { INVENTORY_MEDIA_CACHE_NAME } from "../runtime/mediaRequestCache";

/** Which of the offline worker's caches each occasion empties. Product photos survive all of them. */

const OFFLINE_CATALOG_AND_OCR_CACHES = [
  "quorvi-invoice-ocr-",
  "quorvi-public-catalog-data-",
  "quorvi-public-catalog-media-",
];

/** The build changed, or a person asked for fresh files. */
export function purgeStaleAppCaches(): Promise<void> {
  return deleteCaches((name) => isDisposable(name) && !startsWithAny(name, OFFLINE_CATALOG_AND_OCR_CACHES));
}

/** The application doesn't start any more. */
export function purgeCachesForRecovery(): Promise<void> {
  return deleteCaches(isDisposable);
}

/** A part of the application didn't arrive: the stored page names files that a new build has replaced. */
export function purgeCachesAfterModuleFailure(): Promise<void> {
  return deleteCaches((name) => startsWithAny(name, ["quorvi-shell-", "quorvi-public-catalog-"]));
}

/** A buyer asked to try again. */
export function purgeCachesForPublicRetry(): Promise<void> {
  return deleteCaches((name) =>
    startsWithAny(name, ["quorvi-shell-", "quorvi-public-catalog-v", "quorvi-public-catalog-data-"]),
  );
}

function isDisposable(name: string): boolean {
  return name.startsWith("quorvi-") && name !== INVENTORY_MEDIA_CACHE_NAME;
}

function startsWithAny(name: string, beginnings: string[]): boolean {
  return beginnings.some((beginning) => name.startsWith(beginning));
}

async function deleteCaches(isStale: (lowerCaseName: string) => boolean): Promise<void> {
  if (!("caches" in globalThis)) return;
  const names = await caches.keys();
  await Promise.all(names.filter((name) => isStale(name.toLowerCase())).map((name) => caches.delete(name)));
}
