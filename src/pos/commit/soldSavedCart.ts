import { findApprovedRequest } from "../cart/discounts/discountAgreement";
import { isSharedCart } from "../savedCarts/savedCart";
import { loadLocalSavedCarts } from "../storage/localSavedCarts";
import type { LoadedSale } from "./loadedCatalogOrder";

/** The saved cart that is sold with this one. A cart whose discount was asked for stayed in its list meanwhile. */
export function getSoldSavedCartId({ sale, shell }: LoadedSale): string {
  return sale.loadedSavedCartId || (findApprovedRequest(sale, shell.data.discountRequests)?.savedCartId ?? "");
}

/** Whether other devices can charge the saved cart that was loaded, too: not where only this device knows it. */
export function isSavedCartInCloud({ sale, shell }: LoadedSale): boolean {
  const { loadedSavedCartId } = sale;
  if (!loadedSavedCartId) return false;
  const own = loadLocalSavedCarts(shell.settings.activeStoreId).find(({ id }) => id === loadedSavedCartId);
  return !own || isSharedCart(own);
}
