/** The application's own files on this device. Each build has a cache to itself, and its page comes there last. */
import { BUILD_ID } from "../settings/buildInfo";
import { fetchWholeFile, findStored, fourAtATime, INVOICE_OCR_CACHE_NAME, isHtml, STORED_FILE } from "./storedFiles";

const CACHE_PREFIX = "quorvi-shell-quorvi-sw-build-";
export const SHELL_CACHE = CACHE_PREFIX + BUILD_ID;

const PAGE = "/index.html";
/** Written by the build. */
const FILE_LIST = "/app-files.json";

export const PUBLIC_STARTUP_URL = "/quorvi-public-startup.js?v=2026-09-03-stable-v1";

/** Files whose names stay the same when their content changes. */
const SITE_FILES = [
  PUBLIC_STARTUP_URL,
  "/manifest.webmanifest",
  "/manifest-chats.webmanifest",
  "/pwa-icon-192-v10.png",
  "/pwa-icon-512-v10.png",
  "/pwa-icon-maskable-192-v10.png",
  "/pwa-icon-maskable-512-v10.png",
  "/apple-touch-icon-v10.png",
  "/chat-icon-192-v5.png",
  "/chat-icon-512-v5.png",
  "/chat-favicon-64-v5.png",
  "/favicon.ico",
  "/icons/whatsapp-round.png",
];

interface BuildFiles {
  buildId: string;
  /** Files of the screens that a person can see first. */
  firstScreens: string[];
  otherScreens: string[];
  /** Files for people who read invoices. Earlier builds had none. */
  invoiceReader?: string[];
}

export const openBuildCache = (buildId: string) => caches.open(CACHE_PREFIX + buildId);

/** Stores what a store's own host needs. Its catalogs are stored when a buyer opens them. */
export async function storeSiteFiles(): Promise<void> {
  const cache = await openBuildCache(BUILD_ID);
  await Promise.all(SITE_FILES.map(async (address) => cache.put(address, await fetchWholeFile(address))));
}

/** Fails unless everything is there that this build starts with. */
export async function storeBuild(): Promise<void> {
  await storeSiteFiles();
  const page = await fetchWholeFile(PAGE);
  if ((await readBuildId(page)) !== BUILD_ID) throw new Error("build-was-replaced");
  await storeFirstScreens(BUILD_ID, page);
}

/** Stores the build's first screens, and then the page that opens them. */
export async function storeFirstScreens(buildId: string, page: Response): Promise<void> {
  const { firstScreens } = await fetchFileList(buildId);
  const cache = await openBuildCache(buildId);
  await Promise.all(firstScreens.map((address) => storeAsset(cache, address)));
  // Copied, since a response that came by a detour opens no page.
  await cache.put(PAGE, new Response(page.body, page));
}

/** Stores the screens that nobody has opened since the update. What doesn't arrive now is fetched at the next start. */
export async function storeOtherScreens(buildId: string): Promise<void> {
  const { otherScreens, invoiceReader = [] } = await fetchFileList(buildId);
  const cache = await openBuildCache(buildId);
  const stored = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
  const wanted = (await caches.has(INVOICE_OCR_CACHE_NAME)) ? [...otherScreens, ...invoiceReader] : otherScreens;
  const missing = wanted.filter((address) => !stored.has(address));
  await fourAtATime(missing, (address) => storeAsset(cache, address).catch(() => {}));
}

/** An asset is named after its content: what another build has brought needn't come again. */
async function storeAsset(cache: Cache, address: string): Promise<void> {
  if (await cache.match(address, STORED_FILE)) return;
  await cache.put(address, (await findStored(address)) ?? (await fetchWholeFile(address)));
}

export async function fetchFileList(buildId: string): Promise<BuildFiles> {
  const cache = await openBuildCache(buildId);
  const stored = await cache.match(FILE_LIST);
  const response = stored ?? (await fetchWholeFile(FILE_LIST));
  const files: BuildFiles = await response.clone().json();
  if (files.buildId !== buildId) throw new Error("build-was-replaced");
  if (!stored) await cache.put(FILE_LIST, response);
  return files;
}

export async function deleteOldCaches(lastingCaches: string[], lastingBuild: string): Promise<void> {
  const current = [SHELL_CACHE, CACHE_PREFIX + lastingBuild, ...lastingCaches];
  const names = await caches.keys();
  const old = names.filter((name) => name.toLowerCase().startsWith("quorvi-") && !current.includes(name));
  await Promise.all(old.map((name) => caches.delete(name)));
}

export async function listWholeBuilds(): Promise<string[]> {
  const names = (await caches.keys()).filter((name) => name.startsWith(CACHE_PREFIX));
  const buildIds = names.map((name) => name.slice(CACHE_PREFIX.length));
  const pages = await Promise.all(buildIds.map(findPage));
  return buildIds.filter((_, index) => pages[index]);
}

/** The build's page. It is stored last, so a build whose page is here is complete. */
export const findPage = (buildId: string) => findInBuild(buildId, PAGE);

export function findInBuild(buildId: string, address: string): Promise<Response | undefined> {
  return findStored(address, { cacheName: CACHE_PREFIX + buildId });
}

/** The page's build; empty for a page that isn't the application's. */
export async function readBuildId(page: Response): Promise<string> {
  // A download is opened like a page, and may be large.
  if (!page.ok || !isHtml(page)) return "";
  return /<meta name="quorvi-build" content="([\da-f]+)"/.exec(await page.clone().text())?.[1] ?? "";
}
