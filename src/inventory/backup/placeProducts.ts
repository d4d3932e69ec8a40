import type { DocumentData } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { getCloudTime } from "../../core/backend/cloudTime";
import { toFields } from "../../core/rules/cloudValues";
import { getStoreCopyId } from "../../core/rules/recordIds";
import { renameComponentGroups } from "../../goods/model/componentGroupIds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import type { BackupShell } from "./backupShell";

interface PlacedProducts {
  /** The products to write, with free ids and a new time of change, by which other devices find them. */
  missing: InventoryProduct[];
  /** Products that an earlier attempt has already written. Some of them may have been sold since. */
  present: InventoryProduct[];
}

/**
 * Gives each restored product a free id, because all stores of an account keep their products in one collection. If
 * another store uses the id, or if a product with this id is just being deleted, the restored one gets an id of this
 * store. Recipes that refer to it are changed accordingly.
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

/**
 * A device with access to a single store may only read products by their own id. So after a refusal, the product is
 * read again by itself. If that is refused too, the id belongs to another store.
 */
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
