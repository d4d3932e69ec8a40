import { useDeferredValue, useEffect, useMemo, useState } from "react";
import { createRecordSearch } from "../../../core/rules/recordSearch";
import { nameOrDefault } from "../../../core/rules/text";
import { workInSlices } from "../../../core/runtime/slices";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getProductTotalStock } from "../../../goods/stock/availableStock";
import { formatStock } from "../../../inventory/counts/countTexts";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { LongList } from "../../../ui/longList/LongList";
import type { SuppliersText } from "../suppliersText";

const searchItems = createRecordSearch<InventoryProduct>(
  ({ name, category, categoryName, code, barcode, sku, description }) =>
    [name, category, categoryName, code, barcode, sku, description].map((text) => [text]),
);

interface LinkedItemsProps {
  texts: SuppliersText;
  inventory: readonly InventoryProduct[];
  productIds: readonly string[];
  onChange: (productIds: string[]) => void;
}

/** Chooses the products that a supplier sells to the store. */
export function LinkedItems({ texts, inventory, productIds, onChange }: LinkedItemsProps) {
  const [search, setSearch] = useState("");
  const query = useDeferredValue(search.trim());
  // Prepares the search in advance, so that the first letter gives results at once.
  useEffect(() => workInSlices(searchItems.read(inventory)), [inventory]);
  const found = useMemo(() => (query ? searchItems(inventory, query) : inventory), [inventory, query]);
  const linked = useMemo(() => new Set(productIds), [productIds]);
  const toggle = (id: string) =>
    onChange(linked.has(id) ? productIds.filter((each) => each !== id) : [...productIds, id]);
  return (
    <LabelledField label={texts.linkedItemsLabel}>
      <SearchInput
        label={texts.linkedItemsSearchPlaceholder}
        placeholder={texts.linkedItemsSearchPlaceholder}
        value={search}
        onSearch={setSearch}
        // "Enter" must not submit the form.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      {found.length > 0 ? (
        <LongList
          items={found}
          search={query}
          readKey={({ id }) => id}
          className="h-56 rounded-control border border-line"
        >
          {(product) => (
            <QuorviCheckbox
              className="h-14 border-line border-b px-3"
              label={<span className="block truncate">{nameOrDefault(product.name, "Producto")}</span>}
              description={texts.existenceLabel(formatStock(getProductTotalStock(product)))}
              checked={linked.has(product.id)}
              onChange={() => toggle(product.id)}
            />
          )}
        </LongList>
      ) : (
        <EmptyPlace text={inventory.length > 0 ? texts.noMatchingItems : texts.emptyItems} />
      )}
    </LabelledField>
  );
}
