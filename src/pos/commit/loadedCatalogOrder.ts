import type { SoldBuyerOrder } from "../../core/backend/inventoryMutation";
import { toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray } from "../../core/rules/text";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { normalizeSaleItems, type SaleItem } from "../../sales/records/saleItems";
import { holdsReservedStock } from "../cart/staleReservations";
import { collectPromotionCampaignIds } from "../promotions/appliedPromotion";
import { getPromotionCampaignStatus } from "../promotions/promotionEvaluation";
import type { SaleInCommit } from "../sale/saleInCommit";

export type LoadedSale = Pick<SaleInCommit, "sale" | "shell">;

/** The buyer's order that the cart was filled from. */
export function findLoadedCatalogOrder({ sale, shell }: LoadedSale): StoreRow | undefined {
  const { loadedCatalogOrder, loadedCatalogOrderId } = sale;
  if (loadedCatalogOrder?.id === loadedCatalogOrderId) return loadedCatalogOrder;
  return shell.data.catalogOrders.find(({ id }) => id === loadedCatalogOrderId);
}

/** The goods that the order reserved when the buyer sent it. The sale returns them, and takes its own. */
export function listReservedItems(commit: LoadedSale): SaleItem[] {
  const order = findLoadedCatalogOrder(commit);
  return holdsReservedStock(order) ? normalizeSaleItems(order?.items) : [];
}

/**
 * The buyer's order that the cloud closes together with the sale. Undefined for one that came back with a voided sale,
 * which only this device knows.
 */
export function findChargedOrder(commit: LoadedSale): SoldBuyerOrder | undefined {
  const order = findLoadedCatalogOrder(commit);
  if (!order || order.localRestoredOnly) return undefined;
  if (!commit.sale.loadedSavedCartId) return { id: order.id, isReserved: holdsReservedStock(order) };
  // A form's answers left the inbox with the cart. Their buyer may have sent new ones since, under the same id.
  return isPublicFormRecord(order) ? undefined : { id: order.id, isReserved: false, isPutAside: true };
}

/** The campaign that the buyer bought under; empty without one. */
export function getCatalogCampaignId(commit: LoadedSale): string {
  return listCampaignIds(commit)[0] ?? "";
}

/**
 * Whether the buyer's campaign no longer holds. The cloud priced the order by the campaigns of its day, so that only a
 * way to pay that the campaign excludes ends it, whatever became of it since. Two can't be granted together.
 */
export function isCatalogCampaignOver(commit: LoadedSale): boolean {
  const [campaignId, ...others] = listCampaignIds(commit);
  if (!campaignId) return false;
  const known = commit.shell.settings.promotionCampaigns.find(({ id }) => id === campaignId);
  const promised = toFields(findLoadedCatalogOrder(commit)?.promotion);
  const excludeCashOnDelivery = promised.excludeCashOnDelivery ?? known?.excludeCashOnDelivery;
  const { status } = getPromotionCampaignStatus({
    campaigns: [{ id: campaignId, excludeCashOnDelivery }],
    campaignId,
    paymentMethod: commit.sale.paymentMethod,
  });
  return others.length > 0 || status !== "available";
}

function listCampaignIds(commit: LoadedSale): string[] {
  const order = findLoadedCatalogOrder(commit);
  return collectPromotionCampaignIds({
    promotion: toFields(order?.promotion),
    items: asArray(order?.items).map(toFields),
  });
}
