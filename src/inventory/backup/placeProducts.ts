import type { DocumentData } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { getCloudTime } from "../../core/backend/cloudTime";
import { toFields } from "../../core/rules/cloudValues";
import { getStoreCopyId } from "../../core/rules/codes";
import { renameComponentGroups } from "../../goods/model/componentGroupIds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import type { BackupShell } from "./backupShell";

interface PlacedProducts {
  /** Those to be written, with ids that are free and the time from which other devices look for them. */
  missing: InventoryProduct[];
  /** What an earlier attempt has brought: some of it may have been sold since. */
  present: InventoryProduct[];
}

/**
 * All stores of an account have their products in one place. What another store has stays its own, and what is about to go
 * doesn't take the restored product with it: those get ids of this store, and so do the recipes that name them.
 */
export async function placeProducts(
  { storeId, isBeingDeleted }: BackupShell,
  products: readonly InventoryProduct[],
): Promise<PlacedProducts> {
  const cloud = new CloudCopies(getAccountDataOwner());
  const isTaken = (record: DocumentData | undefined) => record !== undefined && record.storeId !== storeId;
  const found = await readPlaces(cloud, products);
  const movedIds = new Map(
    products
      .filter(({ id }) => isTaken(found.get(id)) || isBeingDeleted(id))
      .map(({ id }) => [id, getStoreCopyId(storeId, id)]),
  );
  const updatedAt = getCloudTime();
  const placed = products.map((product) => ({
    ...renameComponentGroups(product, movedIds),
    id: movedIds.get(product.id) ?? product.id,
    updatedAt,
  }));
  const stored = await readPlaces(cloud, placed);
  if ([...stored.values()].some(isTaken)) throw new Error("inventory-backup-id-taken");
  const present = [...stored].flatMap(([id, record]) => (record ? [{ ...record, id } as InventoryProduct] : []));
  return { missing: placed.filter(({ id }) => !stored.get(id)), present };
}

const READ_AT_ONCE = 400;

async function readPlaces(
  cloud: CloudCopies,
  products: readonly InventoryProduct[],
): Promise<ReadonlyMap<string, DocumentData | undefined>> {
  const found = new Map<string, DocumentData | undefined>();
  for (let start = 0; start < products.length; start += READ_AT_ONCE) {
    const ids = products.slice(start, start + READ_AT_ONCE).map(({ id }) => id);
    cloud.expect("inventory", ids);
    const records = await Promise.all(ids.map((id) => readPlace(cloud, id)));
    for (const [index, id] of ids.entries()) found.set(id, records[index]);
  }
  return found;
}

/** A device that was let into one store may ask by name alone, and isn't told what others have. */
async function readPlace(cloud: CloudCopies, id: string): Promise<DocumentData | undefined> {
  const read = () => cloud.get("inventory", id);
  const whenRefused =
    <Result>(answer: () => Result) =>
    (error: unknown) => {
      if (toFields(error).code !== "permission-denied") throw error;
      return answer();
    };
  return read()
    .catch(whenRefused(read))
    .catch(whenRefused(() => ({ storeId: "" })));
}
