import type { StoreRow } from "../../core/rules/storeRow";
import { clearPosCart } from "../cart/clearPosCart";
import { leaveOutSold } from "../commit/onDevice/soldCart";
import type { PosStores } from "../sale/posSaleState";

/**
 * Takes a buyer's order that the cloud has sold or sent to the kitchen out of the inbox. Its goods leave the cart too, or charging
 * them would sell them again. What was added to them stays.
 */
export function takeFromTill(stores: PosStores, { id }: StoreRow): void {
  stores.shell.getState().actions.onCatalogOrderDeleted(id);
  const { cart, cartAsLoaded, loadedCatalogOrderId } = stores.sale.getState();
  if (loadedCatalogOrderId === id) clearPosCart(stores, { cart: cartAsLoaded ? leaveOutSold(cart, cartAsLoaded) : [] });
}
