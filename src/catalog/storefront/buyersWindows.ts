import { loadNoticeAhead } from "./cart/BuyerNotice";
import { lateWindow } from "./lateWindow";

/** The windows that buyers open over a store's page. */
export const ProductDetail = lateWindow(() => import("./products/detail/ProductDetail"));
export const CatalogAboutDialog = lateWindow(() => import("./CatalogAboutDialog"));
export const ContactPicker = lateWindow(() => import("./ContactPicker"), { hasAddress: false });
export const OrderWindows = lateWindow(() => import("./cart/OrderWindows"));

/**
 * Loads the windows before the first tap needs them. After a failure, the code is requested again when a window opens.
 */
export async function loadWindowsAhead(): Promise<void> {
  const windows = [ProductDetail, CatalogAboutDialog, ContactPicker, OrderWindows];
  await Promise.allSettled([...windows.map(({ loadAhead }) => loadAhead()), loadNoticeAhead()]);
}
