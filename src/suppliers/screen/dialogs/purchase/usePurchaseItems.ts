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

/** What a purchase can be of. */
export interface PurchaseItems {
  texts: SuppliersText;
  inventory: readonly InventoryProduct[];
  /** Undefined while they are listed. */
  choices: readonly PurchaseChoice[] | undefined;
  /** What the form's rows name already. */
  takenKeys: ReadonlySet<string>;
  find: (row: PurchaseRow) => PurchaseChoice | undefined;
}

export const searchChoices = createRecordSearch<PurchaseChoice>(({ name }) => [[name]]);

/** Of thousands of products they are listed while somebody fills in the rest of the form. */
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
  // So that the first letter of a search needn't wait for it.
  yield* searchChoices.read(choices);
  return choices;
}
