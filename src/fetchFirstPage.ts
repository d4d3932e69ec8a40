import { beginPublicCatalog } from "./catalog/storefront/beginCatalog";
import { limitForeignScripts } from "./core/runtime/limitForeignScripts";
import { preloadFile } from "./core/runtime/preloadFile";
import { appCheckScripts, signInScripts, whatsAppSignUpScripts } from "./core/settings/foreignScripts";
import { opensStaffApplication } from "./core/startup/bootScripts/pageChoices";
import { readAddress } from "./core/startup/bootScripts/readAddress";
import { wasStoreLeftOpen } from "./core/startup/lastUse";
import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";

/**
 * Runs inside the page: what most likely shows first is asked for at once, and not one after the other. For a store's buyers
 * that is their catalog and the code that shows it, for those who work in a store the code of its till.
 */
const routeKind = resolvePublicRouteKind(location);
const isForm = routeKind === "customer-form";
const isOnlineStore = routeKind === "premium-store";
// Every address has the same policy, since a store's own host has the same paths. Catalogs wait for what their store needs.
if (isForm) limitForeignScripts([...signInScripts, ...appCheckScripts]);
else if (!routeKind) limitForeignScripts([...signInScripts, ...appCheckScripts, ...whatsAppSignUpScripts]);
if (routeKind) {
  const code = preloadCode(isForm ? "quorvi-form-files" : isOnlineStore ? "quorvi-store-files" : "quorvi-buyers-files");
  if (!isForm) beginPublicCatalog(code, () => preloadCode("quorvi-design-files"));
} else if (opensStaffApplication(readAddress()) && wasStoreLeftOpen()) {
  preloadCode("quorvi-till-files");
}

/** The build names the files; in development there are none. */
function preloadCode(listName: string): Promise<void>[] {
  const list = document.querySelector<HTMLMetaElement>(`meta[name="${listName}"]`);
  const files = list?.content.split(" ") ?? [];
  return files.map((file) => preloadFile(file, file.endsWith(".css") ? "style" : "script"));
}
