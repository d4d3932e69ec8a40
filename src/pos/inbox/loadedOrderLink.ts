import { toFields } from "../../core/rules/cloudValues";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell, StoreRow } from "../sale/posShell";
import { getCatalogOrderSourceKey } from "../storage/catalogCustomerEdits";
import { isPublicFormRecord } from "./buyers/buyer";

type LinkedSale = Pick<
  PosSaleState,
  "identity" | "selectedCustomer" | "loadedCatalogOrderId" | "loadedCatalogOrderSourceKey" | "loadedCatalogOrder"
>;

const getKey = (storeId: string) => `quorvi-pos-loaded-catalog-order-v1:${storeId}`;

/** Which order is in which cart. */
export function rememberLoadedOrder(storeId: string, sale: LinkedSale): void {
  const { identity, loadedCatalogOrderId, loadedCatalogOrderSourceKey: sourceKey } = sale;
  if (identity && loadedCatalogOrderId)
    writeStored(getKey(storeId), JSON.stringify({ cart: identity.mark, sourceKey }));
}

/**
 * What the inbox changes about the order in the cart.
 *
 * A buyer can send it anew: the cart stays, and is no longer that order, whose sale would close what the buyer wants now. And a
 * phone that starts the page again brings the cart back alone: as long as the same order waits, it is the one in the cart. Sold
 * by itself, the cart would take the goods besides those that are held for it.
 */
export function settleOrderLink(
  { data, settings }: Pick<PosShell, "data" | "settings">,
  sale: LinkedSale,
  rows: readonly StoreRow[],
): Partial<LinkedSale> {
  if (sale.loadedCatalogOrderId) {
    const sent = rows.find(({ id }) => id === sale.loadedCatalogOrderId);
    const isSame = !sent || getCatalogOrderSourceKey(sent) === sale.loadedCatalogOrderSourceKey;
    return isSame ? {} : { loadedCatalogOrderId: "", loadedCatalogOrderSourceKey: "", loadedCatalogOrder: null };
  }
  const { cart, sourceKey } = toFields(readStoredJson(getKey(settings.activeStoreId)));
  if (!sale.identity || sale.identity.mark !== cart) return {};
  const order = rows.find((row) => getCatalogOrderSourceKey(row) === sourceKey);
  if (!order) return {};
  const { selectedCustomer } = sale;
  const isKnown = data.activeCustomers.some(({ id }) => id === selectedCustomer?.id);
  const buyer = { isCatalogOrderCustomerDraft: true, isPublicFormDraft: isPublicFormRecord(order) };
  return {
    loadedCatalogOrderId: order.id,
    loadedCatalogOrderSourceKey: getCatalogOrderSourceKey(order),
    loadedCatalogOrder: order,
    ...(selectedCustomer && !isKnown && { selectedCustomer: { ...selectedCustomer, ...buyer } }),
  };
}
