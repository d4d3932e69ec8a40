import { ownerDoc } from "../../core/backend/accountPaths";
import { transactNow } from "../../core/backend/writeNow";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { setBusyIndicator } from "../../core/runtime/busyIndicator";
import { withTimeout } from "../../core/runtime/timeLimits";
import { createMutationMark } from "../../local-first/outbox";
import { noteTakenChange } from "../../local-first/sync/changeNotes";
import { clearPosCart } from "../cart/clearPosCart";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { releaseLoadedCatalogOrder, releaseOrderReservation } from "../commit/inCloud/cartSources";
import {
  SOURCE_CHANGED_MESSAGE,
  SOURCE_GONE_MESSAGE,
  UNANSWERED_SALE_MESSAGE,
} from "../commit/inCloud/saleErrorMessages";
import { findLoadedCatalogOrder } from "../commit/loadedCatalogOrder";
import { waitForSoldCart } from "../commit/onDevice/soldCart";
import { getPendingTransferId } from "../inbox/manualTransfer";
import type { PosStores } from "../sale/posSaleState";
import { readSaleInCommit, type SaleInCommit } from "../sale/saleInCommit";
import { ChangedCartError, describeArrival, findChangedCart, isSavedCartGone, SAVED_CART_GONE } from "./cartArrival";
import { changeDeviceSavedCarts, forgetSavedCart, putSavedCartFirst, showChangedSavedCart } from "./knownSavedCarts";
import type { SavedCart } from "./savedCart";

/** Somebody waits at the counter meanwhile. */
const CLOUD_LIMIT_MS = 10_000;

interface PuttingAside {
  busyLabel: string;
  failureMessage: string;
  /** Why this cart can't be put aside; whoever is asked has been told then. */
  isRefused: (commit: SaleInCommit) => boolean;
  /** Stores the cart, and returns its record with a message about it. */
  store: (
    commit: SaleInCommit,
  ) => Promise<{ savedCart: SavedCart; notice: [text: string, type?: "success" | "error"] }>;
}

/**
 * Takes the cart away once it is safely kept somewhere else, and only then. Nothing can be added or charged meanwhile. False
 * when it stays.
 */
export async function putCartAside(
  stores: PosStores,
  { busyLabel, failureMessage, isRefused, store }: PuttingAside,
): Promise<boolean> {
  const { sale, shell } = stores;
  const { cart, isProcessing } = sale.getState();
  const { showNotification } = shell.getState().actions;
  if (isProcessing || cart.length === 0) return false;
  const readCommit = () => readSaleInCommit(sale.getState(), shell.getState());
  const problem = findProblem(readCommit());
  if (problem) showNotification(problem, "error");
  if (problem || isRefused(readCommit())) return false;

  sale.setState({ isProcessing: true });
  setBusyIndicator(true, busyLabel);
  try {
    await waitForSoldCart();
    // After a power cut, the cart may be one that was already sold. It is emptied by now, and mustn't be stored to be
    // sold again.
    if (sale.getState().cart !== cart) return false;
    await releaseOrderReservation(stores);
    const commit = readCommit();
    const { savedCart, notice } = await store(commit);
    await releaseLoadedCatalogOrder(commit, savedCart);
    clearPosCart(stores, { savedCartName: "" });
    showNotification(...notice);
    return true;
  } catch (error) {
    console.error("El carrito no se pudo guardar:", error);
    const isGone = error instanceof Error && error.message === SAVED_CART_GONE;
    const changed = error instanceof ChangedCartError ? error.changed : undefined;
    if (isGone) {
      forgetSavedCart(stores, sale.getState().loadedSavedCartId);
      // Whoever still wants it puts another one aside.
      sale.setState({ identity: null });
    }
    if (changed) showChangedSavedCart(stores, changed);
    showNotification(isGone ? SOURCE_GONE_MESSAGE : changed ? SOURCE_CHANGED_MESSAGE : failureMessage, "error");
    return false;
  } finally {
    sale.setState({ isProcessing: false });
    setBusyIndicator(false, busyLabel);
  }
}

function findProblem(commit: SaleInCommit): string {
  const { sale, totals } = commit;
  // The cart may already be sold. Charging it again finds that out, and selling it from the list later wouldn't.
  if (sale.identity?.isUnanswered) return UNANSWERED_SALE_MESSAGE;
  // Put aside, it would be cancelled for a buyer who has sent the money.
  if (getPendingTransferId(findLoadedCatalogOrder(commit) ?? {})) {
    return "Confirma o rechaza la transferencia de este pedido antes de guardarlo.";
  }
  return totals.shippingError;
}

/** The saved cart's id. It is the same for every attempt, since a first one may have arrived without an answer. */
export function nameSavedCart({ sale }: SaleInCommit): string {
  return `local-saved-cart-${sale.identity?.mark ?? createMutationMark()}`;
}

/** Other devices find it once the cloud has taken it, together with the approval of its prices. */
export async function sendSavedCart(
  { sale, shell }: SaleInCommit,
  savedCart: SavedCart,
  reason: string,
  approval?: DiscountRequest,
): Promise<SavedCart> {
  const { settings, actions } = shell;
  const { earlierStates: _, ...content } = savedCart;
  const cloudCopy = sanitizeForCloudWrite<SavedCart>({
    ...content,
    ...(approval && { discountRequestId: approval.id }),
    localOnly: false,
    cloudSynced: true,
    syncedAt: savedCart.updatedAt,
    syncScope: "store",
  });
  const place = ownerDoc(settings.shippingOwnerUid, "saved_carts", savedCart.id);
  const writing = transactNow(place, async (transaction) => {
    if (await isSavedCartGone(transaction, settings, savedCart.id)) throw new Error(SAVED_CART_GONE);
    const isLoaded = savedCart.id === sale.loadedSavedCartId;
    const changed = isLoaded && (await findChangedCart(sale, settings, (loaded) => transaction.get(loaded)));
    if (changed) throw new ChangedCartError(changed);
    noteTakenChange(transaction, describeArrival(settings, savedCart.id));
    transaction.set(place, cloudCopy);
    if (approval) transaction.set(ownerDoc(settings.shippingOwnerUid, "discount_requests", approval.id), approval);
  });
  await withTimeout(writing, CLOUD_LIMIT_MS);
  if (approval) actions.onCloudRecordsWritten("discount_requests", [approval], reason);
  actions.onCloudRecordsWritten("saved_carts", [cloudCopy], reason);
  return cloudCopy;
}

/** Adds the cart to the device's list. Returns false if there was no room. */
export function listSavedCart(stores: PosStores, savedCart: SavedCart): boolean {
  if (savedCart.cloudSynced) {
    stores.sale.setState(({ cloudSavedCarts }) => ({ cloudSavedCarts: putSavedCartFirst(cloudSavedCarts, savedCart) }));
  }
  return changeDeviceSavedCarts(stores, (carts) => putSavedCartFirst(carts, savedCart));
}
