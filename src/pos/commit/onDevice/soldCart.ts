import { withTimeout } from "../../../core/runtime/timeLimits";
import {
  getLineStockQuantity,
  isWeightPricedProduct,
  normalizeWeightQuantity,
} from "../../../goods/stock/productWeightPricing";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import type { CartLine } from "../../../sales/records/cartLine";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import { getCartLineKey } from "../../cart/cartLines";
import { clearPosCart } from "../../cart/clearPosCart";
import { weighAgain } from "../../cart/weightEntry";
import type { PosSaleState, PosStores } from "../../sale/posSaleState";
import { forgetSavedCart } from "../../savedCarts/knownSavedCarts";
import { findSoldCart, getSoldRecord } from "./findSoldCart";
import { LIMIT_MESSAGE, LIMIT_MS } from "./localSaleCommit";

/**
 * The last search for a cart that was sold already. Whoever charges waits for it: in a large store it comes after much
 * else. A device whose storage doesn't open is as unable to keep a sale, and says so as soon.
 */
let search: Promise<unknown> = Promise.resolve();

export const waitForSoldCart = () => withTimeout(search, LIMIT_MS, LIMIT_MESSAGE);

/**
 * Takes what was sold already out of the cart, and tells whoever sells that it is safe. Browsers write a draft later
 * than a sale: after a power cut the cart of a sale that was just made can be back. Another window can show one that
 * was sold here.
 */
export function clearSoldCart(stores: PosStores): void {
  if (!stores.sale.getState().isProcessing) search = removeSoldLines(stores).catch(() => {});
}

async function removeSoldLines(stores: PosStores): Promise<void> {
  const { identity } = stores.sale.getState();
  const known = identity && (await findSoldCart(identity, getLocalDbRecord));
  if (known) takeSoldLines(stores, getSoldRecord(known));
}

type SoldTransaction = Pick<SaleRecord, "orderNumber" | "items">;

/**
 * Removes what was sold from the cart, and what was agreed on for it. If the cart is just being charged, the agreements
 * stay for the rest of it, unless they are an amount for everything.
 */
export function takeSoldLines(stores: PosStores, sold: SoldTransaction, isCharged = false): void {
  const { sale, shell } = stores;
  const state = sale.getState();
  forgetSavedCart(stores, state.loadedSavedCartId);
  const cart = leaveOutSold(state.cart, sold.items);
  const isLeft = cart.length > 0;
  clearPosCart(stores, { ...(isLeft && isCharged && readAgreement(state)), cart });
  const isSafe = `${sold.orderNumber} ya quedó guardado en este dispositivo.`;
  const { showNotification } = shell.getState().actions;
  if (isLeft) showNotification(`${isSafe} Falta cobrar lo que queda en el carrito.`, "warning");
  else showNotification(isSafe);
}

/**
 * The agreements that hold for the rest of the cart. Parts of a payment, instalments and the price of the shipping are
 * asked for again where the payment needs them.
 */
function readAgreement(state: PosSaleState): Partial<PosSaleState> {
  const { selectedCustomer, customerSearch, paymentMethod, hasShipping, orderNote, requiresElectronicInvoice } = state;
  const discountPercent = state.freeShippingDiscount?.replacedPercent ?? state.discountPercent;
  return {
    selectedCustomer,
    customerSearch,
    paymentMethod,
    hasShipping,
    orderNote,
    requiresElectronicInvoice,
    discountPercent,
  };
}

type SoldLine = Pick<CartLine, "id" | "quantity"> & Partial<CartLine>;

/** The unsold rest of each line. The next customer's things may already be in the cart. */
export function leaveOutSold(cart: readonly CartLine[], soldItems: readonly SoldLine[]): CartLine[] {
  return cart.flatMap((line) => leaveUnsold(line, soldItems));
}

function leaveUnsold(line: CartLine, soldItems: readonly SoldLine[]): CartLine[] {
  const sold = soldItems.find((item) => getCartLineKey(item) === getCartLineKey(line));
  if (!sold) return [line];
  const left = getLineStockQuantity(line) - getLineStockQuantity(sold);
  if (left <= 0) return [];
  return [isWeightPricedProduct(line) ? weighAgain(line, normalizeWeightQuantity(left)) : { ...line, quantity: left }];
}
