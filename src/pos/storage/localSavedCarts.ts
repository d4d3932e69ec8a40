import { toText } from "../../core/rules/text";
import type { SavedCart } from "../savedCarts/savedCart";
import { createStoredList } from "./storedList";

export const MOST_SAVED_CARTS = 120;

const savedCarts = createStoredList<SavedCart>({
  name: "saved-carts",
  limit: MOST_SAVED_CARTS,
  getIdentity: ({ id }) => (isLocalSavedCartId(id) ? id : ""),
});

function isLocalSavedCartId(id: unknown): boolean {
  return toText(id).startsWith("local-saved-cart-");
}

export function loadLocalSavedCarts(storeId: string): SavedCart[] {
  return savedCarts.load(storeId).map(markLocal);
}

/**
 * Stores the device's carts. Returns false if there was no room. Beyond the limit, those that the cloud has too are
 * removed first.
 */
export function saveLocalSavedCarts(storeId: string, carts: readonly SavedCart[]): boolean {
  const isSynced = ({ cloudSynced }: SavedCart) => cloudSynced === true;
  const byNeed = [...carts.filter((cart) => !isSynced(cart)), ...carts.filter(isSynced)];
  return savedCarts.save(storeId, byNeed.map(markLocal));
}

/** The key under which other windows of the device find them. */
export const getLocalSavedCartsKey = savedCarts.getKey;

const markLocal = (cart: SavedCart): SavedCart => ({ ...cart, localOnly: true });
