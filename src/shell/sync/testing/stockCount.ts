import { closeVerification } from "../../../inventory/counts/closeCount";
import { getUncorrectedStock, listCountedItems } from "../../../inventory/counts/countedItems";
import { buildVerificationRows } from "../../../inventory/counts/countRows";
import { createVerificationSession, recordVerificationCount } from "../../../inventory/counts/countSession";
import { adjustCountedStock } from "../../../inventory/counts/stockCountServices";
import { correctStock } from "../../actions/inventory";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";

/**
 * Counts what lies there, `found` units more than ever came in, and corrects the stock. Some of them another device may have
 * found before. Somebody who heard nothing of it closes the count again.
 */
export async function countShelf(itemId: string, found: number): Promise<void> {
  const { inventory } = useCollections.getState();
  const { activeStoreId: storeId } = useSession.getState();
  const items = listCountedItems({ products: inventory, inventoryItems: inventory });
  const item = items.find(({ productId }) => productId === itemId);
  if (!item) throw new Error(`There is no ${itemId} to be counted.`);
  const { product } = item;
  const draft = createVerificationSession({ storeId });
  const physicalStock = getUncorrectedStock(product) + found;
  const session = recordVerificationCount({ draft, product, inventoryItems: inventory, physicalStock });
  const person = { selectedProfile: null, canEdit: true, isMatrixAdmin: true };
  const closing = {
    ...{ session, rows: buildVerificationRows(items, session, new Map()), storeName: "", profile: null },
    resolutions: new Map([[itemId, { resolution: "adjust", note: "Detrás del estante" } as const]]),
    canEditInventory: true,
    onAdjustStock: (adjustment: Parameters<typeof adjustCountedStock>[1]) =>
      adjustCountedStock({ ...person, storeId, inventory, correctStock }, adjustment),
  };
  await closeVerification(closing);
  await closeVerification(closing);
}
