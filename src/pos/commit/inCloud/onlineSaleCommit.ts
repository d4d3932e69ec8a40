import { getCloudTime } from "../../../core/backend/cloudTime";
import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { buildInventoryDeltas } from "../../../goods/stock/inventoryDeltas";
import { type InventoryPlanEntry, listUnreturnedByEdit } from "../../../goods/stock/inventoryPlan";
import { writeLocalDb } from "../../../local-first/localTransaction";
import type { LocalWork } from "../../../local-first/localWork";
import { buildOutboxIdempotencyKey } from "../../../local-first/outbox";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { PosOutboxPayload, SaleRecord } from "../../../sales/records/saleRecords";
import type { PosFollowUpStep } from "../../afterSale/postSaleSteps";
import { listTeamNoticeSteps } from "../../afterSale/teamNoticeSteps";
import { upsertLoadedBuyerCustomer } from "../../inbox/buyers/buyerCustomers";
import { describeCreation } from "../../sale/saleIdentity";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { rememberCatalogOrderForSale } from "../../storage/catalogOrderRecovery";
import { buildPosDraftCustomer } from "../../storage/draftRecords";
import { noteUnreturnedStock } from "../../sync/stockNotes";
import type { CloudChangeShell } from "../cloudChangeShell";
import { findChargedOrder, findLoadedCatalogOrder, listReservedItems } from "../loadedCatalogOrder";
import { followCloudStock, toInventoryPlan } from "../onDevice/deviceStock";
import { writeWithinLimit } from "../onDevice/localSaleCommit";
import { isElectronicInvoiceRequested } from "../saleChecks";
import { buildSaleRecord } from "../saleRecord";
import type { SaleAttempt } from "../transactionFields";
import { buildTransaction, getTransactionType } from "../transactionPayload";
import {
  listRecords,
  markRecords,
  putRecords,
  showTransaction,
  TRANSACTION_STORES,
  type UnstoredPayload,
} from "../transactionRecords";
import { consumeLoadedSaleSources } from "./cartSources";
import { createPosTransactionClient, getCloudPlace, planCloudStock } from "./cloudTransaction";
import { listSoldSources } from "./soldSources";

interface PreparedSale {
  payload: PosOutboxPayload;
  /** The buyer's new record among the store's customers. */
  buyer: CustomerRecord | undefined;
  /** Sends the records, their stock and what the cart was loaded from. The cloud keeps all of it or nothing. */
  send(): Promise<unknown>;
}

/** Works the sale out from the cloud's own stock. Nothing is written yet. */
export async function prepareOnlineSale(commit: SaleInCommit, attempt: SaleAttempt): Promise<PreparedSale> {
  const lines = { itemsToSell: commit.itemsToSell, itemsToRestore: listReservedItems(commit) };
  const cloudPlan = await planCloudStock(commit, lines);
  const transactionType = getTransactionType(commit);
  const { activeStoreId } = commit.shell.settings;
  const client = createPosTransactionClient(commit, {
    source: `pos-${transactionType}-create`,
    idempotencyKey: buildOutboxIdempotencyKey(
      describeCreation(activeStoreId, transactionType, attempt.clientMutationId),
    ),
    buyerOrder: findChargedOrder(commit),
  });
  const buyer = await upsertLoadedBuyerCustomer(commit, client, getCloudTime());
  const payload = {
    ...buildOnlineTransaction(buyer ? { ...commit, customer: buyer.customer } : commit, attempt),
    inventoryPlan: cloudPlan,
  };
  client.setInventoryDeltas(buildInventoryDeltas(payload.inventoryPlan));
  for (const { collection, record } of listRecords(payload)) {
    client.set(getCloudPlace(commit, collection, record.id), sanitizeForCloudWrite(record));
  }
  // The operation fails if somebody else has charged or changed the same saved cart, or used the same approval, meanwhile.
  for (const { collection, id, isShared, state, isBesideCart } of listSoldSources(payload.cleanup)) {
    const isInCloud = isShared || (collection === "discount_requests" && !isBesideCart);
    const fieldEquals = { storeId: activeStoreId, ...(state && { updatedAt: state }) };
    client.delete(getCloudPlace(commit, collection, id), isInCloud ? { precondition: { fieldEquals } } : {});
  }
  return { payload, buyer: buyer?.added, send: () => client.commit() };
}

/** The records with the time at which the cloud gets them: other devices ask for what is newer than they know. */
function buildOnlineTransaction(commit: SaleInCommit, attempt: SaleAttempt): UnstoredPayload {
  const payload = buildTransaction(commit, attempt);
  const sale = payload.sale && buildOnlineSaleRecord(commit, attempt);
  return markRecords({ ...payload, sale }, { updatedAt: getCloudTime() });
}

