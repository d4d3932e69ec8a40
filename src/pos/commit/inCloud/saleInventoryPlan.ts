import { sum } from "../../../core/rules/rounding";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import {
  applyInventoryPlan,
  buildInventoryPlan,
  type InventoryPlanEntry,
  type InventoryPlanIssue,
  validateInventoryPlan,
} from "../../../goods/stock/inventoryPlan";
import { createInventorySyncError } from "../../../goods/stock/inventorySyncError";
import type { StockLine } from "../../../goods/stock/lineMatching";
import { getLineStockQuantity } from "../../../goods/stock/productWeightPricing";
import type { MissingInventoryProduct } from "../../../goods/stock/remoteInventoryProduct";
import { fetchRemoteInventoryProducts } from "../../../goods/stock/remoteInventoryReads";
import { dropKnownGaps, findStockConflicts } from "../../../goods/stock/stockConflicts";
import { listProductsWithWaitingStock } from "../../../goods/stock/waitingStock";
import { mergeCloudRows, type ReconcileOptions } from "../../../local-first/cacheReconciliation";
import { isLocallyDirtyRecord, isMissingInCloud } from "../../../local-first/recordStamps";
import type { StockRefusals } from "./stockRefusals";

interface SaleLines {
  itemsToSell?: readonly StockLine[];
  /** Units that an edited sale took before, or that a loaded order had reserved. */
  itemsToRestore?: readonly StockLine[];
}

interface Shop {
  activeInventory: readonly InventoryProduct[];
  activeStoreId: string;
  isOnline: boolean;
  refusals: StockRefusals;
  /** Makes the device forget the products that the cloud has deleted. */
  onRemoteInventoryProductsMissing: (productIds: string[]) => void;
  /** Brings a product to the cloud that came back from a backup. */
  onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
}

/**
 * Plans what a sale that goes straight to the cloud does to the stock there. The plan is worked out from the cloud's
 * own copies, so that what was deleted or sold out elsewhere stops the sale before anything is written. Every refusal
 * says why.
 */
export async function prepareSaleInventoryPlan(
  { itemsToSell = [], itemsToRestore = [] }: SaleLines,
  shop: Shop,
): Promise<InventoryPlanEntry[]> {
  const lines = { itemsToSell, itemsToRestore };
  if (!shop.isOnline) return buildValidPlan(lines, shop.activeInventory, shop);

  const askedAt = new Date().toISOString();
  // Products with waiting stock are listed first: the cloud may learn of it while it answers.
  const waitingKeys = await listProductsWithWaitingStock(shop.activeStoreId).catch(() => null);
  const { remoteProducts, missingProducts } = await readCloudProducts([...itemsToSell, ...itemsToRestore], shop);
  const deletedIds = refuseMissingProducts(missingProducts, lines, shop);
  if (remoteProducts.length === 0) return [];
  // Units that an edit leaves in its sale were taken before the product was deleted.
  const isThere = (line: StockLine) => !deletedIds.some((id) => isOfProduct(id)(line));
  const taken = { itemsToSell: itemsToSell.filter(isThere), itemsToRestore };
  refuseShortStock(taken, remoteProducts, shop);
  // Units that were sold here and still wait for the cloud have left the shelf already.
  const knownHere = (product: InventoryProduct) =>
    waitingKeys?.has(product.id) ? (findProductById(shop.activeInventory, product.id) ?? product) : product;
  refuseShortStock(taken, remoteProducts.map(knownHere), shop);
  const inventoryPlan = buildValidPlan(lines, remoteProducts, shop);
  if (waitingKeys) keepCloudCopies(remoteProducts, shop.activeStoreId, { askedAt, waitingKeys });
  return inventoryPlan;
}

/** Reads the products from the cloud. Those that only a backup has restored are sent there first. */
async function readCloudProducts(lines: readonly StockLine[], shop: Shop) {
  const { activeInventory, activeStoreId, refusals } = shop;
  const { fallbackName } = refusals;
  const read = () => fetchRemoteInventoryProducts({ lines, activeInventory, activeStoreId, fallbackName });
  const found = await read();
  const returning = found.missingProducts.flatMap(({ productId }) => {
    const product = findProductById(activeInventory, productId);
    return product && isMissingInCloud(product) ? [product] : [];
  });
  if (returning.length === 0) return found;
  await Promise.all(returning.map(shop.onProductNeededInCloud));
  return read();
}

