import { closeVerification } from "../../../inventory/counts/closeCount";
import { listCountedItems } from "../../../inventory/counts/countedItems";
import { buildVerificationRows } from "../../../inventory/counts/countRows";
import { createVerificationSession, recordVerificationCount } from "../../../inventory/counts/countSession";
import { loadVerificationSession, saveVerificationSession } from "../../../inventory/counts/countStorage";
import { adjustCountedStock } from "../../../inventory/counts/stockCountServices";
import { correctStock } from "../../actions/inventory";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";

const openCount = () => {
  const { inventory } = useCollections.getState();
  const { activeStoreId: storeId } = useSession.getState();
  const items = listCountedItems({ products: inventory, inventoryItems: inventory });
  return { storeId, inventory, items, draft: loadVerificationSession(storeId, null) };
};

/** Notes how many lie there, and gives the difference. The count stays open, also when the device restarts. */
export function countShelf(itemId: string, physicalStock: number): number {
  const { inventory, items, draft } = openCount();
  const item = items.find(({ productId }) => productId === itemId);
  if (!item) throw new Error(`There is no ${itemId} to be counted.`);
  const { product } = item;
  const session = recordVerificationCount({ draft, product, inventoryItems: inventory, physicalStock });
  saveVerificationSession(session);
  return session.items[itemId]?.difference ?? 0;
}

/** Makes what was counted the stock. Somebody who heard nothing of it closes the count again. */
export async function closeCount(): Promise<void> {
  const { storeId, inventory, items, draft: session } = openCount();
  const person = { selectedProfile: null, canEdit: true, isMatrixAdmin: true };
  const resolution = { resolution: "adjust", note: "Detrás del estante" } as const;
  const closing = {
    session,
    rows: buildVerificationRows(items, session, new Map()),
    storeName: "",
    profile: null,
    resolutions: new Map(Object.keys(session.items).map((itemId) => [itemId, resolution])),
    canEditInventory: true,
    onAdjustStock: (adjustment: Parameters<typeof adjustCountedStock>[1]) =>
      adjustCountedStock({ ...person, storeId, inventory, correctStock }, adjustment),
  };
  await closeVerification(closing);
  await closeVerification(closing);
  saveVerificationSession(createVerificationSession({ storeId }));
}
