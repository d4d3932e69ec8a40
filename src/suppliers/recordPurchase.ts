/*
 * Turns purchase input into stored records in two stages. Preparation comes first: the input is
 * normalized and checked, restored products and the supplier are sent, and the invoice file is put
 * on the device. Then one outbox commit covers the purchase, its debt or expense, the restocked
 * products and, if there is a file, a second operation for its upload. Showing the records,
 * starting the sync and notifying the user come after that commit, so an error before or during it
 * reaches the caller without any of them.
 */
import { generateShortId } from "../core/rules/codes";
import { firstText } from "../core/rules/text";
import type { FinanceRecord } from "../finance/records/financeRecord";
import type { InventoryProduct } from "../goods/model/productRecord";
import { sendRestoredProducts } from "../inventory/sync/restoredProduct";
import type { LocalTransaction } from "../local-first/localWork";
import { commitOutboxOperation, createClientMutationId, createOutboxOperation } from "../local-first/outbox";
import type { OutboxOperationInput } from "../local-first/outboxTypes";
import { markWaiting } from "../local-first/recordStamps";
import { deleteDeviceInvoice, storeSupplierInvoiceFileLocally } from "./invoiceFiles/deviceInvoices";
import { tellLackedGoods } from "./lackedGoods";
import type { SupplierPayableRecord } from "./payables";
import { receivePurchase } from "./purchasedStock";
import { buildPurchaseExpense, type MoneySource, openPayable } from "./purchaseMoney";
import { normalizeSupplierPurchase, type SupplierPurchaseInput, type SupplierPurchaseRecord } from "./purchases";
import {
  beginSupplierChange,
  type KeptRecord,
  keepOnDevice,
  type SupplierShell,
  type SupplierSituation,
} from "./supplierShell";

interface PurchaseRecords {
  purchase: SupplierPurchaseRecord;
  /** The debt of a purchase on credit. */
  payable: SupplierPayableRecord | null;
  /** The expense of a purchase that is paid. */
  finance: FinanceRecord | null;
}

interface RecordedPurchase extends PurchaseRecords {
  /** The products as the device stores them after the purchase. */
  inventoryPatches: InventoryProduct[];
}

/** A purchase, and what pays it. */
export type PaidPurchase = SupplierPurchaseInput & MoneySource;

const FILE_FOLLOWS = "La factura se adjunta cuando haya conexion y sincronizacion cloud activa.";

/**
 * Records a purchase with its expense or debt. The goods are added only once, even if it is recorded again under the
 * same id.
 */
export async function recordPurchase(
  shell: SupplierShell,
  { walletId, shiftId, ...given }: PaidPurchase,
  file: File | null = null,
): Promise<RecordedPurchase> {
  const { storeId, author, show, sendRestored, now } = beginSupplierChange(shell);
  const { suppliers, inventory, canReachCloud, ...situation } = shell.readSituation();
  const id = firstText(given.id) || generateShortId();
  const createdAt = firstText(given.createdAt) || now;
  // The spread comes first so that the values worked out here win over the input's. An earlier
  // createdAt is kept, but updatedAt becomes the present time.
  const fields = { ...given, id, storeId, createdAt, updatedAt: now };
  const entry = normalizeSupplierPurchase(fields, { suppliers, inventory });
  // Normalizing has already dropped lines without a product or with a quantity of 0, so a purchase
  // made up only of those stops here. So does an invoice without a supplier, whose supplierId is
  // emptied. Nothing has been stored yet at this point.
  if (!entry.supplierId || entry.items.length === 0) throw new Error("supplier-purchase-invalid");

  const productIds = entry.items.map(({ productId }) => productId);
  // Both calls are awaited before the file and the purchase are stored. If either fails, neither
  // of those is left on the device.
  await sendRestoredProducts(productIds, storeId, author);
  await sendRestored("suppliers", { id: entry.supplierId });
  // Stays null without a file. The result replaces whatever invoiceAsset the input carried.
  const invoiceAsset = file && (await storeSupplierInvoiceFileLocally({ file, storeId, purchaseId: id, createdAt }));
  const clientMutationId = createClientMutationId("supplier-purchase");
  const change = { storeId, entityType: "supplier_purchase", entityId: id, ...author, clientMutationId } as const;
  const records = buildRecords({ ...entry, invoiceAsset }, { ...situation, now, walletId, shiftId }, clientMutationId);
  // The file was stored outside the commit, so a failed commit has to remove it here. An error
  // during that removal is swallowed, because the caller needs the one that stopped the purchase.
  const kept = await keepPurchase(change, records, inventory).catch(async (error: unknown) => {
    if (invoiceAsset?.localKey) await deleteDeviceInvoice(invoiceAsset.localKey).catch(() => {});
    throw error;
  });
  // For a purchase that the device already has, kept is empty: nothing is shown, no lacked goods
  // are told and inventoryPatches is empty. The sync and the notification still run.
  for (const { collection, record } of kept) show(collection, record);
  shell.sendNow();
  const outcome = describeOutcome(records, invoiceAsset !== null && !canReachCloud);
  shell.showNotification(outcome);
  if (kept.length > 0) void tellLackedGoods(entry.items, inventory, shell, outcome);
  const inventoryPatches = kept.flatMap(({ collection, record }) =>
    collection === "inventory" ? [record as InventoryProduct] : [],
  );
  return { ...records, inventoryPatches };
}

