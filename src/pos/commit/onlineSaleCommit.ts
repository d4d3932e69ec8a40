import { ownerDoc } from "../../core/backend/accountPaths";
import { catalogPaymentClient } from "../../core/backend/backendClients";
import { getCloudTime } from "../../core/backend/cloudTime";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import {
  createInventoryTransactionClient,
  type InventoryTransactionClient,
} from "../../inventory/stock/inventoryTransactionClient";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalWork } from "../../local-first/localWork";
import { buildOutboxIdempotencyKey } from "../../local-first/outbox";
import type { PosOutboxPayload } from "../records/saleRecords";
import { listSoldSources } from "../records/soldSources";
import type { SaleAttempt } from "../records/transactionFields";
import { describeCreation } from "../sale/saleIdentity";
import type { SaleInCommit } from "../sale/saleInCommit";
import { buildInventoryDeltas } from "../stock/inventoryDeltas";
import type { InventoryPlanEntry } from "../stock/inventoryPlan";
import { rememberCatalogOrderForSale } from "../storage/catalogOrderRecovery";
import { buildPosDraftCustomer } from "../storage/draftRecords";
import { prepareSaleInventoryPlan } from "./commitInventoryPlan";
import { followCloudStock, toInventoryPlan } from "./deviceStock";
import { findLoadedCatalogOrder, getCatalogCampaignId, listReservedItems } from "./loadedCatalogOrder";
import { writeWithinLimit } from "./localSaleCommit";
import { isElectronicInvoiceRequested } from "./saleChecks";
import { buildTransaction, takesStockNow } from "./transactionPayload";
import {
  listRecords,
  markRecords,
  putRecords,
  showTransaction,
  TRANSACTION_STORES,
  type UnstoredPayload,
} from "./transactionRecords";

/** What the cloud's copies of the products are asked for. */
const READ_LIMIT_MS = 12_000;

interface PreparedSale {
  payload: PosOutboxPayload;
  /** The records, the stock that they take, and what the cart was loaded from: the cloud keeps all of it or nothing. */
  send(): Promise<unknown>;
}

/** Works the sale out from the cloud's own stock. Nothing is written yet. */
export async function prepareOnlineSale(commit: SaleInCommit, attempt: SaleAttempt): Promise<PreparedSale> {
  const { data, settings, actions } = commit.shell;
  const lines = { itemsToSell: commit.itemsToSell, itemsToRestore: listReservedItems(commit) };
  const cloudPlan = await withTimeout(
    prepareSaleInventoryPlan(lines, {
      activeInventory: data.activeInventory,
      activeStoreId: settings.activeStoreId,
      isOnline: settings.isOnline,
      restaurantMode: settings.restaurantMode,
      onRemoteInventoryProductsMissing: actions.onRemoteInventoryProductsMissing,
    }),
    READ_LIMIT_MS,
  );
  const payload = {
    ...buildOnlineTransaction(commit, attempt),
    // Whether there is enough is asked also for a parcel that leaves later.
    inventoryPlan: takesStockNow(commit) ? cloudPlan : [],
  };
  const client = createPosTransactionClient(commit, payload, attempt);
  client.setInventoryDeltas(buildInventoryDeltas(payload.inventoryPlan));
  const placeOf = (collection: string, id: string) => ownerDoc(settings.shippingOwnerUid, collection, id);
  for (const { collection, record } of listRecords(payload)) {
    client.set(placeOf(collection, record.id), sanitizeForCloudWrite(record));
  }
  for (const { collection, id } of listSoldSources(payload.cleanup)) client.delete(placeOf(collection, id));
  return { payload, send: () => client.commit() };
}

/** The cloud learns when it was written there: other devices ask for what is newer than they know. */
function buildOnlineTransaction(commit: SaleInCommit, attempt: SaleAttempt): UnstoredPayload {
  const payload = markRecords(buildTransaction(commit, attempt), { updatedAt: getCloudTime() });
  const isRequested = isElectronicInvoiceRequested(commit);
  const sale = payload.sale && {
    ...payload.sale,
    customerSnapshot: buildPosDraftCustomer(commit.customer),
    pendingDiscountRequestId: commit.sale.loadedDiscountRequestId,
    electronicInvoice: {
      requested: isRequested,
      provider: commit.shell.settings.invoiceProvider,
      status: isRequested ? "pending_provider" : "not_requested",
      feeCOP: isRequested ? ELECTRONIC_INVOICE_FEE : 0,
    },
  };
  return { ...payload, sale };
}

const ELECTRONIC_INVOICE_FEE = 300;

function createPosTransactionClient(
  commit: SaleInCommit,
  { transactionType }: UnstoredPayload,
  { clientMutationId }: SaleAttempt,
): InventoryTransactionClient {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile } = commit.shell.settings;
  const campaignId = getCatalogCampaignId(commit);
  return createInventoryTransactionClient({
    client: catalogPaymentClient,
    ownerUid,
    storeId,
    profileId: selectedProfile?.id ?? "",
    source: `pos-${transactionType}-create`,
    idempotencyKey: buildOutboxIdempotencyKey(describeCreation(storeId, transactionType, clientMutationId)),
    promotionCampaignId: campaignId,
    promotionChannel: campaignId ? "catalog" : "pos",
    promotionPaymentMethod: commit.sale.paymentMethod,
  });
}

interface KeepOptions {
  /** The device may have read the cloud's stock since: it asks again, instead of taking the units out twice. */
  isStockCounted?: boolean;
}

/**
 * The cloud has the sale. The device gets it too: it is there after a reload, the next sale finds the stock that is left,
 * and other devices are told. A device without room for it doesn't undo anything.
 */
export async function keepOnlineSale(
  commit: SaleInCommit,
  payload: PosOutboxPayload,
  { isStockCounted = false }: KeepOptions = {},
): Promise<void> {
  const { data, settings, actions } = commit.shell;
  const { activeStoreId: storeId } = settings;
  const { sale, itemsToSell } = payload;
  const lines = { itemsToSell, itemsToRestore: listReservedItems(commit) };
  const keep: LocalWork<InventoryPlanEntry[]> = async (transaction) => {
    putRecords(transaction, storeId, payload, { isWaiting: false });
    if (isStockCounted) return [];
    return toInventoryPlan(await followCloudStock(transaction, storeId, lines, data.activeInventory));
  };
  const leftPlan = await writeWithinLimit((signal) => writeLocalDb(TRANSACTION_STORES, keep, signal)).catch((error) => {
    console.warn("La venta quedó en la nube, pero no en este dispositivo:", error);
    return payload.inventoryPlan;
  });
  const changes = [
    ...(itemsToSell.length > 0 ? ["inventory"] : []),
    ...listRecords(payload).map(({ collection }) => collection),
    "saved_carts",
  ];
  const order = findLoadedCatalogOrder(commit);
  showTransaction(actions, payload, leftPlan, [
    // The device may have read the cloud's stock between its answer and this, and have taken the same units out twice.
    { label: "inventory-read-again", task: itemsToSell.length > 0 ? actions.onRefreshInventory : null },
    {
      label: "catalog-order-remembered",
      task: sale && order && (() => rememberCatalogOrderForSale(storeId, { ...sale, saleId: sale.id, order })),
    },
    {
      label: `sync-modules-${payload.transactionType}`,
      task: () => actions.onRemoteOperationalModulesChanged(changes, `pos-${payload.transactionType}-created`),
    },
  ]);
}
