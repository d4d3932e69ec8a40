import { beginPublicCatalog } from "./catalog/storefront/beginCatalog";
import { limitForeignScripts } from "./core/runtime/limitForeignScripts";
import { preloadFile } from "./core/runtime/preloadFile";
import { appCheckScripts, signInScripts, whatsAppSignUpScripts } from "./core/settings/foreignScripts";
import { opensStaffApplication } from "./core/startup/bootScripts/pageChoices";
import { readAddress } from "./core/startup/bootScripts/readAddress";
import { wasStoreLeftOpen } from "./core/startup/lastUse";
import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";

/**
 * Runs inside the page and requests at once what is most likely shown first, instead of one file after the other. For
 * buyers this is the catalog and its code, for people who work in a store the code of its till.
 */
const routeKind = resolvePublicRouteKind(location);
const isForm = routeKind === "customer-form";
const isOnlineStore = routeKind === "premium-store";
// All addresses have the same policy, since a store's own host has the same paths. So each page removes the rights that
// it doesn't need. Catalogs do this later, when they know what their store needs.
if (isForm) limitForeignScripts([...signInScripts, ...appCheckScripts]);
else if (!routeKind) limitForeignScripts([...signInScripts, ...appCheckScripts, ...whatsAppSignUpScripts]);
if (routeKind) {
  const code = preloadCode(isForm ? "quorvi-form-files" : isOnlineStore ? "quorvi-store-files" : "quorvi-buyers-files");
  if (!isForm) beginPublicCatalog(code, () => preloadCode("quorvi-design-files"));
} else if (opensStaffApplication(readAddress()) && wasStoreLeftOpen()) {
  preloadCode("quorvi-till-files");
}

/** Loads the files of a list that the build has written into the page. During development there is none. */
function preloadCode(listName: string): Promise<void>[] {
  const list = document.querySelector<HTMLMetaElement>(`meta[name="${listName}"]`);
  const files = list?.content.split(" ") ?? [];
  return files.map((file) => preloadFile(file, file.endsWith(".css") ? "style" : "script"));
}