/** Returns everything that changed on the device, which is nothing when it already has the purchase. */
async function keepPurchase(
  change: OutboxOperationInput,
  records: PurchaseRecords,
  inventory: readonly InventoryProduct[],
): Promise<KeptRecord[]> {
  const { purchase } = records;
  let kept: KeptRecord[] = [];
  const { deduplicated } = await commitOutboxOperation(
    { ...change, operationType: "create" },
    ["supplier_purchases", "supplier_payables", "finances", "inventory"],
    async (transaction) => {
      // The products are read and increased inside the transaction, so that their new stock is
      // written together with the purchase that explains it.
      const products = await receiveGoods(transaction, purchase, inventory);
      kept = await keepOnDevice(transaction, change.storeId, [
        ...listRecords(records),
        ...products.map((record) => ({ collection: "inventory", record }) as const),
      ]);
      // Queued in the same transaction as the purchase, so the upload is not planned without it.
      if (purchase.invoiceAsset) await transaction.put("outbox", planInvoiceUpload(change, purchase));
      // The operation carries only the ids of the products, unlike the inventoryPatches that
      // recordPurchase returns, which are whole records.
      const inventoryPatches = products.map(({ id }) => ({ id }));
      return { title: purchase.supplierNameSnapshot, ...records, inventoryPatches };
    },
  );
  return deduplicated ? [] : kept;
}

function buildRecords(
  entry: SupplierPurchaseRecord,
  {
    payer,
    ...context
  }: Pick<SupplierSituation, "payer" | "payouts" | "restaurantMode"> & MoneySource & { now: string },
  clientMutationId: string,
): PurchaseRecords {
  // The records share the mutation id of the operation that creates them.
  const mark = <Row extends object>(record: Row) => markWaiting(record, "create", clientMutationId);
  // Exactly one of payable and finance is filled. Normalizing turns every payment status but
  // "credit" into "paid", so there is no third case.
  const isCredit = entry.paymentStatus === "credit";
  return {
    purchase: mark(entry),
    payable: isCredit ? mark(openPayable(entry, context.now)) : null,
    finance: isCredit ? null : mark(buildPurchaseExpense(entry, payer, context)),
  };
}

function listRecords({ purchase, payable, finance }: PurchaseRecords): KeptRecord[] {
  return [
    { collection: "supplier_purchases", record: purchase },
    ...(payable ? [{ collection: "supplier_payables", record: payable } as const] : []),
    ...(finance ? [{ collection: "finances", record: finance } as const] : []),
  ];
}

/**
 * Adds the goods to the stored products, because another window may have sold some of them since the page read them.
 */
async function receiveGoods(
  transaction: LocalTransaction,
  purchase: SupplierPurchaseRecord,
  inventory: readonly InventoryProduct[],
): Promise<InventoryProduct[]> {
  // Each product is handled once, because receivePurchase is given the whole purchase and not a
  // single line. Two lines for sizes S and M of one shirt give one id.
  const ids = [...new Set(purchase.items.map(({ productId }) => productId))];
  const products = await Promise.all(
    ids.map(async (id) => {
      // The stored product goes first, and the page's copy only serves when the device holds none.
      const held = await transaction.get<InventoryProduct>("inventory", id);
      return held ?? inventory.find((product) => product.id === id);
    }),
  );
  // A product found in neither place is skipped: its line stays in the purchase, but no stock is
  // written for it.
  return products.flatMap((product) => (product ? [receivePurchase(product, purchase)] : []));
}

/**
 * Plans the upload of the invoice as a separate operation, so that the goods and the money don't wait for a large file
 * on a slow connection.
 */
function planInvoiceUpload(
  { clientMutationId, ...change }: OutboxOperationInput,
  { supplierId, supplierNameSnapshot, createdAt, invoiceAsset }: SupplierPurchaseRecord,
) {
  // The upload gets a mutation id of its own and names the purchase's as a dependency, since it
  // updates a record that the first operation creates.
  return createOutboxOperation({
    ...change,
    operationType: "update",
    clientMutationId: createClientMutationId("supplier-receipt"),
    dependencies: [clientMutationId ?? ""],
    payload: { title: `${supplierNameSnapshot} (factura)`, supplierId, createdAt, invoiceAsset },
  });
}

function describeOutcome({ payable }: PurchaseRecords, isFileWaiting: boolean): string {
  const outcome = payable
    ? "Entrada de mercancía guardada y deuda creada."
    : "Entrada de mercancía guardada y compra contabilizada.";
  return isFileWaiting ? `${outcome} ${FILE_FOLLOWS}` : outcome;
}
