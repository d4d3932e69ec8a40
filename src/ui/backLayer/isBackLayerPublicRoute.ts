import { resolvePublicRouteKind } from "../../core/startup/publicRouteKind";

/** Whether this is a page for buyers. There `overlayEntries` writes the history for what opens, and not the layers. */
export function isBackLayerPublicRoute(): boolean {
  return typeof window === "undefined" || resolvePublicRouteKind(window.location) !== undefined;
}
