import { type DocumentData, getDocFromServer } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { type Fields, isValidDocumentId, parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { buildCustomerChange } from "../../customers/authorizations/customerChange";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductById } from "../../goods/stock/findProduct";
import { buildInventoryDeltas, type InventoryDelta } from "../../goods/stock/inventoryDeltas";
import { type InventoryPlanEntry, planStock } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { describeMovedStock } from "../../goods/stock/movedStock";
import { fetchRemoteInventoryProducts } from "../../goods/stock/remoteInventoryReads";
import { createOutboxOperation } from "../../local-first/outbox";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { readSalePartners } from "../../pos/sync/salePartners";
import type { StockNote } from "../../pos/sync/stockNotes";
import type { SaleRecord } from "../../sales/records/saleRecords";
import { describeOrderEnd, describeReopenedLayaway, planSaleUndo, type SaleUndo } from "../../sales/voiding/voidPlan";
import { describeAnswer } from "./requestAnswer";

/** A document that changes with a decision. */
export interface DecisionWrite {
  collection: "authorization_logs" | "discount_requests" | "finances" | "customers" | "sales" | "orders" | "layaways";
  id: string;
  /** A new document, a change of one that is there, or its end. */
  mode: "set" | "update" | "delete";
  data?: object;
  /** What the document must still hold: otherwise nothing of the decision counts. */
  expected?: Record<string, unknown>;
}

/** What an approval does besides being one. */
export interface ApprovalEffect {
  writes: DecisionWrite[];
  returnedStock?: InventoryDelta[];
  /** Units without a place to go back to, for whoever looks after the shelf. */
  stockNote?: StockNote;
}

interface Approval {
  administratorName: string;
  now: string;
  activeInventory: readonly InventoryProduct[];
  requests: readonly AuthorizationLog[];
}

const nothing: ApprovalEffect = { writes: [] };

export async function planApprovalEffect(request: AuthorizationLog, approval: Approval): Promise<ApprovalEffect> {
  switch (request.type) {
    case "cash_base_difference":
      return withdrawDifference(request, approval);
    case "customer_update":
      return changeCustomer(request, approval);
    case "sale_adjustment":
      return request.requestedAction === "delete" ? deleteSale(request, approval) : allowEdit(request);
    default:
      return nothing;
  }
}

/**
 * The turn begins with less than the last one left: the rest was taken out. Whoever mistypes the base or counts again asks
 * twice for the same turn: the last answer takes the place of the one before.
 */
