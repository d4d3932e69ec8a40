import { getDocFromServer } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { accountDoc, ownerCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { getSyncPageSize } from "../../core/backend/collectionSettings";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { getStoreCopyId } from "../../core/rules/recordIds";
import { asArray } from "../../core/rules/text";
import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { renameComponentGroups } from "../../goods/model/componentGroupIds";
import { withoutSuppliers, withoutUnits } from "../../goods/model/productCopy";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { collectComponentGroupIds } from "../../goods/stock/componentRecipes";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { dropRecordStamps } from "../../local-first/recordStamps";

export interface StoreImportRequest {
  targetStoreId: string;
  sourceStoreId: string;
  importInventory: boolean;
  /** True for a shop that moves, and takes its goods along. */
  importStock: boolean;
  importCustomers: boolean;
  /** True to copy only the selected products and their components. */
  personalizeInventory: boolean;
  selectedProductIds: ReadonlySet<string>;
}

const WRITES_AT_ONCE = 30;

/**
 * Copies products and customers of one store into another. Records that an earlier attempt has already copied stay as
 * they are.
 */
export async function importFromOtherStore(request: StoreImportRequest): Promise<void> {
  const { targetStoreId, sourceStoreId, personalizeInventory, selectedProductIds } = request;
  if (request.importInventory) {
    const products = await readStoreProducts(sourceStoreId);
    const chosen = personalizeInventory ? chooseProducts(products, selectedProductIds) : products;
    await copyCategories(request);
    await addRecords("inventory", targetStoreId, buildImportedProducts(chosen, request));
  }
  if (request.importCustomers) {
    const customers = await readRecords<CustomerRecord>("customers", sourceStoreId);
    // Every store has its own record for customers who give no name, so that one isn't copied.
    const named = customers.filter((customer) => !isGeneralCustomer(customer));
    await addRecords("customers", targetStoreId, buildCopies(named, request));
  }
}

/** Reads the products from the cloud, because the device may never have opened that store. */
export function readStoreProducts(storeId: string): Promise<InventoryProduct[]> {
  return readRecords<InventoryProduct>("inventory", storeId);
}

async function readRecords<Row>(name: "inventory" | "customers", storeId: string): Promise<Row[]> {
  const collectionRef = ownerCollection(getAccountDataOwner(), name);
  const { rows } = await readStoreCollectionBaseline({ collectionRef, storeId, pageSize: getSyncPageSize(name) });
  return rows as Row[];
}

/** Returns the selected products with the groups of components that they need. Without those they couldn't be sold. */
function chooseProducts(products: InventoryProduct[], selectedIds: ReadonlySet<string>): InventoryProduct[] {
  const selected = products.filter(({ id }) => selectedIds.has(id));
  const groupIds = new Set(selected.flatMap((product) => collectComponentGroupIds(product, {})));
  return products.filter(({ id }) => selectedIds.has(id) || groupIds.has(id));
}

type ImportPlace = Pick<StoreImportRequest, "targetStoreId" | "sourceStoreId">;

/** Gives the categories of the products to a store that has none. Its products would lose theirs when they are edited. */
async function copyCategories({ sourceStoreId, targetStoreId }: ImportPlace): Promise<void> {
  const source = await awaitCloudWrite(() => getDocFromServer(accountDoc("stores", sourceStoreId)));
  const catalogCategories = normalizeCatalogCategories(source.get("catalogCategories"));
  if (catalogCategories.length === 0) return;
  const target = accountDoc("stores", targetStoreId);
  await awaitCloudWrite(() =>
    runCloudTransaction(target.firestore, async (transaction) => {
      const store = await transaction.get(target);
      if (asArray(store.get("catalogCategories")).length > 0) return;
      transaction.update(target, { catalogCategories, updatedAt: getCloudTime() });
    }),
  );
}

function buildImportedProducts(
  products: readonly InventoryProduct[],
  { importStock, ...place }: ImportPlace & Pick<StoreImportRequest, "importStock">,
): InventoryProduct[] {
  const copyIds = new Map(products.map(({ id }) => [id, getStoreCopyId(place.targetStoreId, id)]));
  const copied = importStock ? products : products.map(withoutUnits);
  return buildCopies(copied.map(withoutSuppliers), place).map((copy) => renameComponentGroups(copy, copyIds));
}

/** Copies the records without the fields that belong to the original's device or its last change. */
function buildCopies<Row extends { id: string }>(
  records: readonly Row[],
  { targetStoreId, sourceStoreId }: ImportPlace,
): Row[] {
  const now = getCloudTime();
  return records.map((record) => {
    const { localFirst, ...fields } = dropRecordStamps<Row & { localFirst?: unknown }>(record);
    const origin = { importedFrom: sourceStoreId, importedAt: now, updatedAt: now };
    return {
      ...fields,
      ...origin,
      id: getStoreCopyId(targetStoreId, record.id),
      storeId: targetStoreId,
    } as unknown as Row;
  });
}

async function addRecords(name: "inventory" | "customers", storeId: string, records: { id: string }[]): Promise<void> {
  const present = new Set((await readRecords<{ id: string }>(name, storeId)).map(({ id }) => id));
  const missing = records.filter(({ id }) => !present.has(id));
  for (let start = 0; start < missing.length; start += WRITES_AT_ONCE) {
    await addMissing(name, missing.slice(start, start + WRITES_AT_ONCE));
  }
}

/**
 * Written in a transaction, because an attempt that failed must not arrive later: somebody may have repeated it on another
 * device by then, and sold the products.
 */
async function addMissing(name: "inventory" | "customers", records: readonly { id: string }[]): Promise<void> {
  await awaitCloudWrite(() =>
    runCloudTransaction(backendDb, async (transaction) => {
      const places = records.map(({ id }) => accountDoc(name, id));
      const found = await Promise.all(places.map((place) => transaction.get(place)));
      for (const [index, { id, ...fields }] of records.entries()) {
        const place = places[index];
        if (place && !found[index]?.exists()) transaction.set(place, sanitizeForCloudWrite(fields));
      }
    }),
  );
}
