import { generateOrderCode } from "../../core/rules/codes";
import { createMutationMark } from "../../local-first/outbox";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";
import { getLayawayId } from "../commit/layawayRecord";
import type { SaleAttempt } from "../commit/transactionFields";
import type { PosSaleState, SaleIdentity } from "./posSaleState";

/**
 * A cart is one sale from its first line on, however often it is tried, and also after a power cut: the draft keeps its
 * mark. Something else in the cart after a try is another sale, unless the cloud was asked and nobody knows its answer:
 * then it is asked again first, for the same sale.
 */
export function identifySale(
  { cart, identity }: Pick<PosSaleState, "cart" | "identity">,
  previousCart: PosSaleState["cart"],
): SaleIdentity | null {
  if (cart.length === 0) return null;
  const isSameSale = identity && (cart === previousCart || !identity.startedAt || identity.isUnanswered);
  return isSameSale ? identity : { mark: createMutationMark(), orderNumber: "", startedAt: "" };
}

/** The first try gives the sale its code and its time; later ones keep them. */
export function beginAttempt(identity: SaleIdentity | null): SaleIdentity {
  if (identity?.startedAt) return identity;
  const mark = identity?.mark ?? createMutationMark();
  return { mark, orderNumber: generateOrderCode(), startedAt: new Date().toISOString() };
}

type TransactionType = PosOutboxPayload["transactionType"];

export function toSaleAttempt(
  { mark, orderNumber, startedAt }: SaleIdentity,
  transactionType: TransactionType,
): SaleAttempt {
  return { clientMutationId: `${transactionType}-${mark}`, orderNumber, startedAt };
}

/** The record that a sale is known by, here and in the cloud, if it was made as this type. */
export function getRecordId(identity: SaleIdentity, transactionType: TransactionType): string {
  return toRecordId(transactionType, toSaleAttempt(identity, transactionType).clientMutationId);
}

/** The type and key by which the outbox and the cloud recognise a sale. Sent in both ways, it is still one sale. */
export function describeCreation(storeId: string, transactionType: TransactionType, clientMutationId: string) {
  const entityId = toRecordId(transactionType, clientMutationId);
  return { storeId, entityType: transactionType, operationType: "create", entityId } as const;
}

function toRecordId(transactionType: TransactionType, clientMutationId: string): string {
  return transactionType === "layaway" ? getLayawayId(clientMutationId) : clientMutationId;
}
