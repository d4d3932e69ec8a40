import { loadNoticeAhead } from "./cart/BuyerNotice";
import { lateWindow } from "./lateWindow";

/** What buyers open over a store's page. */
export const ProductDetail = lateWindow(() => import("./products/detail/ProductDetail"));
export const CatalogAboutDialog = lateWindow(() => import("./CatalogAboutDialog"));
export const ContactPicker = lateWindow(() => import("./ContactPicker"));
export const OrderWindows = lateWindow(() => import("./cart/OrderWindows"));

/** So that the first tap finds them here. Where that fails, the code is asked for again when one opens. */
export async function loadWindowsAhead(): Promise<void> {
  const windows = [ProductDetail, CatalogAboutDialog, ContactPicker, OrderWindows];
  await Promise.allSettled([...windows.map(({ loadAhead }) => loadAhead()), loadNoticeAhead()]);
}
