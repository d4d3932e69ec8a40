import { giveWayAfterEmptyStart } from "../buildStart";
import { resolvePublicRouteKind } from "../publicRouteKind";
import { PUBLIC_STARTUP_LABELS } from "../publicStartupTexts";
import { offerRetry, paintStartupShell } from "../startupShell";
import { opensStaffApplication } from "./pageChoices";
import { readAddress } from "./readAddress";

const routeKind = resolvePublicRouteKind(location);
if (routeKind) {
  paintStartupShell(PUBLIC_STARTUP_LABELS[routeKind].loading);
  // A line that is lost right after the page has come takes the start-up script along, which has a better way out.
  const offerReload = ({ target }: Event) => {
    const isEntry = target instanceof HTMLScriptElement && target.type === "module";
    if (isEntry && !window.__quorviPublicStartupRouteKind) offerRetry(() => location.reload());
  };
  window.addEventListener("error", offerReload, true);
} else if (opensStaffApplication(readAddress())) {
  paintStartupShell("Abriendo tu negocio...");
  giveWayAfterEmptyStart();
}
