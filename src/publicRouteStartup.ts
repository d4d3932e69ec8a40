import { shareRunning } from "./core/runtime/shareRunning";
import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";
import { PUBLIC_STARTUP_LABELS } from "./core/startup/publicStartupTexts";
import { paintStartupShell } from "./core/startup/startupShell";
import { loadBuyersPage } from "./shell/buyersPages";

/**
 * Shows buyers what is loading and requests the application before the entry does anything else, since they may have a
 * slow line.
 */
export function startPublicRoute(): void {
  const shownKind = window.__quorviPublicStartupRouteKind;
  const routeKind = shownKind ?? resolvePublicRouteKind(location);
  if (!routeKind) return;
  // Only drawn if the page's start-up script hasn't done it yet. Its text may be more recent, and already say that the
  // wait is long.
  if (!shownKind) paintStartupShell(PUBLIC_STARTUP_LABELS[routeKind].loading);
  warmAppModules(routeKind);
  learnSpanish();
  performance.mark("quorvi-public-startup-visible");
}

/**
 * Requests the code of the application and of the buyers' page at the same time. The entry loads them again in order,
 * and handles their failures.
 */
function warmAppModules(routeKind: string): void {
  loadApp().catch(() => {});
  loadBuyersPage(routeKind).catch(() => {});
}

const shareApp = shareRunning(() => import("./shell/App"));

/** Loads the application. It waits for its page, and Safari takes it for ready when it is imported again meanwhile. */
export const loadApp = () => shareApp("app");

/**
 * Loads the rules for writing numbers and sorting names in Spanish, which takes a slow phone a tenth of a second. Now
 * the phone is only waiting for the network.
 */
function learnSpanish(): void {
  Intl.NumberFormat("es-CO");
  Intl.Collator("es");
}
