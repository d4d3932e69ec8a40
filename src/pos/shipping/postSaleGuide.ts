import type { OrderRecord } from "../../sales/records/saleRecords";
import { isAwaitingEnvios99Guide } from "../../shipping/guides/guideLists";
import type { PosStores } from "../sale/posSaleState";
import { readPostSaleGuideAnswer } from "./rememberedChoices";

const awaitsGuide = (order: OrderRecord) => Boolean(order.id) && isAwaitingEnvios99Guide({ ...order });

/** A text for the notice of a sale whose guide somebody else makes; empty for all others. */
export function describeWaitingGuide({ shell }: PosStores, order: OrderRecord | null | undefined): string {
  if (!order || shell.getState().settings.canOpenOrders || !awaitsGuide(order)) return "";
  return " Su guía queda pendiente en Pedidos: la genera quien los gestiona.";
}

/** Offers to make the guide of a sale with a carrier's offer, unless somebody has declined that for good. */
export function offerPostSaleGuide({ sale, shell }: PosStores, order: OrderRecord): void {
  const { activeStoreId, canOpenOrders } = shell.getState().settings;
  if (!canOpenOrders || !awaitsGuide(order)) return;
  if (readPostSaleGuideAnswer(activeStoreId) !== "skip") sale.setState({ guideOffer: order });
}

/** The page of orders makes it, and shows how far it is. */
export function requestPostSaleGuide({ sale, shell }: PosStores): void {
  const { guideOffer } = sale.getState();
  if (!guideOffer) return;
  const { id: orderId, orderNumber = "" } = guideOffer;
  sale.setState({ guideOffer: null });
  shell.getState().actions.onAutoGenerateShippingGuide({ orderId, orderNumber, requestedAt: Date.now() });
}
