import { useMemo } from "react";
import type { InventoryProduct } from "../../../../inventory/model/productRecord";
import { getPurchasePlaceKey, listPurchaseChoices, type PurchaseChoice } from "../../../purchaseChoices";
import type { SuppliersText } from "../../suppliersText";
import type { PurchaseRow } from "./purchaseForm";

/** What a purchase can be of. */
export interface PurchaseItems {
  texts: SuppliersText;
  inventory: readonly InventoryProduct[];
  choices: readonly PurchaseChoice[];
  /** What the form's rows name already. */
  takenKeys: ReadonlySet<string>;
  find: (row: PurchaseRow) => PurchaseChoice | undefined;
}

export function usePurchaseItems(
  texts: SuppliersText,
  inventory: readonly InventoryProduct[],
  rows: readonly PurchaseRow[],
): PurchaseItems {
  const choices = useMemo(() => listPurchaseChoices(inventory), [inventory]);
  const byKey = useMemo(() => new Map(choices.map((choice) => [choice.key, choice])), [choices]);
  const keys = rows.map(getPurchasePlaceKey).filter(Boolean);
  const takenKeys = new Set(keys);
  return { texts, inventory, choices, takenKeys, find: (row) => byKey.get(getPurchasePlaceKey(row)) };
}
