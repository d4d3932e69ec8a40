import type { Transaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { isChangeTaken } from "../../local-first/sync/changeNotes";
import type { PosSettings } from "../sale/posShell";

type Place = Pick<PosSettings, "shippingOwnerUid" | "activeStoreId">;

/**
 * What the cloud notes once it has a saved cart. Somebody may charge or delete the cart there before the device that saved it
 * hears that it has arrived.
 */
export const describeArrival = ({ shippingOwnerUid: ownerUid, activeStoreId: storeId }: Place, cartId: string) => ({
  ownerUid,
  storeId,
  changeId: cartId,
});

/** The code for a cart that was charged or deleted on another device. Sent again, it would be charged twice. */
export const SAVED_CART_GONE = "saved-cart-gone";

/** Returns whether the cloud had the cart, and has it no more. */
export async function isSavedCartGone(transaction: Transaction, place: Place, cartId: string): Promise<boolean> {
  const stored = await transaction.get(ownerDoc(place.shippingOwnerUid, "saved_carts", cartId));
  return !stored.exists() && isChangeTaken(transaction, describeArrival(place, cartId));
}
