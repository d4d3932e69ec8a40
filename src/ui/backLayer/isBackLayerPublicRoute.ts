import { resolvePublicRouteKind } from "../../core/startup/publicRouteKind";

/** On buyers' pages what opens writes the history as `overlayEntries` says, and not as a layer. */
export function isBackLayerPublicRoute(): boolean {
  return typeof window === "undefined" || resolvePublicRouteKind(window.location) !== undefined;
}
