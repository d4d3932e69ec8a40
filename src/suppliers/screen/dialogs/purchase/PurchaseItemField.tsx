import { useCallback } from "react";
import { findProducts } from "../../../../goods/model/productListing";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { formatStock } from "../../../../inventory/counts/countTexts";
import { SearchedSelect } from "../../../../ui/controls/SearchedSelect";
import type { PurchaseChoice } from "../../../purchaseChoices";
import { type PurchaseItems, searchChoices } from "./usePurchaseItems";

interface PurchaseItemFieldProps {
  items: PurchaseItems;
  title: string;
  chosen: PurchaseChoice | undefined;
  fault?: string;
  onChoose: (choice: PurchaseChoice | undefined) => void;
}

/** Chooses the product that came in, among those that the purchase doesn't contain yet. */
export function PurchaseItemField({ items, title, chosen, fault, onChoose }: PurchaseItemFieldProps) {
  const { texts, inventory, choices, takenKeys } = items;
  const chosenKey = chosen?.key;
  const find = useCallback(
    (search: string) =>
      findChoices(choices ?? [], inventory, search).filter(({ key }) => key === chosenKey || !takenKeys.has(key)),
    [choices, inventory, takenKeys, chosenKey],
  );
  return (
    <SearchedSelect
      title={title}
      required
      fault={fault}
      text={chosen?.name ?? ""}
      placeholder={texts.itemPickerPlaceholder}
      searchLabel={`Buscar ${texts.itemFieldLabel.toLowerCase()}`}
      emptyText={!choices ? "Cargando..." : choices.length > 0 ? texts.noMatchingItems : texts.emptyItems}
      find={find}
      describe={({ key, name, stock }) => ({ key, name, note: texts.existenceLabel(formatStock(stock)) })}
      chosenKey={chosenKey}
      onChoose={onChoose}
    />
  );
}

/** Searches by name. When no name matches, it searches the products' codes and categories. */
function findChoices(
  choices: readonly PurchaseChoice[],
  inventory: readonly InventoryProduct[],
  search: string,
): readonly PurchaseChoice[] {
  if (!search) return choices;
  const named = searchChoices(choices, search);
  if (named.length > 0) return named;
  const productIds = new Set(findProducts(inventory, search).map(({ id }) => id));
  return choices.filter(({ productId }) => productIds.has(productId));
}
