/** What the application gets when it asks for its files: from the network, from the device, or from whichever answers. */
import { withTimeout } from "../runtime/timeLimits";
import { findStandIn, findStoredPage } from "./buildStarts";
import { findPage, PUBLIC_STARTUP_URL, readBuildId, SHELL_CACHE, storeFirstScreens } from "./builds";
import { findStored, isMissingFile, keepCopy } from "./storedFiles";

/** A page that takes longer is opened from the device: a weak signal must not keep a shop closed. */
const PAGE_LIMIT_MS = 4_000;

/**
 * Every address of the site is the same page, so the stored one opens any of them, also while the site itself is down.
 * Without one, the network has all the time it needs.
 */
export async function openPage(event: FetchEvent): Promise<Response> {
  const answer = fetchPage(event.request);
  const newest = answer.then(requireWholeBuild);
  // What a slow line doesn't bring in time is stored for the next start.
  event.waitUntil(newest.catch(() => {}));
  const inTime = await withTimeout(newest, PAGE_LIMIT_MS).catch(() => null);
  return inTime ?? (await findStoredPage().catch(() => undefined)) ?? answer;
}

/**
 * Fetches the page past the browser's own copy, which is of no use at the sign-in or when a page looks for a newer
 * build.
 */
function fetchPage(request: Request): Promise<Response> {
  const { pathname, searchParams } = new URL(request.url);
  const mustBeNew = pathname === "/login" || searchParams.has("quorviLoginBuild");
  return mustBeNew ? fetch(request, { cache: "no-store" }) : fetch(request);
}

/** A new build opens only when all is here that it starts with: on a bad line its page alone would stay white. */
async function requireWholeBuild(page: Response): Promise<Response> {
  // The site has its page for every address: without it, the site itself is out of order.
  if (page.status >= 400) throw new Error(`page-${page.status}`);
  const buildId = await readBuildId(page);
  if (!buildId) return page;
  if (!(await findPage(buildId))) await storeFirstScreens(buildId, page.clone());
  if (await findStandIn(buildId)) throw new Error("build-does-not-start-here");
  return page;
}

/** An asset that is stored is never out of date: its name changes with its content. */
export async function openAsset(event: FetchEvent, cacheName = SHELL_CACHE): Promise<Response> {
  const { url } = event.request;
  return (await findStored(url, { cacheName })) ?? (await findStored(url)) ?? fetchIntoCache(event, cacheName);
}

/** Answers for any other file of the site: with the stored one at once, and from the next time on with the newest. */
export async function openSiteFile(event: FetchEvent): Promise<Response> {
  const newest = fetchIntoCache(event, SHELL_CACHE);
  event.waitUntil(newest.catch(() => {}));
  return (await findStored(event.request.url)) ?? newest;
}

async function fetchIntoCache(event: FetchEvent, cacheName: string): Promise<Response> {
  const { request } = event;
  const answer = await fetch(request);
  // The browser keeps that a file is missing for as long as it would keep the file. A deployment that was taken back has it again.
  const response = answer.status === 404 ? await fetch(request, { cache: "reload" }) : answer;
  event.waitUntil(keepCopy(cacheName, request.url, response));
  return response;
}

/** The script that tells buyers what they are waiting for. The page runs nothing else before it is there. */
export async function networkFirstPublicCatalogStartup(event: FetchEvent, limitMs: number): Promise<Response> {
  const newest = fetchStartupScript(event);
  event.waitUntil(newest.catch(() => {}));
  const inTime = await withTimeout(newest, limitMs).catch(() => null);
  return inTime ?? (await findStored(PUBLIC_STARTUP_URL)) ?? newest;
}

async function fetchStartupScript(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const response = await fetch(request, { cache: "no-store" });
  if (!response.ok || isMissingFile(request.url, response)) throw new Error(`public-startup-${response.status}`);
  event.waitUntil(keepCopy(SHELL_CACHE, PUBLIC_STARTUP_URL, response));
  return response;
}
