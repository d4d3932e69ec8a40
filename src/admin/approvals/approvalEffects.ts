import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { buildCustomerChange } from "../../customers/authorizations/customerChange";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryDeltas, type InventoryDelta } from "../../goods/stock/inventoryDeltas";
import { buildInventoryPlan, type InventoryPlanEntry, listUnreturnedStock } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { describeMovedStock } from "../../goods/stock/movedStock";
import { fetchRemoteInventoryProducts } from "../../goods/stock/remoteInventoryReads";
import { createOutboxOperation } from "../../local-first/outbox";
import { readSalePartners } from "../../pos/sync/salePartners";
import type { StockNote } from "../../pos/sync/stockNotes";
import { getCash } from "../../sales/records/cashChanges";
import {
  describeOrderEnd,
  describeReopenedLayaway,
  isLeftToPerson,
  planSaleUndo,
  type SaleUndo,
} from "../../sales/voiding/voidPlan";
import { readFromCloud, readGivingTurnId, readSubject } from "./readSubject";
import { describeAnswer } from "./requestAnswer";
import { findRefusal, getMissingCash, isAboutCredit } from "./requestSubject";

/** A change of a document that belongs to a decision. */
export interface DecisionWrite {
  collection: "authorization_logs" | "discount_requests" | "finances" | "customers" | "sales" | "orders" | "layaways";
  id: string;
  /** Creates, changes or deletes the document. */
  mode: "set" | "update" | "delete";
  data?: object;
  /** The values that the document must still have. If one differs, no part of the decision is applied. */
  expected?: Record<string, unknown>;
}

/** The effects of an approval on other records. */
export interface ApprovalEffect {
  writes: DecisionWrite[];
  returnedStock?: InventoryDelta[];
  /** Returned units whose place in the inventory no longer exists. It is kept for the person who manages the stock. */
  stockNote?: StockNote;
  /** True where the order of a voided sale waits for a person to call it off. */
  isOrderLeft?: boolean;
}

interface Approval {
  /** The record that the request is about, as the administrator saw it. */
  shown: StoreRow | undefined;
  administratorName: string;
  now: string;
  activeInventory: readonly InventoryProduct[];
  requests: readonly AuthorizationLog[];
  /** True when the finances already have the money that a drawer lacks: somebody noted where it went. */
  isDifferenceNoted: boolean;
}

const nothing: ApprovalEffect = { writes: [] };

export async function planApprovalEffect(request: AuthorizationLog, approval: Approval): Promise<ApprovalEffect> {
  const subject = await readSubject(request);
  const refusal = findRefusal(request, subject);
  if (refusal) throw new ApprovalRefusal(refusal);
  if (!hasSameContent(subject, approval.shown)) throw new ApprovalRefusal(CHANGED_TEXT);
  switch (request.type) {
    case "cash_base_difference":
      return withdrawDifference(request, subject, approval);
    case "customer_update":
      return subject ? changeCustomer(request, subject, approval) : nothing;
    case "sale_adjustment":
      // Store credit is voided together with its order, so there is nothing left to do.
      if (!subject || isAboutCredit(request) || request.requestedAction !== "delete") return nothing;
      return voidSale(request, subject, approval);
    default:
      return nothing;
  }
}

export const CHANGED_TEXT = "Lo que muestra la solicitud acaba de cambiar. Revísala de nuevo.";

/**
 * Records the missing cash as a withdrawal, since the turn begins with less than the last one left. Somebody who
 * mistypes the base or counts again sends a second request for the same turn. Its approval replaces the first one.
 */
async function withdrawDifference(
  request: AuthorizationLog,
  lastClose: StoreRow | undefined,
  approval: Approval,
): Promise<ApprovalEffect> {
  const { administratorName, now } = approval;
  const { id, storeId, profileId, profileName } = request;
  const turnId = isValidDocumentId(request.turnId) ? toText(request.turnId) : "";
  if (turnId && (await readFromCloud("shifts", turnId))) {
    throw new ApprovalRefusal("Esta caja ya se abrió. Rechaza la solicitud.");
  }
  const replaced = approval.requests.filter(
    (other) => turnId && other.turnId === turnId && other.id !== id && other.status === "approved" && !other.consumedAt,
  );
  const writes = replaced.map((other) => withdrawApproval(other, approval));
  const wasTakenOut = replaced.some((other) => getMissingCash(other, lastClose) > 0);
  const amount = approval.isDifferenceNoted ? 0 : getMissingCash(request, lastClose);
  if (amount === 0 && !wasTakenOut) return { writes };
  const record = {
    id: `cash-base-difference-${turnId || id}`,
    storeId,
    type: "profit",
    withdrawalType: "profit",
    balanceType: "profit",
    walletId: cashWallet.id,
    amount,
    note: `Retiro autorizado por administrador ${administratorName} de saldo de caja`,
    date: now,
    createdAt: now,
    updatedAt: now,
    profileId,
    profileName,
    profileNameSnapshot: profileName,
    authorizationLogId: id,
    approvedBy: administratorName,
  };
  return { writes: [...writes, { collection: "finances", id: record.id, mode: "set", data: record }] };
}

