import type { PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { isSentToCashier, type SavedCart } from "./savedCart";

export type SavedCarts = Pick<PosSaleState, "deviceSavedCarts" | "cloudSavedCarts">;
type Viewer = Pick<PosSettings, "activeStoreId" | "selectedProfile" | "sellerMode">;

/** Carts put aside on this device, and by anybody of the store in the cloud. */
export function listSavedCarts(
  { deviceSavedCarts, cloudSavedCarts }: SavedCarts,
  { activeStoreId, selectedProfile }: Viewer,
): SavedCart[] {
  const isSaved = (cart: SavedCart) => cart.storeId === activeStoreId && !isSentToCashier(cart);
  const ownCarts = deviceSavedCarts.filter((cart) => isSaved(cart) && cart.profileId === selectedProfile?.id);
  return sortNewestFirst([...ownCarts, ...cloudSavedCarts.filter(isSaved)]);
}

/** Carts that this profile has sent to the cashier. */
export function listSentCarts(
  { deviceSavedCarts, cloudSavedCarts }: SavedCarts,
  { activeStoreId, selectedProfile }: Viewer,
): SavedCart[] {
  return sortNewestFirst(
    [...deviceSavedCarts, ...cloudSavedCarts].filter(
      (cart) =>
        cart.storeId === activeStoreId &&
        isSentToCashier(cart) &&
        (cart.profileId || cart.sentByProfileId) === selectedProfile?.id,
    ),
  );
}

/** Carts that sellers have sent to whoever charges. */
export function listReceivedCarts(
  { cloudSavedCarts }: Pick<SavedCarts, "cloudSavedCarts">,
  { activeStoreId, sellerMode }: Viewer,
): SavedCart[] {
  if (sellerMode) return [];
  return sortNewestFirst(cloudSavedCarts.filter((cart) => cart.storeId === activeStoreId && isSentToCashier(cart)));
}

/** The one in the cart, as long as it is among those that can be saved again. */
export function findLoadedSavedCart(
  state: SavedCarts & Pick<PosSaleState, "loadedSavedCartId">,
  viewer: Viewer,
): SavedCart | undefined {
  if (!state.loadedSavedCartId) return undefined;
  // This is asked with each change of the sale, so the other carts aren't sorted for it.
  const isLoaded = ({ id }: SavedCart) => id === state.loadedSavedCartId;
  const deviceSavedCarts = state.deviceSavedCarts.filter(isLoaded);
  return listSavedCarts({ deviceSavedCarts, cloudSavedCarts: state.cloudSavedCarts.filter(isLoaded) }, viewer)[0];
}

/** Sorts carts, the newest first. Of two copies of one cart, the one that changed last counts. */
function sortNewestFirst(carts: readonly SavedCart[]): SavedCart[] {
  const newest = new Map<string, SavedCart>();
  for (const cart of carts) {
    const known = newest.get(cart.id);
    if (!known || (cart.updatedAt ?? "") > (known.updatedAt ?? "")) newest.set(cart.id, cart);
  }
  return [...newest.values()].sort((first, second) => compareText(getListedTime(second), getListedTime(first)));
}

const compareText = (first: string, second: string) => (first < second ? -1 : Number(first > second));

/** When it was put aside, or sent. */
export function getListedTime(cart: SavedCart): string {
  const sentAt = isSentToCashier(cart) ? cart.sentToCashierAt : "";
  return sentAt || cart.date || cart.updatedAt || cart.createdAt || "";
}
