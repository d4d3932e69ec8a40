import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";
import { PUBLIC_STARTUP_LABELS } from "./core/startup/publicStartupTexts";
import { paintStartupShell } from "./core/startup/startupShell";
import { loadBuyersPage } from "./shell/buyersPages";

/**
 * Buyers wait on slow lines: before the entry does anything else, their page says what is loading, and the application
 * is on its way.
 */
export function startPublicRoute(): void {
  const shownKind = window.__quorviPublicStartupRouteKind;
  const routeKind = shownKind ?? resolvePublicRouteKind(location);
  if (!routeKind) return;
  // What the page's start-up script shows is never older than this: it may already say that the wait is long.
  if (!shownKind) paintStartupShell(PUBLIC_STARTUP_LABELS[routeKind].loading);
  warmAppModules(routeKind);
  learnSpanish();
  performance.mark("quorvi-public-startup-visible");
}

/** The entry loads the first again, which loads the second, and handles their failure. */
function warmAppModules(routeKind: string): void {
  import("./shell/App").catch(() => {});
  loadBuyersPage(routeKind).catch(() => {});
}

/** A slow phone takes a tenth of a second to learn how a language writes numbers and sorts names. Now it only waits for the line. */
function learnSpanish(): void {
  Intl.NumberFormat("es-CO");
  Intl.Collator("es");
}