async function withdrawDifference(request: AuthorizationLog, approval: Approval): Promise<ApprovalEffect> {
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
  const amount = parseNonNegative(request.deductionAmount);
  const wasTakenOut = replaced.some(({ deductionAmount }) => parseNonNegative(deductionAmount) > 0);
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

/** The till can't open with it any more. One that was used just now is no longer as this device knows it. */
function withdrawApproval(
  { id, status, updatedAt }: AuthorizationLog,
  { administratorName, now }: Approval,
): DecisionWrite {
  const data = describeAnswer("rejected", administratorName, now);
  return { collection: "authorization_logs", id, mode: "update", data, expected: { status, updatedAt } };
}

function changeCustomer(request: AuthorizationLog, { administratorName, now }: Approval): ApprovalEffect {
  const id = toText(request.customerId);
  const change = buildCustomerChange(request);
  if (!id || Object.keys(change).length === 0) return nothing;
  const data = { ...change, updatedAt: now, approvedBy: administratorName };
  return { writes: [{ collection: "customers", id, mode: "update", data }] };
}

/** Whoever asked changes the sale by the approval itself, once: it has to be one that they still can change. */
async function allowEdit({ saleId, originalSale }: AuthorizationLog): Promise<ApprovalEffect> {
  const asked = toFields(originalSale);
  if (asked.transactionKind === "layaway") {
    throw new ApprovalRefusal(
      "Los fiados no se editan desde aquí. Rechaza la solicitud y edita el fiado en su página.",
    );
  }
  const id = toText(saleId);
  const sale = isValidDocumentId(id) ? await readFromCloud("sales", id) : undefined;
  if (sale && !isVoid(sale)) {
    refuseAnotherTotal(sale, asked);
    return nothing;
  }
  if (!sale) refuseUnsent(asked);
  throw new ApprovalRefusal("Esta venta ya se anuló o eliminó. Rechaza la solicitud.");
}

/** By the cloud's own copy: the sale may have been corrected since somebody asked. */
async function deleteSale(request: AuthorizationLog, approval: Approval): Promise<ApprovalEffect> {
  const id = toText(request.saleId);
  if (!isValidDocumentId(id)) return nothing;
  const sale = (await readFromCloud("sales", id)) as SaleRecord | undefined;
  if (!sale) {
    refuseWhatIsElsewhere(toFields(request.originalSale));
    // Devices that haven't heard of it yet still list it.
    return { writes: [{ collection: "sales", id, mode: "delete" }] };
  }
  refuseAnotherTotal(sale, toFields(request.originalSale));
  const { storeId, status, updatedAt } = sale;
  const deletion: DecisionWrite = {
    collection: "sales",
    id,
    mode: "delete",
    expected: { storeId, status, updatedAt },
  };
  const known = { ...sale, id };
  const undo = planSaleUndo(known, await readSalePartners(known, [], readFromCloud));
  const { inventoryPlan, ...effect } = await returnStock(known, undo.itemsToRestore, approval.activeInventory);
  return { ...effect, writes: [deletion, ...changePartners(known, undo, { request, approval, inventoryPlan })] };
}

interface Deletion {
  request: AuthorizationLog;
  approval: Approval;
  inventoryPlan: readonly InventoryPlanEntry[];
}

function changePartners(
  sale: StoreRow,
  { endedOrder, reopenedLayaway }: SaleUndo,
  { request, approval, inventoryPlan }: Deletion,
): DecisionWrite[] {
  const { administratorName, now } = approval;
  const change = (collection: "orders" | "layaways", { id, status, updatedAt }: StoreRow, data: object) =>
    ({ collection, id, mode: "update", data, expected: { status, updatedAt } }) satisfies DecisionWrite;
  const saleVoid = {
    status: "canceled",
    canceledAt: now,
    updatedAt: now,
    cancelReason: request.description,
    canceledByProfileName: administratorName,
    authorizationLogId: request.id,
    inventoryRollbackPlan: describeMovedStock(inventoryPlan),
  };
  return [
    ...(reopenedLayaway ? [change("layaways", reopenedLayaway, describeReopenedLayaway(sale.id, now))] : []),
    ...(endedOrder ? [change("orders", endedOrder, describeOrderEnd(endedOrder, saleVoid))] : []),
  ];
}

async function readFromCloud(collection: string, id: string): Promise<DocumentData | undefined> {
  return (await awaitCloudWrite(() => getDocFromServer(accountDoc(collection, id)))).data();
}

/** Not every sale that the cloud lacks is gone. */
function refuseWhatIsElsewhere(sale: Fields): void {
  if (sale.transactionKind === "layaway") {
    throw new ApprovalRefusal(
      "Los fiados no se eliminan desde aquí. Rechaza la solicitud y anula el fiado en su página.",
    );
  }
  refuseUnsent(sale);
}

/** Whoever decides has read what the request says: the sale was corrected since, or somebody asks for one and names another. */
function refuseAnotherTotal(sale: { total?: unknown }, asked: Fields): void {
  if (toText(asked.total) === "" || toAmount(asked.total) === toAmount(sale.total)) return;
  throw new ApprovalRefusal(
    `La venta ya no es la que muestra la solicitud: suma ${formatMoney(sale.total)}. Rechaza la solicitud para que la pidan de nuevo.`,
  );
}

function refuseUnsent(sale: Fields): void {
  if (isLocallyDirtyRecord(sale)) {
    throw new ApprovalRefusal("La venta todavía no ha llegado a la nube. Intenta de nuevo en un momento.");
  }
}

/** Says why, for people. */
export class ApprovalRefusal extends Error {}

/** What the store no longer has takes nothing back. For a variant that is gone, a person says where its units are. */
async function returnStock(
  sale: SaleRecord,
  lines: readonly StockLine[],
  activeInventory: readonly InventoryProduct[],
): Promise<Omit<ApprovalEffect, "writes"> & { inventoryPlan: InventoryPlanEntry[] }> {
  if (lines.length === 0) return { inventoryPlan: [] };
  const { storeId } = sale;
  const { remoteProducts } = await awaitCloudWrite(() =>
    fetchRemoteInventoryProducts({ lines, activeInventory, activeStoreId: storeId }),
  );
  const { inventoryPlan, missingUnits } = planStock({ itemsToRestore: lines, activeInventory: remoteProducts });
  const missing = [...missingUnits.values()].flat();
  const unreturnedStock = missing.filter(({ productId }) => findProductById(remoteProducts, productId));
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
