/*
 * Reads from the cloud the records that a set of lines touches, in two rounds: products first,
 * then component groups, because the groups are looked up in the products just read. Both rounds
 * go through one helper that removes duplicates and limits parallel reads. Records that can't be
 * found come back in a list, while a refused or failed read rejects the whole call.
 */
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";
import { collectComponentGroupIds } from "./componentRecipes";
import { type PreferredType, resolveInventoryReference } from "./inventoryReferences";
import { findLineProduct, type StockLine } from "./lineMatching";
import { isManualCartItem } from "./manualLines";
import {
  type MissingInventoryProduct,
  type RemoteInventoryOptions,
  type RemoteInventoryRead,
  resolveRemoteInventoryProduct,
} from "./remoteInventoryProduct";
import { addServedLines } from "./servedUnits";

const READS_AT_ONCE = 6;

/** The cloud's copies of what the lines take from or give back to: their products, then the groups that these name. */
export async function fetchRemoteInventoryProducts({
  lines,
  ...options
}: RemoteInventoryOptions & { lines: readonly StockLine[] }): Promise<{
  remoteProducts: InventoryProduct[];
  missingProducts: MissingInventoryProduct[];
}> {
  const stockLines = addServedLines(lines).filter((line) => !isManualCartItem(line));
  const productIds = stockLines.map((line) => findLineProduct(options.activeInventory, line).productId);
  const productReads = await readEachOnce(productIds, "any", options);
  const products = productReads.flatMap(({ product }) => product ?? []);
  // Uses the cloud's copies, as the device's may name other groups. A product that wasn't read is
  // replaced by a bare record, so its line is still examined.
  const groupIds = stockLines.flatMap((line) => {
    const { product, productId } = findLineProduct(products, line);
    return collectComponentGroupIds(product ?? { id: productId, name: "" }, line);
  });
  const groupReads = await readEachOnce(groupIds, "componentGroup", options);
  return {
    remoteProducts: [...products, ...groupReads.flatMap(({ product }) => product ?? [])],
    missingProducts: [...productReads, ...groupReads].flatMap(({ missing }) => missing ?? []),
  };
}

async function readEachOnce(
  references: readonly string[],
  preferredType: PreferredType,
  options: RemoteInventoryOptions,
): Promise<RemoteInventoryRead[]> {
  const { activeInventory } = options;
  // An id that the device doesn't know is asked for as it stands: the cloud may know it.
  const ids = references.map((reference) =>
    firstText(resolveInventoryReference({ activeInventory, reference, preferredType }).productId, reference),
  );
  // Duplicates go only after resolving, since two spellings can mean one record: p2 and
  // artifacts/inventory/p2 are read once.
  const waiting = [...new Set(ids.filter(Boolean))];
  const reads: RemoteInventoryRead[] = [];
  while (waiting.length > 0) {
    // Taking the batch out of the list is what ends the loop. Eight ids make batches of six and
    // two, and results keep the order of the ids.
    const batch = waiting.splice(0, READS_AT_ONCE);
    reads.push(
      ...(await Promise.all(
        batch.map((reference) => resolveRemoteInventoryProduct({ ...options, reference, preferredType })),
      )),
    );
  }
  return reads;
}
