import { toText } from "../../core/rules/text";
import type { SavedCart } from "../savedCarts/savedCart";
import { createStoredList } from "./storedList";

const savedCarts = createStoredList<SavedCart>({
  name: "saved-carts",
  limit: 120,
  getIdentity: ({ id }) => (isLocalSavedCartId(id) ? id : ""),
});

export function isLocalSavedCartId(id: unknown): boolean {
  return toText(id).startsWith("local-saved-cart-");
}

export function loadLocalSavedCarts(storeId: string): SavedCart[] {
  return savedCarts.load(storeId).map(markLocal);
}

/** False when the device had no room for them. */
export function saveLocalSavedCarts(storeId: string, carts: readonly SavedCart[]): boolean {
  return savedCarts.save(storeId, carts.map(markLocal));
}

/** Where other windows of the device find them. */
export const getLocalSavedCartsKey = savedCarts.getKey;

const markLocal = (cart: SavedCart): SavedCart => ({ ...cart, localOnly: true });
