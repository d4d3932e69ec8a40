import { closeVerification } from "../../../inventory/counts/closeCount";
import { listCountedItems } from "../../../inventory/counts/countedItems";
import { buildVerificationRows } from "../../../inventory/counts/countRows";
import { createVerificationSession, recordVerificationCount } from "../../../inventory/counts/countSession";
import { adjustCountedStock } from "../../../inventory/counts/stockCountServices";
import { correctStock } from "../../actions/inventory";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";

/** Counts more than the device knows of, and corrects the stock. Somebody who heard nothing of it closes the count again. */
export async function countShelf(itemId: string, found: number): Promise<void> {
  const { inventory } = useCollections.getState();
  const { activeStoreId: storeId } = useSession.getState();
  const items = listCountedItems({ products: inventory, inventoryItems: inventory });
  const item = items.find(({ productId }) => productId === itemId);
  if (!item) throw new Error(`There is no ${itemId} to be counted.`);
  const { product, virtualStock } = item;
  const draft = createVerificationSession({ storeId });
  const physicalStock = virtualStock + found;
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
