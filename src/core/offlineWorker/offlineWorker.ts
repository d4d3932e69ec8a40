/**
 * Works for all pages of the site and apart from them: it keeps the application, its photos and buyers' catalogs on the
 * device, and receives pushes. A new worker waits until the pages of the old build are closed, or until one of them
 * tells it to take over.
 */
import { INVENTORY_MEDIA_CACHE_NAME } from "../runtime/mediaRequestCache";
import { withTimeout } from "../runtime/timeLimits";
import {
  BUILD_FAILED,
  BUILD_QUESTION,
  BUILD_STARTED,
  FETCH_SCREENS,
  PREPARE_INVOICE_OCR,
  PREPARE_PUBLIC_CATALOG,
  PUBLIC_CATALOG_READY,
} from "../runtime/workerMessages";
import { BUILD_ID, SW_VERSION } from "../settings/buildInfo";
import { resolvePublicRouteKind } from "../startup/publicRouteKind";
import { networkFirstPublicCatalogStartup, openAsset, openPage, openSiteFile } from "./appFiles";
import { findLastStarted, findStandIn, noteFailure, noteStart, noteTakeover } from "./buildStarts";
import { deleteOldCaches, SHELL_CACHE, storeBuild, storeOtherScreens, storeSiteFiles } from "./builds";
import {
  IS_STOREFRONT_ORIGIN,
  isPublicCatalogPath,
  networkFirstPublicCatalogData,
  networkFirstPublicCatalogNavigation,
  PUBLIC_CATALOG_CACHE_NAME,
  PUBLIC_CATALOG_MEDIA_CACHE_NAME,
} from "./catalogFiles";
import { preparePublicCatalogOffline } from "./catalogPreparation";
import { cacheInvoiceOcrAsset, precacheInvoiceOcrAssets } from "./invoiceOcr";
import {
  cacheFirstPublicCatalogImage,
  isInventoryMediaStorageRequest,
  isPublicCatalogImageRequest,
  openForeignPhoto,
} from "./photos";
import { followTap, listShellWindows, receivePush } from "./pushNotices";
import { INVOICE_OCR_CACHE_NAME } from "./storedFiles";

declare const self: ServiceWorkerGlobalScope;

/** Caches that outlive the builds. */
const LASTING_CACHES = [
  INVENTORY_MEDIA_CACHE_NAME,
  PUBLIC_CATALOG_CACHE_NAME,
  PUBLIC_CATALOG_MEDIA_CACHE_NAME,
  INVOICE_OCR_CACHE_NAME,
];

/** After this time the update is offered without the remaining screens, which follow once it has started. */
const OTHER_SCREENS_LIMIT_MS = 60_000;

self.addEventListener("install", (event) => event.waitUntil(install()));
self.addEventListener("activate", (event) => event.waitUntil(takeOver()));
self.addEventListener("fetch", answerRequest);
self.addEventListener("message", (event) => event.waitUntil(answerMessage(event)));
self.addEventListener("push", (event) => event.waitUntil(receivePush(event.data)));
self.addEventListener("notificationclick", (event) => event.waitUntil(followTap(event.notification)));

async function install(): Promise<void> {
  if (IS_STOREFRONT_ORIGIN) return storeSiteFiles();
  await storeBuild();
  // If the build has already been opened from the site and failed, nobody should be offered it as an update.
  if (await findStandIn(BUILD_ID)) throw new Error("build-does-not-start-here");
  // A till may change to its update when the network is gone. The first visit has better uses for the line.
  const isTillOpen = (await findLastStarted(BUILD_ID)) && (await listShellWindows()).length > 0;
  if (isTillOpen) await withTimeout(storeOtherScreens(BUILD_ID), OTHER_SCREENS_LIMIT_MS).catch(() => {});
}

async function takeOver(): Promise<void> {
  await deleteOldCaches(LASTING_CACHES, await findLastStarted(BUILD_ID));
  // A full disk keeps no note, and the worker takes over all the same.
  await noteTakeover().catch(() => {});
  await self.clients.claim();
}

interface Asked {
  request: Request;
  url: URL;
  isOurs: boolean;
}

/** A rule without an answer leaves the request alone, as if there were no worker. */
type Rule = [matches: (asked: Asked) => boolean, answer?: (event: FetchEvent) => Promise<Response>];

