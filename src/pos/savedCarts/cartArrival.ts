import type { DocumentReference, DocumentSnapshot, Transaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { toText } from "../../core/rules/text";
import { isChangeTaken } from "../../local-first/sync/changeNotes";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { readSharedCart, type SavedCart } from "./savedCart";

type Place = Pick<PosSettings, "shippingOwnerUid" | "activeStoreId">;
export type LoadedCart = Pick<PosSaleState, "loadedSavedCartId" | "loadedSavedCartStates">;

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

/**
 * Another device has changed the cart since it was loaded here. Written over or charged as it is here, it would lack what a
 * colleague has put into it.
 */
export class ChangedCartError extends Error {
  constructor(readonly changed: SavedCart) {
    super("saved-cart-changed");
  }
}

export const isOvertakenCart = (error: unknown): boolean =>
  error instanceof ChangedCartError || (error instanceof Error && error.message === SAVED_CART_GONE);

/** Reads the loaded cart as the cloud has it, if another device has changed it since. */
export async function findChangedCart(
  { loadedSavedCartId: id, loadedSavedCartStates: seenStates }: LoadedCart,
  { shippingOwnerUid }: Place,
  read: (place: DocumentReference) => Promise<DocumentSnapshot>,
): Promise<SavedCart | undefined> {
  if (!id || seenStates.length === 0) return undefined;
  const stored = (await read(ownerDoc(shippingOwnerUid, "saved_carts", id))).data();
  const state = toText(stored?.updatedAt);
  return state === "" || seenStates.includes(state) ? undefined : readSharedCart({ ...stored, id });
}

/** Returns whether the cloud had the cart, and has it no more. */
export async function isSavedCartGone(transaction: Transaction, place: Place, cartId: string): Promise<boolean> {
  const stored = await transaction.get(ownerDoc(place.shippingOwnerUid, "saved_carts", cartId));
  return !stored.exists() && isChangeTaken(transaction, describeArrival(place, cartId));
}
