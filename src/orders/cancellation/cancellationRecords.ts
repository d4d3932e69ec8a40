import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { isCashOnDeliveryMethod, isOrderDelivered } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import { firstText, toText } from "../../core/rules/text";
import { isCollectedByCarrier } from "../../finance/wallets/cashOnDeliveryLedger";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { waitsForOtherChange } from "../../pos/sync/reversalEligibility";
import {
  buildEnvios99ManualCancelPatch,
  hasEnvios99GuideCreated,
  isEnvios99GuideJobPending,
} from "../../sales/parcel/envios99Guide";
import { isEndedByRefund } from "../../sales/records/awaitingOrders";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { buildCanceledCustomOrder, buildMadeToOrderStockReturn } from "../../sales/voiding/madeToOrderGoods";
import type { CancellationPlan } from "../../sales/voiding/voidPlan";

export const UNSYNCED_ORDER =
  "No se puede anular: el pedido aún no se ha sincronizado. Espera a que termine la sincronización y luego elimínalo.";
export const GUIDE_IN_PROGRESS = "La guia de este pedido se esta generando. Espera la confirmacion antes de anularlo.";

export const PAID_ONLINE = "El comprador ya pagó este pedido en línea. Usa «Rechazar y devolver dinero» para anularlo.";

/** Why a row can't be voided yet; empty when it can. */
export function findCancellationProblem(entry: OrderListEntry): string {
  if (waitsForOtherChange(entry)) return UNSYNCED_ORDER;
  if (isEndedByRefund(entry)) return PAID_ONLINE;
  return isEnvios99GuideJobPending(toFields(getEnvios99Shipment(entry))) ? GUIDE_IN_PROGRESS : "";
}

/**
 * Whether the buyer had to pay at the door, and has the parcel. Somebody has to say whether that money stays with whoever
 * brought it: a carrier, or a courier who needs no guide.
 */
export function mayBeCollected(entry: OrderListEntry): boolean {
  const isPaidAtDoor = hasEnvios99GuideCreated(entry)
    ? isCollectedByCarrier(entry)
    : isCashOnDeliveryMethod(entry.paymentMethod);
  return entry.sourceType === "order" && isOrderDelivered(entry) && isPaidAtDoor;
}

export interface OrderCancellation {
  entry: OrderListEntry;
  plan: CancellationPlan;
  /** The stock that comes back; empty where none does. */
  rollbackPlan: readonly InventoryPlanEntry[];
  /** Why it is cancelled, trimmed. */
  reason: string;
  /** True if the carrier has collected the order, and owes the store that money. */
  isCollected?: boolean;
  /** True if nobody has begun with the work, and its supplies come back. */
  areSuppliesUnused?: boolean;
  /** The turn whose drawer the money comes out of; empty where none is open. */
  giverId?: string;
  profile: Pick<TeamProfile, "id" | "name" | "role"> | null;
  now: string;
}

/** What changes in each record that a cancellation touches; null for one that isn't there or was void before. */
export function buildCancellationPatches(cancellation: OrderCancellation) {
  const { entry, plan, rollbackPlan, reason, isCollected, giverId, profile, now } = cancellation;
  const profileName = profile?.name || "Perfil";
  const madeToOrderStockReturn = buildMadeToOrderStockReturn(plan.madeToOrderSummary, now);
  const customOrder = buildCanceledCustomOrder(entry, now);
  const patch = {
    status: "canceled",
    cancelReason: reason,
    cancellationReason: reason,
    canceledAt: now,
    canceledByProfileId: profile?.id ?? "",
    canceledByProfileName: profileName,
    canceledByProfileNameSnapshot: profileName,
    canceledByRole: profile?.role || "admin",
    ...(giverId && { canceledShiftId: giverId }),
    ...(madeToOrderStockReturn && { madeToOrderStockReturn }),
    updatedAt: now,
  };
  const work = customOrder && { customOrder };
  const rollback = { inventoryRollbackPlan: rollbackPlan };
  const collection = isCollected && mayBeCollected(entry) && { collectedByCarrier: true };
  return {
    order: entry.sourceType === "order" ? { ...patch, ...work, ...rollback, ...collection } : null,
    sale: plan.voidedSale && { ...patch, ...work, ...rollback },
    layaway: plan.voidedLayaway && { ...patch, ...rollback },
  };
}

/** The shipping of an order whose guide somebody has to cancel with the carrier; null without a guide. */
export function buildManualGuideCancellation({ entry, reason, now }: OrderCancellation): Fields | null {
  if (!hasEnvios99GuideCreated(entry)) return null;
  const envios99 = buildEnvios99ManualCancelPatch(toFields(getEnvios99Shipment(entry)), now, reason);
  const { status, statusLabel } = envios99;
  return { ...toFields(entry.shipping), status, statusLabel, envios99 };
}

/** An entry for the administrators: who voided what, why, and what went with it. */
export function buildCancellationLog(cancellation: OrderCancellation, reversedFinanceIds: readonly string[]) {
  const { entry, plan, rollbackPlan, reason, profile, now } = cancellation;
  const hasGuide = hasEnvios99GuideCreated(entry);
  const profileName = profile?.name || "Perfil";
  return {
    type: "order_cancellation",
    status: "completed",
    storeId: toText(entry.storeId),
    orderId: entry.sourceType === "order" ? entry.id : "",
    saleId: firstText(plan.relatedSale?.id, entry.saleId),
    layawayId: firstText(plan.relatedLayaway?.id, entry.layawayId),
    orderNumber: toText(entry.orderNumber),
    reason,
    profileId: profile?.id ?? "",
    profileName,
    profileNameSnapshot: profileName,
    profileRole: profile?.role || "admin",
    shippingProvider: hasGuide ? "99envios" : "",
    shippingGuideCancelStatus: hasGuide ? "manual_required" : "",
    originalOrder: dropRecordStamps(entry),
    inventoryRollbackPlan: rollbackPlan,
    madeToOrderStockReturn: buildMadeToOrderStockReturn(plan.madeToOrderSummary, now),
    reversedFinanceIds,
    reversedFinanceCount: reversedFinanceIds.length,
    date: now,
    // Other devices read only what is newer than their own copies.
    updatedAt: now,
  };
}
