import { CASH_ON_DELIVERY_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { buildDownPaymentFinanceRecord } from "../../sales/records/downPaymentFinance";
import { createDispatchedPolicy, TAKEN_BY_SALE } from "../../sales/records/inventoryDispatch";
import type { OrderRecord, SaleCleanupRefs } from "../../sales/records/saleRecords";
import { findCartApproval } from "../cart/discounts/discountAgreement";
import { findOpenTurn } from "../register/cashTurns";
import type { SaleInCommit } from "../sale/saleInCommit";
import { readCreditTerms } from "./creditTerms";
import { buildLayawayRecords } from "./layawayRecord";
import { listReservedItems } from "./loadedCatalogOrder";
import { buildPosOrderRecord } from "./posOrderRecord";
import { buildSaleRecord } from "./saleRecord";
import { getSoldSavedCartId, isSavedCartInCloud } from "./soldSavedCart";
import type { SaleAttempt } from "./transactionFields";
import { markRecords, type UnstoredPayload } from "./transactionRecords";

type TransactionType = UnstoredPayload["transactionType"];

/** What the cart becomes: a sale, an order that is handed over and paid later, or store credit. */
export function getTransactionType({ sale, totals }: SaleInCommit): TransactionType {
  if (sale.paymentMethod === STORE_CREDIT_METHOD) return "layaway";
  return totals.isAdvanceOrder || sale.paymentMethod === CASH_ON_DELIVERY_METHOD ? "order" : "sale";
}

/** All records that one sale writes. */
export function buildTransaction(commit: SaleInCommit, attempt: SaleAttempt): UnstoredPayload {
  const transactionType = getTransactionType(commit);
  const { itemsToSell } = commit;
  const cleanup = listLoadedSources(commit);
  if (transactionType === "layaway") {
    const records = buildLayawayRecords(commit, attempt, readCreditTerms(commit));
    return { transactionType, ...records, itemsToSell, cleanup };
  }
  if (transactionType === "sale") {
    const sale = buildSaleRecord(commit, attempt);
    return { transactionType, sale, order: buildLinkedOrder(commit, attempt), finance: null, itemsToSell, cleanup };
  }
  const { order, finance } = commit.totals.isAdvanceOrder
    ? buildAdvanceOrder(commit, attempt)
    : { order: buildDeliveryOrder(commit, attempt), finance: null };
  return { transactionType, sale: null, order, finance, itemsToSell, cleanup };
}

/** The same records, as the device stores them until the cloud has them. */
export function buildLocalTransaction(commit: SaleInCommit, attempt: SaleAttempt): UnstoredPayload {
  const payload = buildTransaction(commit, attempt);
  const localFirst = markLocalRecord(commit, attempt);
  return markRecords(payload, {
    localFirst: payload.transactionType === "layaway" ? { ...localFirst, operation: "create" } : localFirst,
  });
}

/** The order for what is paid at the door. Its units are promised: nobody else can buy them meanwhile. */
function buildDeliveryOrder(commit: SaleInCommit, attempt: SaleAttempt): OrderRecord {
  const { clientMutationId: id, startedAt: now } = attempt;
  const order = buildPosOrderRecord(commit, attempt, {
    id,
    status: "pending_shipping",
    paymentStatus: "pending_delivery",
  });
  const isReserved = listReservedItems(commit).length > 0;
  return {
    ...order,
    inventoryDispatch: createDispatchedPolicy({ now, ...(!isReserved && { source: TAKEN_BY_SALE }) }),
  };
}

/** The order for something that is paid, and still has to be made or sent. */
function buildLinkedOrder(commit: SaleInCommit, attempt: SaleAttempt): OrderRecord | null {
  if (!commit.sale.hasShipping && !commit.isMadeToOrder) return null;
  const { clientMutationId } = attempt;
  return buildPosOrderRecord(commit, attempt, {
    id: `${clientMutationId}-order`,
    saleId: clientMutationId,
    status: "pending_shipping",
    paymentStatus: "paid",
  });
}

/**
 * The order for something made to order and partly paid. The money is held until the rest is paid, so it isn't earned
 * yet.
 */
function buildAdvanceOrder(commit: SaleInCommit, attempt: SaleAttempt) {
  const { totals, shell } = commit;
  const orderId = attempt.clientMutationId;
  const advance = buildDownPaymentFinanceRecord({
    storeId: shell.settings.activeStoreId,
    orderId,
    orderNumber: attempt.orderNumber,
    amount: totals.downPayment,
    note: `Abono inicial pedido ${attempt.orderNumber}`,
    now: attempt.startedAt,
    profile: shell.settings.selectedProfile,
  });
  const order = buildPosOrderRecord(commit, attempt, {
    id: orderId,
    status: "pending",
    paymentStatus: totals.balanceAfterDownPayment > 0 ? "partial" : "paid",
    downPayment: totals.downPayment,
  });
  const { madeToOrderDownPayment } = order;
  const turn = findOpenTurn(shell);
  const finance = totals.downPayment > 0 ? advance : null;
  return {
    finance,
    order: {
      ...order,
      ...(turn && { advanceShiftId: turn.id }),
      sourceType: "order" as const,
      madeToOrderDownPayment: madeToOrderDownPayment && {
        ...madeToOrderDownPayment,
        ...(finance && { initialFinanceId: finance.id }),
      },
    },
  };
}

export function markLocalRecord({ shell }: SaleInCommit, { clientMutationId, startedAt }: SaleAttempt) {
  const { cloudSyncEnabled } = shell.settings;
  return {
    pendingSync: cloudSyncEnabled,
    status: cloudSyncEnabled ? ("pending" as const) : ("local_only" as const),
    createdAtLocal: startedAt,
    clientMutationId,
    conflictReason: "",
  };
}

/** The records from which the cart was loaded. They must not be sold again. */
function listLoadedSources(commit: SaleInCommit): SaleCleanupRefs {
  const { loadedDiscountRequestId, loadedCatalogOrderId, loadedSavedCartStates } = commit.sale;
  const [state = "", ...otherStates] = loadedSavedCartStates;
  const savedCartId = getSoldSavedCartId(commit);
  return {
    savedCartId,
    cartApprovalId: findCartApproval(savedCartId, commit.shell.data.discountRequests)?.id ?? "",
    isSavedCartShared: isSavedCartInCloud(commit),
    savedCartState: otherStates.length > 0 ? "" : state,
    discountRequestId: loadedDiscountRequestId,
    catalogOrderId: loadedCatalogOrderId,
    catalogOrderIds: loadedCatalogOrderId ? [loadedCatalogOrderId] : [],
    catalogOrderMode: "order",
    publicFormIds: [],
  };
}
