import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { isManualCartItem } from "../../goods/stock/manualLines";
import type { LocalFirstRecordState, OutboxOperation } from "../../local-first/outboxTypes";
import { isLocalFirstPending, isNewRecord } from "../../local-first/recordStamps";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import { isRefusedForShortage } from "./transactionRefusal";

/** Why something can't be voided without a network, as people read it. */
export const REVERSAL_REASON_MESSAGES = {
  missing_store_id: "No se puede anular sin tienda activa.",
  missing_profile: "No se puede anular sin perfil activo.",
  already_canceled: "Esta operación ya está anulada.",
  pending_entity_not_synced: "Esta operación todavía no está sincronizada. Primero sincroniza o revísala manualmente.",
  reversal_already_queued: "Esta anulación ya está pendiente o fue sincronizada.",
  external_guide_manual_required: "Este pedido tiene una guía externa. Debe revisarse manualmente antes de anular.",
  external_payment_manual_required: "Esta operación tiene pago externo. Requiere revisión manual.",
  unsafe_stock_delta: "El stock no tiene un delta seguro para reversar offline.",
} as const;

type ReversalReason = keyof typeof REVERSAL_REASON_MESSAGES;

export interface VoidOnDevice {
  storeId: string;
  profileId: string;
  /** The last void of the same record. One that a person gave up doesn't count. */
  earlier: OutboxOperation | null;
  /** The stock that comes back. */
  inventoryPlan: readonly object[];
  /** True if the stock came back earlier, with the sale or the store credit. */
  isStockReturned?: boolean;
}

/**
 * Why a sale or an order can't be voided on the device alone, where nobody can ask a carrier or a payment gateway. Of several
 * reasons the first is told.
 */
export function findReversalProblem(record: Fields, asked: VoidOnDevice): ReversalReason | undefined {
  const { storeId, profileId, earlier, inventoryPlan, isStockReturned = false } = asked;
  const isStockLost = !isStockReturned && inventoryPlan.length === 0 && hasStockAffectingItems(record);
  const problems: [ReversalReason, boolean][] = [
    ["missing_store_id", !storeId],
    ["missing_profile", !profileId],
    ["already_canceled", isVoid(record)],
    ["pending_entity_not_synced", waitsForOtherChange(record)],
    ["reversal_already_queued", earlier !== null && earlier.status !== "discarded"],
    ["external_guide_manual_required", hasEnvios99GuideCreated(record)],
    ["external_payment_manual_required", hasExternalPaymentReference(record)],
    ["unsafe_stock_delta", isStockLost],
  ];
  return problems.find(([, isGiven]) => isGiven)?.[0];
}

/**
 * Whether the record was sold on this device, and the cloud has yet to hear of it. Its void follows it there, also where other
 * tills had sold the same units: they are back.
 */
export function waitsAsNew(record: Fields): boolean {
  const marks = toFields(record.localFirst) as LocalFirstRecordState;
  const isOnItsWay = marks.status !== "conflict" || isRefusedForShortage(marks);
  return isLocalFirstPending(record) && isNewRecord(record) && isOnItsWay;
}

/** Whether the cloud has yet to take or refuse something else that was done with it, such as a delivery. */
export const waitsForOtherChange = (record: Fields) => isLocalFirstPending(record) && !waitsAsNew(record);

/** The error's message is for the person who wanted to void something. */
export function assertReversible(record: Fields, asked: VoidOnDevice): void {
  const reason = findReversalProblem(record, asked);
  if (reason) throw new Error(REVERSAL_REASON_MESSAGES[reason]);
}

function hasStockAffectingItems({ items }: Fields): boolean {
  return asArray(items)
    .map(toFields)
    .some((item) => {
      const id = firstText(item.productId, item.id);
      const isFromShelf = !isManualCartItem(item) && !item.nonStock && !canSellWithoutStock(item);
      return id && isFromShelf && !/^(manual|custom)-/.test(id);
    });
}

function hasExternalPaymentReference(record: Fields): boolean {
  const payment = toFields(record.payment);
  const { mercadoPagoPaymentId, externalPaymentId, transactionId } = payment;
  const references = [record.mercadoPagoPaymentId, record.mercadoPagoPreferenceId, mercadoPagoPaymentId];
  const provider = firstText(record.paymentProvider, record.provider, payment.provider, record.paymentGateway);
  const gateway = firstText(record.gateway, payment.gateway);
  return (
    [...references, externalPaymentId, transactionId].some(Boolean) ||
    [provider, gateway].some((name) => toLowerText(name).includes("mercado"))
  );
}
