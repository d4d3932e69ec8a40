import { writeBatch } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { getCloudTime } from "../../core/backend/cloudTime";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isMissingInCloud } from "../../local-first/recordStamps";

export interface ProductShelf {
  /** All of the store. Rejects with words for people while this device doesn't know them. */
  readProducts: (storeId: string) => Promise<readonly InventoryProduct[]>;
  /** For the products' changed fields: every page shows them at once. */
  onProductsWritten: (changes: { id: string; wholesaleEnabled: true; updatedAt: string }[]) => void;
}

/** The cloud takes five hundred changes at a time. */
const BATCH_SIZE = 400;

/** Marks products for the wholesale catalog. Where it breaks off, those before stay marked, and the next try goes on there. */
export async function sellAllWholesale(products: readonly InventoryProduct[], shelf: ProductShelf): Promise<void> {
  // One that came back from a backup isn't there to be marked.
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
