import { lateWindow } from "./lateWindow";

/** What buyers open over a store's page. */
export const ProductDetail = lateWindow(() => import("./products/detail/ProductDetail"));
export const CatalogAboutDialog = lateWindow(() => import("./CatalogAboutDialog"));
export const ContactPicker = lateWindow(() => import("./ContactPicker"));
export const OrderWindows = lateWindow(() => import("./cart/OrderWindows"));

/** So that the first tap finds them here. Where that fails, the code is asked for again when one opens. */
export async function loadWindowsAhead(): Promise<void> {
  await Promise.allSettled(
    [ProductDetail, CatalogAboutDialog, ContactPicker, OrderWindows].map(({ loadAhead }) => loadAhead()),
  );
}
