import { useEffect, useMemo, useState } from "react";
import { createRecordSearch } from "../../../../core/rules/recordSearch";
import { mapInSlices, type SlicedWork, sortInSlices, workInSlices } from "../../../../core/runtime/slices";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import {
  findPurchaseChoice,
  getPurchasePlaceKey,
  listPurchaseChoices,
  type PurchaseChoice,
} from "../../../purchaseChoices";
import type { SuppliersText } from "../../suppliersText";
import type { PurchaseRow } from "./purchaseForm";

/** The products that a purchase can contain. */
export interface PurchaseItems {
  texts: SuppliersText;
  inventory: readonly InventoryProduct[];
  /** All choices. Undefined until they are listed. */
  choices: readonly PurchaseChoice[] | undefined;
  /** The keys of the products that the rows already contain. */
  takenKeys: ReadonlySet<string>;
  find: (row: PurchaseRow) => PurchaseChoice | undefined;
}

export const searchChoices = createRecordSearch<PurchaseChoice>(({ name }) => [[name]]);

/**
 * Returns the products to choose from. With thousands of them, they are listed while somebody fills in the rest of the
 * form.
 */
export function usePurchaseItems(
  texts: SuppliersText,
  inventory: readonly InventoryProduct[],
  rows: readonly PurchaseRow[],
): PurchaseItems {
  const [choices, setChoices] = useState<readonly PurchaseChoice[]>();
  useEffect(() => workInSlices(prepareChoices(inventory), setChoices), [inventory]);
  return useMemo(
    () => ({
      texts,
      inventory,
      choices,
      takenKeys: new Set(rows.map(getPurchasePlaceKey)),
      find: (row) => findPurchaseChoice(inventory, row),
    }),
    [texts, inventory, choices, rows],
  );
}

const spanishNames = new Intl.Collator("es", { sensitivity: "base" });

function* prepareChoices(inventory: readonly InventoryProduct[]): SlicedWork<readonly PurchaseChoice[]> {
  const listed = (yield* mapInSlices(inventory, listPurchaseChoices)).flat();
  const choices = yield* sortInSlices(listed, (one, other) => spanishNames.compare(one.name, other.name));
  // Prepares the search in advance, so that the first letter gives results at once.
  yield* searchChoices.read(choices);
  return choices;
}