const at = (path: RegExp) => (asked: Asked) => path.test(asked.url.pathname);
const onStorefront = (path: RegExp) => (asked: Asked) => IS_STOREFRONT_ORIGIN && at(path)(asked);
const isWrite = ({ request }: Asked) => request.method !== "GET";
const isForeign = ({ isOurs }: Asked) => !isOurs;
/** Browser extensions show pictures of their own, which only they can fetch. */
const isForeignPhoto = ({ request, url, isOurs }: Asked) =>
  !isOurs && /^https?:$/.test(url.protocol) && (request.destination === "image" || isInventoryMediaStorageRequest(url));
const isNavigation = ({ request }: Asked) => request.mode === "navigate";
const isCatalogNavigation = (asked: Asked) => isNavigation(asked) && isPublicCatalogPath(asked.url.href);
/** The shop's pages wait for this script too, and it does nothing there: they take the stored one. */
const isStartupScriptForBuyers = (asked: Asked) =>
  at(/^\/quorvi-public-startup\.js$/)(asked) &&
  resolvePublicRouteKind(new URL(asked.request.referrer, location.origin)) !== undefined;
const fetchNewest = ({ request }: FetchEvent) => fetch(request, { cache: "no-store" });

/** The first that matches answers. */
const RULES: Rule[] = [
  [isWrite],
  [({ request }) => isPublicCatalogImageRequest(request), cacheFirstPublicCatalogImage],
  [isForeignPhoto, openForeignPhoto],
  [isForeign],
  [at(/^\/__\/(auth|firebase)(\/|$)/), fetchNewest],
  [at(/^\/ocr\/tesseract\/v7\.0\.0\//), cacheInvoiceOcrAsset],
  [at(/^\/login-version\.json$/), fetchNewest],
  [at(/^\/(live-updates\/|downloads\/android-apk\.json$)/)],
  [isStartupScriptForBuyers, (event) => networkFirstPublicCatalogStartup(event, 1_200)],
  [isCatalogNavigation, (event) => networkFirstPublicCatalogNavigation(event, 8_000)],
  [onStorefront(/^\/__quorvi\/catalog-snapshots\//), (event) => networkFirstPublicCatalogData(event, 1_200)],
  [onStorefront(/^\/manifest\.catalog\.webmanifest$/), (event) => networkFirstPublicCatalogData(event, 1_800)],
  [onStorefront(/^\/assets\//), (event) => openAsset(event, PUBLIC_CATALOG_CACHE_NAME)],
  [(asked) => isNavigation(asked) || at(/^\/$|\.html$/)(asked), openPage],
  [at(/^\/assets\//), (event) => openAsset(event, SHELL_CACHE)],
  [() => true, openSiteFile],
];

function answerRequest(event: FetchEvent): void {
  const url = new URL(event.request.url);
  const asked = { request: event.request, url, isOurs: url.origin === location.origin };
  const answer = RULES.find(([matches]) => matches(asked))?.[1];
  if (answer) event.respondWith(answer(event));
}

async function answerMessage({ data, ports, source }: ExtendableMessageEvent): Promise<void> {
  const reply = (answer: object) => {
    ports[0]?.postMessage(answer);
    source?.postMessage(answer);
  };
  switch (data?.type) {
    case "SKIP_WAITING":
      void self.skipWaiting();
      break;
    case "GET_VERSION":
      reply({ type: "QUORVI_SW_VERSION", version: SW_VERSION, cacheName: SHELL_CACHE });
      break;
    case PREPARE_INVOICE_OCR:
      reply({ type: "QUORVI_INVOICE_OCR_OFFLINE_READY", ...(await precacheInvoiceOcrAssets()) });
      break;
    case PREPARE_PUBLIC_CATALOG: {
      const result = await preparePublicCatalogOffline(data).catch(() => ({ cachedCount: 0, totalCount: 0 }));
      reply({ type: PUBLIC_CATALOG_READY, ...result });
      break;
    }
    case BUILD_STARTED:
      await noteStart(data.buildId);
      await storeOtherScreens(data.buildId).catch(() => {});
      break;
    case FETCH_SCREENS:
      await storeOtherScreens(data.buildId).catch(() => {});
      break;
    case BUILD_FAILED:
      ports[0]?.postMessage(await noteFailure(data.buildId));
      break;
    case BUILD_QUESTION:
      ports[0]?.postMessage(!(await findStandIn(data.buildId)));
  }
}
