import type { PosStores } from "../sale/posSaleState";
import { loadLocalSavedCarts, saveLocalSavedCarts } from "../storage/localSavedCarts";
import type { SavedCart } from "./savedCart";

/** Those of this device. Another window of it can have added some since. */
export function showDeviceSavedCarts({ sale, shell }: PosStores): void {
  sale.setState({ deviceSavedCarts: loadLocalSavedCarts(shell.getState().settings.activeStoreId) });
}

/** False when the device had no room for the change. */
export function changeDeviceSavedCarts(
  { sale, shell }: PosStores,
  change: (carts: SavedCart[]) => SavedCart[],
): boolean {
  const storeId = shell.getState().settings.activeStoreId;
  const isStored = saveLocalSavedCarts(storeId, change(loadLocalSavedCarts(storeId)));
  // What isn't kept isn't listed: it would be charged besides the cart that it came from.
  sale.setState({ deviceSavedCarts: loadLocalSavedCarts(storeId) });
  return isStored;
}

/** It was charged, or deleted: nobody finds it here any more. */
export function forgetSavedCart(stores: PosStores, cartId: string): void {
  if (!cartId) return;
  const dropCart = (carts: SavedCart[]) => carts.filter(({ id }) => id !== cartId);
  changeDeviceSavedCarts(stores, dropCart);
  stores.sale.setState(({ cloudSavedCarts }) => ({ cloudSavedCarts: dropCart(cloudSavedCarts) }));
}

/** In the place of an older copy, or new. */
export function putSavedCartFirst(carts: readonly SavedCart[], cart: SavedCart): SavedCart[] {
  return [cart, ...carts.filter(({ id }) => id !== cart.id)];
}