export function buildOnlineSaleRecord(commit: SaleInCommit, attempt: SaleAttempt): SaleRecord {
  const isRequested = isElectronicInvoiceRequested(commit);
  return {
    ...buildSaleRecord(commit, attempt),
    customerSnapshot: buildPosDraftCustomer(commit.customer),
    pendingDiscountRequestId: commit.sale.loadedDiscountRequestId,
    electronicInvoice: {
      requested: isRequested,
      provider: commit.shell.settings.invoiceProvider,
      status: isRequested ? "pending_provider" : "not_requested",
      feeCOP: isRequested ? ELECTRONIC_INVOICE_FEE : 0,
    },
  };
}

const ELECTRONIC_INVOICE_FEE = 300;

interface KeepOptions {
  /** True if the device may have read the cloud's stock since. It asks again, instead of taking the units out twice. */
  isStockCounted?: boolean;
  /** Units that are returned to the stock before the sale takes its own. */
  itemsToRestore?: readonly SaleItem[];
  action?: "created" | "updated";
}

interface SaleKeepOptions extends KeepOptions {
  buyer?: CustomerRecord;
}

/**
 * Stores on the device a sale that the cloud has: it is there after a reload, the next sale finds the stock that is
 * left, and other devices are told. A device without room for it doesn't undo anything.
 */
export async function keepOnlineSale(
  commit: SaleInCommit,
  payload: PosOutboxPayload,
  { itemsToRestore = listReservedItems(commit), buyer, ...options }: SaleKeepOptions = {},
): Promise<void> {
  const { sale } = payload;
  const { settings, actions } = commit.shell;
  const { activeStoreId: storeId } = settings;
  const order = findLoadedCatalogOrder(commit);
  await keepCloudTransaction(commit.shell, payload, { itemsToRestore, ...options }, [
    {
      label: "catalog-order-remembered",
      task: sale && order && (() => rememberCatalogOrderForSale(storeId, { ...sale, saleId: sale.id, order })),
    },
    {
      label: "buyer-customer",
      task: buyer && (() => actions.onCloudRecordsWritten("customers", [buyer], "pos-buyer-customer")),
    },
    { label: "cleanup-loaded-sale-sources", task: () => consumeLoadedSaleSources(commit, payload) },
  ]);
}

/** Asks where the units are that an edit has taken out of a sale, if their size is gone. A void asks the same. */
function askForReturnedUnits(
  { transactionType, itemsToSell, ...records }: PosOutboxPayload,
  itemsToRestore: readonly SaleItem[],
  { data, settings }: Pick<CloudChangeShell, "data" | "settings">,
): Promise<void> {
  const record = records[transactionType];
  const change = {
    storeId: settings.activeStoreId,
    profileId: settings.selectedProfile?.id ?? "",
    entityType: transactionType,
    operationType: "update" as const,
    entityId: record?.id ?? "",
    payload: { record },
  };
  const { activeInventory } = data;
  return noteUnreturnedStock(change, listUnreturnedByEdit({ itemsToSell, itemsToRestore, activeInventory }));
}

/** Stores a transaction from the cloud that was changed without a cart. */
export async function keepCloudTransaction(
  { data, settings, actions }: CloudChangeShell,
  payload: PosOutboxPayload,
  { isStockCounted = false, itemsToRestore = [], action = "created" }: KeepOptions,
  steps: readonly PosFollowUpStep[] = [],
): Promise<void> {
  const { activeStoreId: storeId } = settings;
  const { itemsToSell } = payload;
  const lines = { itemsToSell, itemsToRestore };
  const keep: LocalWork<InventoryPlanEntry[]> = async (transaction) => {
    putRecords(transaction, storeId, payload, { isWaiting: false });
    if (isStockCounted) return [];
    return toInventoryPlan(await followCloudStock(transaction, storeId, lines, data.activeInventory));
  };
  const leftPlan = await writeWithinLimit((signal) => writeLocalDb(TRANSACTION_STORES, keep, signal)).catch((error) => {
    console.warn("La venta quedó en la nube, pero no en este dispositivo:", error);
    return payload.inventoryPlan;
  });
  if (!isStockCounted) await askForReturnedUnits(payload, itemsToRestore, { data, settings });
  const movesStock = itemsToSell.length + itemsToRestore.length > 0;
  const changes = [...(movesStock ? ["inventory"] : []), ...listRecords(payload).map(({ collection }) => collection)];
  showTransaction(actions, payload, leftPlan, [
    // The device may have read the cloud's stock between its answer and this, and have taken the same units out twice.
    { label: "inventory-read-again", task: movesStock ? () => actions.onRefreshRecords("inventory") : null },
    ...listTeamNoticeSteps(actions, payload, action),
    ...steps,
    {
      label: `sync-modules-${payload.transactionType}`,
      task: () => actions.onRemoteOperationalModulesChanged(changes, `pos-${payload.transactionType}-${action}`),
    },
  ]);
}