function buildValidPlan(
  lines: SaleLines,
  activeInventory: readonly InventoryProduct[],
  { activeStoreId, refusals }: Shop,
): InventoryPlanEntry[] {
  const inventoryPlan = buildInventoryPlan({ ...lines, activeInventory });
  const { ok, issues } = validateInventoryPlan({ inventoryPlan, activeStoreId, activeInventory });
  if (!ok) throw buildInventoryPlanError(issues, activeInventory, refusals);
  return inventoryPlan;
}

function buildInventoryPlanError(
  issues: readonly InventoryPlanIssue[],
  inventory: readonly InventoryProduct[],
  refusals: StockRefusals,
): Error {
  const [first] = issues;
  const name = findProductById(inventory, first?.productId)?.name || first?.name;
  return createInventorySyncError(refusals.describeInvalid(name ?? ""), { quorviInventoryPlanIssues: issues });
}

/**
 * Returns the products that the cloud has deleted, which the device forgets, too. They keep nobody from voiding or
 * correcting what they were sold in, but no more of them can be sold.
 */
function refuseMissingProducts(
  missingProducts: readonly MissingInventoryProduct[],
  lines: Required<SaleLines>,
  shop: Shop,
): readonly string[] {
  const isDeleted = ({ productId, reason }: MissingInventoryProduct) =>
    reason === "missing-remote-inventory" && !isUnsent(productId, shop);
  const deletedIds = missingProducts.filter(isDeleted).map(({ productId }) => productId);
  if (deletedIds.length > 0) shop.onRemoteInventoryProductsMissing(deletedIds);

  const lacking = missingProducts.filter((missing) => !isDeleted(missing) || takesMore(missing.productId, lines));
  const [first] = lacking;
  if (!first) return deletedIds;
  // If the device has forgotten the product, the cart still has its name.
  const line = [...lines.itemsToSell, ...lines.itemsToRestore].find(isOfProduct(first.productId));
  const name = line?.name || first.name;
  const message = isUnsent(first.productId, shop) ? describeUnsent(name) : shop.refusals.describeMissing(name);
  throw createInventorySyncError(first.message ?? message, {
    quorviInventoryMissingIds: lacking.map(({ productId }) => productId),
    quorviMissingProducts: lacking,
  });
}

const isUnsent = (productId: string, { activeInventory }: Pick<Shop, "activeInventory">) =>
  isLocallyDirtyRecord(findProductById(activeInventory, productId) ?? {});

const describeUnsent = (name: string) =>
  `${name} todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.`;

const isOfProduct =
  (wanted: string) =>
  ({ id, productId }: StockLine) =>
    (productId || id) === wanted;

/**
 * Whether the lines take more of a product than they give back. A group of components is in no line: what is sold may
 * need it.
 */
function takesMore(productId: string, { itemsToSell, itemsToRestore }: Required<SaleLines>): boolean {
  const count = (lines: readonly StockLine[]) => sum(lines.filter(isOfProduct(productId)).map(getLineStockQuantity));
  const returned = count(itemsToRestore);
  return returned > 0 ? count(itemsToSell) > returned : itemsToSell.length > 0;
}

/** Throws if there isn't enough stock. An edit can sell again what it gives back. */
function refuseShortStock(
  { itemsToSell = [], itemsToRestore = [] }: SaleLines,
  remoteProducts: readonly InventoryProduct[],
  shop: Shop,
): void {
  const returned = buildInventoryPlan({ itemsToRestore, activeInventory: remoteProducts });
  const activeInventory = applyInventoryPlan(remoteProducts, returned);
  const { conflicts } = findStockConflicts({ itemsToSell, activeInventory });
  // Units that an edit leaves in its sale were taken before their size or their component was removed.
  const taken = findStockConflicts({ itemsToSell: itemsToRestore, activeInventory });
  const [first] = dropKnownGaps(conflicts, taken.conflicts);
  if (!first) return;
  // A size or component that was added here may still be on its way.
  const isComing = first.isGone && isUnsent(first.productId, shop);
  const message = isComing ? describeUnsent(first.name) : shop.refusals.describeShortage(first);
  throw createInventorySyncError(message, { quorviInventoryConflicts: conflicts });
}

/** Stores the cloud's copies on the device, except where that knows more. The sale doesn't wait for it. */
function keepCloudCopies(products: readonly InventoryProduct[], storeId: string, options: ReconcileOptions): void {
  const rows = products.map((product) => ({ ...product }));
  mergeCloudRows("inventory", storeId, rows, options).catch(() => {});
}
