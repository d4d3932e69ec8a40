import { type Fields, toFields } from "../../core/rules/cloudValues";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";
import { buildOutboxIdempotencyKey } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { isLocalFirstPending } from "../../local-first/recordStamps";
import { hasEnvios99GuideCreated } from "../../shipping/guides/envios99Guide";
import { isVoid } from "../records/orderStatus";
import { isManualCartItem } from "../records/saleItems";

export const ALREADY_VOID = "Esta operación ya está anulada.";

/** Why something can't be voided; empty when it can. What is void has given its stock back already. */
export function findVoidProblem(record: Fields): string {
  if (isVoid(record)) return ALREADY_VOID;
  return isLocalFirstPending(record)
    ? "Esta operación todavía no está sincronizada. Primero sincroniza o revísala manualmente."
    : "";
}

/**
 * The same without a network, where nobody can ask a carrier or a payment gateway. The stock of what is voided has to come
 * back with it, unless that happened before.
 */
export function findOfflineVoidProblem(
  record: Fields,
  inventoryPlan: readonly object[],
  { isStockReturned = false } = {},
): string {
  const problem = findVoidProblem(record);
  if (problem) return problem;
  if (hasEnvios99GuideCreated(record)) {
    return "Este pedido tiene una guía externa. Debe revisarse manualmente antes de anular.";
  }
  if (hasExternalPaymentReference(record)) return "Esta operación tiene pago externo. Requiere revisión manual.";
  const isStockLost = !isStockReturned && hasStockAffectingItems(record) && inventoryPlan.length === 0;
  return isStockLost ? "El stock no tiene un delta seguro para reversar offline." : "";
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

const TARGET_STATUS = "canceled";
const LONGEST_REASON = 180;

const SUBTYPES = { sale: "sale_cancel_local", order: "order_cancel_local" } as const;

interface Reversal {
  entityType: keyof typeof SUBTYPES;
  record: { id: string; status?: unknown };
  storeId: string;
  profileId: string;
  reason: string;
  canceledAt: string;
}

/**
 * The void of a sale or an order that waits on the device. It has the same ids whenever and wherever on the device it is
 * asked for, so that nothing waits to be voided twice.
 */
export function describeReversal({ entityType, record, storeId, profileId, reason, canceledAt }: Reversal) {
  const entity = { entityType, entityId: record.id } as const;
  const parts = ["reversal", storeId, entityType, record.id, TARGET_STATUS];
  const clientMutationId = parts.map(toSlug).filter(Boolean).join("-");
  const idempotencyKey = buildOutboxIdempotencyKey({
    ...{ storeId, entityType, operationType: "cancel" },
    entityId: `${record.id}:reversal:${TARGET_STATUS}`,
  });
  /** Lists of what waits read them without opening the rest. */
  const facts = {
    ...{ type: "reversal", subtype: SUBTYPES[entityType], reversalId: clientMutationId },
    ...{ originalStatus: toText(record.status), targetStatus: TARGET_STATUS, localAppliedAt: canceledAt },
    ...{ affectsFinance: true, affectsSummaries: true, hasExternalGuide: false, requiresManualReview: false },
  };
  const operation = { ...entity, clientMutationId, idempotencyKey, storeId, profileId } as const;
  return {
    operation: { ...operation, operationType: "cancel", metadata: facts } satisfies OutboxOperationInput,
    payload: { ...facts, ...entity, operation: "cancel", reason: reason.slice(0, LONGEST_REASON) },
  };
}

/** Keeps the case, by which ids can differ. */
const toSlug = (part: string) =>
  part
    .trim()
    .replace(/[^\p{L}\p{N}_-]+/gu, "-")
    .replace(/^-+|-+$/g, "");
