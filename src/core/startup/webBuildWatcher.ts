import { toText } from "../rules/text";
import { APP_UPDATE_EVENT } from "./offlineWorkerRegistration";

interface WatcherOptions {
  buildId: string;
  /** Whether a reload would interrupt nobody. */
  canRefresh: () => boolean;
}

const MIN_INTERVAL_MS = 15_000;
const ANSWER_LIMIT_MS = 8_000;
const WINDOW_EVENTS = ["focus", "pageshow", "online", APP_UPDATE_EVENT];
const RELOAD_PARAM = "quorviLoginBuild";

/**
 * Brings a page that stands open at the sign-in to the newest build. The build is named in the address that it reloads
 * to: a server that goes on sending the old files gets one reload, not one after the other.
 */
export function startWebBuildWatcher({ buildId, canRefresh }: WatcherOptions): () => void {
  let isOver = false;
  let lastCheckMs = Number.NEGATIVE_INFINITY;
  let running: AbortController | undefined;

  const mayReload = () => !isOver && !document.hidden && navigator.onLine && canRefresh();

  const check = async () => {
    // Not the time of day, which somebody may put back.
    const now = performance.now();
    if (running || now - lastCheckMs < MIN_INTERVAL_MS || !mayReload()) return;
    lastCheckMs = now;
    running = new AbortController();
    const limit = setTimeout(() => running?.abort(), ANSWER_LIMIT_MS);
    try {
      const newestId = await fetchDeployedBuildId(running.signal);
      if (newestId && newestId !== buildId && mayReload()) reloadInto(newestId);
    } catch {
      // The next look comes with the next sign of life.
    } finally {
      clearTimeout(limit);
      running = undefined;
    }
  };

  const reloadInto = (newestId: string) => {
    const address = new URL(window.location.href);
    if (address.searchParams.get(RELOAD_PARAM) === newestId) return;
    address.searchParams.set(RELOAD_PARAM, newestId);
    isOver = true;
    window.location.replace(address);
  };

  for (const event of WINDOW_EVENTS) window.addEventListener(event, check);
  document.addEventListener("visibilitychange", check);
  void check();
  return () => {
    isOver = true;
    running?.abort();
    for (const event of WINDOW_EVENTS) window.removeEventListener(event, check);
    document.removeEventListener("visibilitychange", check);
  };
}

/** Which build the site has now; empty where it doesn't tell. */
export async function fetchDeployedBuildId(signal: AbortSignal): Promise<string> {
  const answer = await fetch(`/login-version.json?check=${Date.now()}`, {
    cache: "no-store",
    credentials: "omit",
    signal,
  });
  if (!answer.ok || !answer.headers.get("Content-Type")?.includes("application/json")) return "";
  const { buildId } = (await answer.json()) as { buildId?: unknown };
  return /^[\da-f]{12,40}$/.exec(toText(buildId))?.[0] ?? "";
}