/**
 * Cancels an earlier approval, so that the till can't open with it any more. If the till has used it just now, the
 * document differs from what this device knows, and the whole decision fails.
 */
function withdrawApproval(
  { id, status, updatedAt }: AuthorizationLog,
  { administratorName, now }: Approval,
): DecisionWrite {
  const data = describeAnswer("rejected", administratorName, now);
  return { collection: "authorization_logs", id, mode: "update", data, expected: { status, updatedAt } };
}

function changeCustomer(request: AuthorizationLog, customer: StoreRow, approval: Approval): ApprovalEffect {
  const change = buildCustomerChange(request);
  if (Object.keys(change).length === 0) return nothing;
  const { id, storeId, name, phone, document, updatedAt } = customer;
  const data = { ...change, updatedAt: approval.now, approvedBy: approval.administratorName };
  const expected = { storeId, name, phone, document, updatedAt };
  return { writes: [{ collection: "customers", id, mode: "update", data, expected }] };
}

/** The sale stays, so that the drawer out of which its money is given back knows of that. */
async function voidSale(request: AuthorizationLog, sale: StoreRow, approval: Approval): Promise<ApprovalEffect> {
  const giverId = await readGivingTurnId(request, getCash(sale));
  const partners = await readSalePartners(sale, [], readFromCloud);
  const undo = planSaleUndo(sale, partners);
  const isOrderLeft = partners.order !== undefined && isLeftToPerson(sale, partners.order);
  const { inventoryPlan, ...effect } = await returnStock(sale, undo.itemsToRestore, {
    storeId: request.storeId,
    activeInventory: approval.activeInventory,
  });
  const { administratorName, now } = approval;
  const saleVoid = {
    status: "canceled",
    canceledAt: now,
    updatedAt: now,
    cancelReason: request.description,
    canceledByProfileName: administratorName,
    authorizationLogId: request.id,
    ...(giverId && { canceledShiftId: giverId }),
    inventoryRollbackPlan: describeMovedStock(inventoryPlan),
  };
  const { id, storeId, status, total, updatedAt } = sale;
  const expected = { storeId, status, total, updatedAt };
  const ended: DecisionWrite = { collection: "sales", id, mode: "update", data: saleVoid, expected };
  return {
    ...effect,
    isOrderLeft,
    writes: [...(isVoid(sale) ? [] : [ended]), ...changePartners(sale.id, undo, saleVoid)],
  };
}

function changePartners(
  saleId: string,
  { endedOrder, reopenedLayaway }: SaleUndo,
  saleVoid: { updatedAt: string },
): DecisionWrite[] {
  const change = (collection: "orders" | "layaways", { id, status, updatedAt }: StoreRow, data: object) =>
    ({ collection, id, mode: "update", data, expected: { status, updatedAt } }) satisfies DecisionWrite;
  return [
    ...(reopenedLayaway
      ? [change("layaways", reopenedLayaway, describeReopenedLayaway(saleId, saleVoid.updatedAt))]
      : []),
    ...(endedOrder ? [change("orders", endedOrder, describeOrderEnd(endedOrder, saleVoid))] : []),
  ];
}

/** An error whose message tells the person why the request can't be approved. */
export class ApprovalRefusal extends Error {}

/**
 * Plans which units of a voided sale return to the stock. Products that the store no longer has are ignored. For a
 * variant that no longer exists, a note asks a person where its units are.
 */
async function returnStock(
  sale: StoreRow,
  lines: readonly StockLine[],
  { storeId, activeInventory }: { storeId: string; activeInventory: readonly InventoryProduct[] },
): Promise<Omit<ApprovalEffect, "writes"> & { inventoryPlan: InventoryPlanEntry[] }> {
  if (lines.length === 0) return { inventoryPlan: [] };
  const { remoteProducts } = await awaitCloudWrite(() =>
    fetchRemoteInventoryProducts({ lines, activeInventory, activeStoreId: storeId }),
  );
  const inventoryPlan = buildInventoryPlan({ itemsToRestore: lines, activeInventory: remoteProducts });
  const unreturnedStock = listUnreturnedStock(lines, remoteProducts);
  const operation = createOutboxOperation({
    storeId,
    entityType: "sale",
    operationType: "cancel",
    entityId: sale.id,
    payload: { originalRecord: sale },
  });
  return {
    inventoryPlan,
    returnedStock: buildInventoryDeltas(inventoryPlan),
    stockNote: unreturnedStock.length > 0 ? { operation, unreturnedStock } : undefined,
  };
}
