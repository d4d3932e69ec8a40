import { beginPublicCatalog } from "./catalog/storefront/beginCatalog";
import { preloadFile } from "./core/runtime/preloadFile";
import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";

/**
 * Runs inside the page, on those for a store's buyers: their catalog and the code that shows it are asked for at once, and not
 * one after the other.
 */
const routeKind = resolvePublicRouteKind(location);
if (routeKind) {
  const isForm = routeKind === "customer-form";
  const code = preloadCode(isForm ? "quorvi-form-files" : "quorvi-buyers-files");
  if (!isForm) beginPublicCatalog(code);
}

/** The build names the files; in development there are none. */
function preloadCode(listName: string): Promise<unknown> {
  const list = document.querySelector<HTMLMetaElement>(`meta[name="${listName}"]`);
  const files = list?.content.split(" ") ?? [];
  return Promise.all(files.map((file) => preloadFile(file, file.endsWith(".css") ? "style" : "script")));
}
