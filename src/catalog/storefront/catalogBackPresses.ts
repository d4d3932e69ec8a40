/*
 * Turns a press of the phone's back button into a step back in the catalog. The native bridge is
 * given offerPress, which sends a velmork:back event through the window. takePress answers it
 * while a layer is open, and a press that no listener marks as handled goes on to the browser's
 * history.
 */
import { installNativeBackButtonBridge } from "../../core/native/backButton";
import type { BackPressDetail } from "../../ui/backLayer/backNavigationController";
import type { CatalogRouteState } from "../catalogRouteState";
import type { CatalogNavigation } from "./catalogNavigation";

/** Offers each press of the phone's back button to the topmost window first, then to the page, then to the browser. */
export function followBackPresses(navigation: CatalogNavigation): () => void {
  const takePress = (event: Event) => {
    // Read before stepping back, because the step can change the view.
    const taken = describeTaker(navigation.getView());
    if (!navigation.stepBack()) return;
    Object.assign((event as CustomEvent<BackPressDetail>).detail, { handled: true, ...taken });
    event.stopImmediatePropagation();
  };
  window.addEventListener("velmork:back", takePress);
  const bridge = installNativeBackButtonBridge(offerPress).catch(() => undefined);
  return () => {
    window.removeEventListener("velmork:back", takePress);
    // The bridge may still be installing when the page ends, so its removal waits for it. A failed
    // installation leaves nothing to remove.
    void bridge.then((uninstall) => uninstall?.());
  };
}

function describeTaker({ trackingOpen, productId }: CatalogRouteState): Partial<BackPressDetail> {
  if (trackingOpen) return { handledBy: "public-catalog-order-tracking", decision: "closeCatalogOrderTrackingPage" };
  if (productId) return { handledBy: "public-catalog-product", decision: "closePublicCatalogProduct" };
  return { handledBy: "public-catalog-history", decision: "window.history.back" };
}

function offerPress(): void {
  const detail = { handled: false, source: "public-catalog-native" };
  window.dispatchEvent(new CustomEvent("velmork:back", { detail }));
  if (!detail.handled) history.back();
}
