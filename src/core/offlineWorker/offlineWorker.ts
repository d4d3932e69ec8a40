/**
 * Keeps the application's own files on the device, so that a shop opens without a network. A new worker waits until the
 * pages of the old build are closed, or until one of them tells it to take over.
 */
import { INVENTORY_MEDIA_CACHE_NAME } from "../runtime/mediaRequestCache";
import { withTimeout } from "../runtime/timeLimits";
import { BUILD_ID } from "../settings/buildInfo";

declare const self: ServiceWorkerGlobalScope;
/** The built files that the application's first page needs. The build fills them in. */
declare const __APP_ASSETS__: string[];

const SHELL_CACHE = `quorvi-shell-quorvi-sw-build-${BUILD_ID}`;

/** Caches that outlive a build; the pages fill them. */
const LASTING_CACHES = [INVENTORY_MEDIA_CACHE_NAME];

const PAGE = "/index.html";
const PUBLIC_STARTUP_SCRIPT = "/quorvi-public-startup.js";

const SHELL_FILES = [
  PAGE,
  `${PUBLIC_STARTUP_SCRIPT}?v=2026-09-03-stable-v1`,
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
  ...__APP_ASSETS__,
];

/** What must come from the network to be of any use: sign-in pages and the news of what is deployed. */
const LIVE_PATHS = /^\/(__\/(auth|firebase)(\/|$)|live-updates\/|login-version\.json$|downloads\/android-apk\.json$)/;

/** Modules are asked for in another way than they were stored; the file is the same. */
const STORED_FILE = { ignoreVary: true };

/** A page that takes longer is opened from the device: a weak signal must not keep a shop closed. */
const PAGE_LIMIT_MS = 4_000;

self.addEventListener("install", (event) => event.waitUntil(storeShell()));
self.addEventListener("activate", (event) => event.waitUntil(deleteOldCaches().then(() => self.clients.claim())));
self.addEventListener("message", ({ data }) => {
  if (data?.type === "SKIP_WAITING") void self.skipWaiting();
});
self.addEventListener("fetch", (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== "GET" || origin !== self.location.origin || LIVE_PATHS.test(pathname)) return;
  if (request.mode === "navigate") event.respondWith(openPage(request));
  else if (pathname === PUBLIC_STARTUP_SCRIPT) event.respondWith(fetchNewest(request));
  else event.respondWith(openStored(request));
});

async function storeShell(): Promise<void> {
  const shell = await caches.open(SHELL_CACHE);
  // Past the browser's own cache, which may still hold the files of the build before.
  await shell.addAll(SHELL_FILES.map((address) => new Request(address, { cache: "reload" })));
}

async function deleteOldCaches(): Promise<void> {
  const current = [SHELL_CACHE, ...LASTING_CACHES];
  const names = await caches.keys();
  const old = names.filter((name) => name.toLowerCase().startsWith("quorvi-") && !current.includes(name));
  await Promise.all(old.map((name) => caches.delete(name)));
}

/**
 * Every address of the site is the same page, so the stored one opens any of them, also while the site itself is down.
 * Without one, the network has all the time it needs.
 */
async function openPage(request: Request): Promise<Response> {
  const answer = fetch(request);
  const inTime = await withTimeout(answer, PAGE_LIMIT_MS).catch(() => null);
  if (inTime && inTime.status < 500) return inTime;
  return (await caches.match(PAGE, STORED_FILE)) ?? answer;
}

async function fetchNewest(request: Request): Promise<Response> {
  try {
    return await fetch(request, { cache: "no-store" });
  } catch (error) {
    return (await caches.match(request, STORED_FILE)) ?? Promise.reject(error);
  }
}

/** A file's name changes with its content, so what is stored is never out of date. */
async function openStored(request: Request): Promise<Response> {
  const stored = await caches.match(request, STORED_FILE);
  if (stored) return stored;
  const response = await fetch(request);
  // Where a file is missing, as during a deployment, the site answers with its page.
  const isPage = response.headers.get("Content-Type")?.startsWith("text/html");
  if (response.status === 200 && !isPage) {
    const shell = await caches.open(SHELL_CACHE);
    // A full disk keeps no copy, and the page gets its file all the same.
    await shell.put(request, response.clone()).catch(() => {});
  }
  return response;
}
