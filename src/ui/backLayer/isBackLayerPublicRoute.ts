import { resolvePublicRouteKind } from "../../core/startup/publicRouteKind";

/** Buyers' pages write their own history: a layer must add nothing to it. */
export function isBackLayerPublicRoute(): boolean {
  return typeof window === "undefined" || resolvePublicRouteKind(window.location) !== undefined;
}
