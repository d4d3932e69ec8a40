import { forgetImportedGoods } from "../state/importDrafts";
import { enterReceipt } from "./imports";

/** Goods that come in with a receipt aren't completed in the inventory's own form any more. */
export async function enterArrivedGoods(...given: Parameters<typeof enterReceipt>): ReturnType<typeof enterReceipt> {
  const moved = await enterReceipt(...given);
  const { id, inventoryTransfer } = moved.importRecord;
  forgetImportedGoods(id, inventoryTransfer?.importedItemIds ?? []);
  return moved;
}
