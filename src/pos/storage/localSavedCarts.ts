import { toText } from "../../core/rules/text";
import { createStoredList } from "./storedList";

/** A cart that was set aside, or sent to the cashier. */
export interface SavedCart {
  id: string;
  /** Kept on this device, whether or not the cloud has it too. */
  localOnly?: boolean;
  [field: string]: unknown;
}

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

export function saveLocalSavedCarts(storeId: string, carts: readonly SavedCart[]): void {
  savedCarts.save(storeId, carts.map(markLocal));
}

const markLocal = (cart: SavedCart): SavedCart => ({ ...cart, localOnly: true });
