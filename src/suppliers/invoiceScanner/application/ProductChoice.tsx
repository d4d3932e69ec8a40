import { Plus } from "lucide-react";
import { useCallback } from "react";
import { createRecordSearch } from "../../../core/rules/recordSearch";
import { filterComponentGroups } from "../../../goods/model/itemKinds";
import { findProducts } from "../../../goods/model/productListing";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getProductTotalStock } from "../../../goods/stock/availableStock";
import { SearchedSelect } from "../../../ui/controls/SearchedSelect";
import type { InvoiceDirection } from "../../invoiceReader/limits";
import type { InvoiceLineMapping } from "../scannerPanel";
import type { InvoiceScannerPanelTexts } from "../scannerTexts";
import { CREATE_PRODUCT, chooseProduct } from "./lineAssociation";

interface ProductChoiceProps {
  products: readonly InventoryProduct[];
  /** The chosen product. Undefined when there is none. */
  product: InventoryProduct | undefined;
  mapping: InvoiceLineMapping;
  direction: InvoiceDirection;
  texts: InvoiceScannerPanelTexts;
  onChange: (change: Partial<InvoiceLineMapping>) => void;
}

/** Chooses one of the store's products, or a new one when the store buys it for the first time. */
export function ProductChoice({ products, product, mapping, direction, texts, onChange }: ProductChoiceProps) {
  const find = useCallback((search: string) => findInvoiceProducts(products, search), [products]);
  const writeName = (item: InventoryProduct) =>
    texts.itemExistence({ name: item.name || "Producto", stock: getProductTotalStock(item) });
  const chosen = mapping.createNewExplicit ? texts.createItemOption : product && writeName(product);
  return (
    <SearchedSelect
      title={texts.itemPickerPlaceholder}
      text={chosen ?? ""}
      placeholder={texts.itemPickerPlaceholder}
      searchLabel="Buscar"
      emptyText="No hay opciones que coincidan."
      find={find}
      describe={(item) => ({ key: item.id, name: writeName(item) })}
      chosenKey={mapping.productId}
      onChoose={(item) => onChange(chooseProduct(item?.id ?? ""))}
      renderFirst={(close) =>
        direction === "inbound" && (
          <button
            type="button"
            aria-pressed={mapping.createNewExplicit}
            onClick={() => {
              onChange(CREATE_PRODUCT);
              close();
            }}
            className="flex min-h-11 items-center gap-3 rounded-control border border-line px-3 py-2 text-left font-medium hover:border-ink"
          >
            <Plus size={18} aria-hidden className="shrink-0" />
            {texts.createItemOption}
          </button>
        )
      }
    />
  );
}

const searchSupplies = createRecordSearch<InventoryProduct>(({ componentItems = [] }) =>
  componentItems.map(({ name }) => [name]),
);

/**
 * Searches the products as the sale screen does. Supplies are also found by their own names, because few people know
 * the group that contains them.
 */
function findInvoiceProducts(products: readonly InventoryProduct[], search: string): readonly InventoryProduct[] {
  if (!search) return products;
  const supplies = searchSupplies(filterComponentGroups(products), search);
  const found = new Set([...findProducts(products, search), ...supplies]);
  return products.filter((product) => found.has(product));
}
