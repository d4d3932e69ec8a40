import { writeBatch } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { getCloudTime } from "../../core/backend/cloudTime";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isMissingInCloud } from "../../local-first/recordStamps";

export interface ProductShelf {
  /** Returns all products of the store. Rejects with a readable message while this device doesn't know them. */
  readProducts: (storeId: string) => Promise<readonly InventoryProduct[]>;
  /** Receives the changed fields of the products, so that every page shows them at once. */
  onProductsWritten: (changes: { id: string; wholesaleEnabled: true; updatedAt: string }[]) => void;
}

/** The number of products in one request. The cloud accepts at most five hundred changes. */
const BATCH_SIZE = 400;

/**
 * Marks products for the wholesale catalog. If it is interrupted, the marked ones stay marked, and the next try
 * continues with the others.
 */
export async function sellAllWholesale(products: readonly InventoryProduct[], shelf: ProductShelf): Promise<void> {
  // A product that was restored from a backup may not exist in the cloud yet, so it can't be marked there.
  const unmarked = products.filter((product) => product.wholesaleEnabled !== true && !isMissingInCloud(product));
  for (let start = 0; start < unmarked.length; start += BATCH_SIZE) {
    const updatedAt = getCloudTime();
    const changes = unmarked
      .slice(start, start + BATCH_SIZE)
      .map(({ id }) => ({ id, wholesaleEnabled: true as const, updatedAt }));
    await awaitCloudWrite(() => {
      const batch = writeBatch(backendDb);
      for (const { id, ...marks } of changes) batch.update(accountDoc("inventory", id), marks);
      return batch.commit();
    });
    shelf.onProductsWritten(changes);
  }
}
