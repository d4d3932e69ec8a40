import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { isManualCartItem } from "../../goods/stock/manualLines";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isLocalFirstPending } from "../../local-first/recordStamps";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";

/** Why something can't be voided without a network, as people read it. */
export const REVERSAL_REASON_MESSAGES = {
  missing_store_id: "No se puede anular sin tienda activa.",
  missing_entity_id: "No se puede anular sin identificador local.",
  unsupported_entity_type: "Este tipo de reverso todavía no tiene sincronizador seguro.",
  missing_profile: "No se puede anular sin perfil activo.",
  missing_permission: "Tu perfil no tiene permisos para anular.",
  already_canceled: "Esta operación ya está anulada.",
  pending_entity_not_synced: "Esta operación todavía no está sincronizada. Primero sincroniza o revísala manualmente.",
  reversal_already_queued: "Esta anulación ya está pendiente o fue sincronizada.",
  external_guide_manual_required: "Este pedido tiene una guía externa. Debe revisarse manualmente antes de anular.",
  external_payment_manual_required: "Esta operación tiene pago externo. Requiere revisión manual.",
  unsafe_stock_delta: "El stock no tiene un delta seguro para reversar offline.",
} as const;

export type ReversalReason = keyof typeof REVERSAL_REASON_MESSAGES;

/** Waiting or another profile doesn't help with these: a person has to look. */
const REVIEWED_REASONS: ReversalReason[] = [
  "unsupported_entity_type",
  "pending_entity_not_synced",
  "external_guide_manual_required",
  "external_payment_manual_required",
  "unsafe_stock_delta",
];

export interface ReversalOptions {
  entityType?: string;
  entityId?: string;
  storeId?: string;
  profileId?: string;
  requireProfile?: boolean;
  hasPermission?: boolean;
  allowPendingEntity?: boolean;
  /** The last void of the same record. One that a person gave up doesn't count. */
  existingReversalOperation?: OutboxOperation | null;
  hasExternalGuide?: boolean;
  hasExternalPayment?: boolean;
  affectsStock?: boolean;
  /** The stock came back before, or comes back in another way. */
  hasSafeStockDelta?: boolean;
  inventoryPlan?: readonly object[];
}

export interface ReversalEligibility {
  allowed: boolean;
  /** Empty when allowed, like the message. */
  reasonCode: ReversalReason | "";
  message: string;
  requiresManualReview: boolean;
  canQueueOutbox: boolean;
  affectsStock?: boolean;
  existingOperation?: OutboxOperation;
}

/**
 * Whether something can be voided on the device alone, where nobody can ask a carrier or a payment gateway. Of several
 * reasons against it the first is told.
 */
export function checkReversalEligibility(record: Fields, options: ReversalOptions): ReversalEligibility {
  const { existingReversalOperation: existing, inventoryPlan = [] } = options;
  const entityType = firstText(options.entityType, record.entityType).trim();
  const affectsStock = options.affectsStock !== false && hasStockAffectingItems(record);
  const isStockLost = affectsStock && !options.hasSafeStockDelta && inventoryPlan.length === 0;
  const isQueued = Boolean(existing && existing.status !== "discarded");
  const problems: [ReversalReason, boolean][] = [
    ["missing_store_id", !firstText(options.storeId, record.storeId).trim()],
    ["missing_entity_id", !firstText(options.entityId, record.id, record.saleId, record.orderId).trim()],
    ["unsupported_entity_type", !["sale", "order", "finance"].includes(entityType)],
    ["missing_profile", options.requireProfile !== false && !options.profileId?.trim()],
    ["missing_permission", options.hasPermission === false],
    ["already_canceled", isVoid(record)],
    ["pending_entity_not_synced", !options.allowPendingEntity && isLocalFirstPending(record)],
    ["reversal_already_queued", isQueued],
    ["external_guide_manual_required", options.hasExternalGuide || hasEnvios99GuideCreated(record)],
    ["external_payment_manual_required", options.hasExternalPayment || hasExternalPaymentReference(record)],
    ["unsafe_stock_delta", isStockLost],
  ];
  const reason = problems.find(([, isGiven]) => isGiven)?.[0];
  if (!reason) {
    const fine = { reasonCode: "", message: "", requiresManualReview: false } as const;
    return { allowed: true, canQueueOutbox: true, ...fine, affectsStock };
  }
  return {
    allowed: false,
    canQueueOutbox: false,
    reasonCode: reason,
    message: REVERSAL_REASON_MESSAGES[reason],
    requiresManualReview: REVIEWED_REASONS.includes(reason),
    ...(reason === "reversal_already_queued" && existing && { existingOperation: existing }),
  };
}

/** Its message is for the person who wanted to void something. */
export class ReversalRefusal extends Error {
  constructor(readonly reasonCode: ReversalReason) {
    super(REVERSAL_REASON_MESSAGES[reasonCode]);
  }
}

export function assertReversible(record: Fields, options: ReversalOptions): void {
  const { reasonCode } = checkReversalEligibility(record, options);
  if (reasonCode) throw new ReversalRefusal(reasonCode);
}

function hasStockAffectingItems({ items }: Fields): boolean {
  return asArray(items)
    .map(toFields)
    .some((item) => {
      const id = firstText(item.productId, item.id).trim();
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
