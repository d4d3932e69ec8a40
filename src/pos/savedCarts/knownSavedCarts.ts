import type { PosStores } from "../sale/posSaleState";
import { loadLocalSavedCarts, saveLocalSavedCarts } from "../storage/localSavedCarts";
import type { SavedCart } from "./savedCart";

/** Shows this device's carts. Another window may have added some since. */
export function showDeviceSavedCarts({ sale, shell }: PosStores): void {
  sale.setState({ deviceSavedCarts: loadLocalSavedCarts(shell.getState().settings.activeStoreId) });
}

/** Changes the device's carts. Returns false if it had no room. */
export function changeDeviceSavedCarts(
  { sale, shell }: PosStores,
  change: (carts: SavedCart[]) => SavedCart[],
): boolean {
  const storeId = shell.getState().settings.activeStoreId;
  const isStored = saveLocalSavedCarts(storeId, change(loadLocalSavedCarts(storeId)));
  // A cart that couldn't be stored isn't listed: it would be charged besides the cart that it came from.
  sale.setState({ deviceSavedCarts: loadLocalSavedCarts(storeId) });
  return isStored;
}

/** Removes a cart that was charged or deleted. */
export function forgetSavedCart(stores: PosStores, cartId: string): void {
  if (!cartId) return;
  const dropCart = (carts: SavedCart[]) => carts.filter(({ id }) => id !== cartId);
  changeDeviceSavedCarts(stores, dropCart);
  stores.sale.setState(({ cloudSavedCarts }) => ({ cloudSavedCarts: dropCart(cloudSavedCarts) }));
}

/** Lists a cart as another device has changed it. What was changed here of it is in the cart on the screen. */
export function showChangedSavedCart(stores: PosStores, changed: SavedCart): void {
  changeDeviceSavedCarts(stores, (carts) => carts.map((cart) => (cart.id === changed.id ? changed : cart)));
  stores.sale.setState(({ cloudSavedCarts }) => ({ cloudSavedCarts: putSavedCartFirst(cloudSavedCarts, changed) }));
}

/** Puts a cart first, in place of an older copy. */
export function putSavedCartFirst(carts: readonly SavedCart[], cart: SavedCart): SavedCart[] {
  return [cart, ...carts.filter(({ id }) => id !== cart.id)];
}
