import { Check, ChevronDown, Plus } from "lucide-react";
import { useDeferredValue, useMemo, useRef, useState } from "react";
import { createRecordSearch } from "../../../core/rules/recordSearch";
import { filterComponentGroups } from "../../../inventory/model/itemKinds";
import type { InventoryProduct } from "../../../inventory/model/productRecord";
import { findProducts } from "../../../pos/products/productListing";
import { getProductTotalStock } from "../../../pos/stock/lineMatching";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { SheetField } from "../../../ui/controls/SheetField";
import { LongList } from "../../../ui/longList/LongList";
import type { InvoiceDirection } from "../../invoiceReader/limits";
import type { InvoiceLineMapping } from "../scannerPanel";
import type { InvoiceScannerPanelTexts } from "../scannerTexts";
import { CREATE_PRODUCT, chooseProduct } from "./lineAssociation";

interface ProductChoiceProps {
  products: readonly InventoryProduct[];
  /** The chosen one. */
  product: InventoryProduct | undefined;
  mapping: InvoiceLineMapping;
  direction: InvoiceDirection;
  texts: InvoiceScannerPanelTexts;
  onChange: (change: Partial<InvoiceLineMapping>) => void;
}

/** Any of the store's products; or, for one that it buys for the first time, a new one. */
export function ProductChoice({ product, mapping, texts, onChange, ...offered }: ProductChoiceProps) {
  const chosen = mapping.createNewExplicit ? texts.createItemOption : product && describeProduct(texts, product);
  return (
    <SheetField
      placeholder={texts.itemPickerPlaceholder}
      modalTitle={texts.itemPickerPlaceholder}
      icon={ChevronDown}
      text={chosen ?? ""}
    >
      {(close) => (
        <ProductList
          {...offered}
          texts={texts}
          mapping={mapping}
          onChoose={(change) => {
            onChange(change);
            close();
          }}
        />
      )}
    </SheetField>
  );
}

const describeProduct = (texts: InvoiceScannerPanelTexts, product: InventoryProduct): string =>
  texts.itemExistence({ name: product.name || "Producto", stock: getProductTotalStock(product) });

interface ProductListProps extends Pick<ProductChoiceProps, "products" | "mapping" | "direction" | "texts"> {
  onChoose: (change: Partial<InvoiceLineMapping>) => void;
}

const searchSupplies = createRecordSearch<InventoryProduct>(({ componentItems = [] }) =>
  componentItems.map(({ name }) => [name]),
);

/** As on the sale screen. A supply is found by its own name too: few know the group that holds it. */
function findInvoiceProducts(products: readonly InventoryProduct[], query: string): readonly InventoryProduct[] {
  if (!query) return products;
  const supplies = searchSupplies(filterComponentGroups(products), query);
  const found = new Set([...findProducts(products, query), ...supplies]);
  return products.filter((product) => found.has(product));
}

/** Made anew with each opening, so that it always begins without a search. */
function ProductList({ products, mapping, direction, texts, onChoose }: ProductListProps) {
  const [search, setSearch] = useState("");
  const searchField = useRef<HTMLInputElement>(null);
  const query = useDeferredValue(search.trim());
  const found = useMemo(() => findInvoiceProducts(products, query), [products, query]);
  // The first takes the choice back.
  const rows: readonly (InventoryProduct | undefined)[] = mapping.productId && !query ? [undefined, ...found] : found;
  return (
    <div className="flex flex-col gap-3">
      <SearchInput
        ref={searchField}
        label="Buscar"
        placeholder="Buscar por nombre o código"
        value={search}
        onSearch={setSearch}
        boxClassName=""
        className={`${FIELD_STYLE} px-10`}
      />
      {direction === "inbound" && (
        <button
          type="button"
          aria-pressed={mapping.createNewExplicit}
          onClick={() => onChoose(CREATE_PRODUCT)}
          className="flex min-h-11 items-center gap-3 rounded-control border border-line px-3 py-2 text-left font-medium hover:border-ink"
        >
          <Plus size={18} aria-hidden className="shrink-0" />
          {texts.createItemOption}
        </button>
      )}
      {rows.length > 0 ? (
        <LongList
          items={rows}
          search={query}
          readKey={(product) => product?.id ?? ""}
          className="h-[min(45dvh,24rem)] rounded-control border border-line"
        >
          {(product) => (
            <ProductRow
              text={product ? describeProduct(texts, product) : texts.itemPickerPlaceholder}
              isChosen={product !== undefined && product.id === mapping.productId}
              onPress={() => onChoose(chooseProduct(product?.id ?? ""))}
            />
          )}
        </LongList>
      ) : (
        <p className="py-6 text-center text-muted">No hay opciones que coincidan.</p>
      )}
    </div>
  );
}

interface ProductRowProps {
  text: string;
  isChosen: boolean;
  onPress: () => void;
}

function ProductRow({ text, isChosen, onPress }: ProductRowProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onPress}
      className="flex h-12 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2"
    >
      <span className="min-w-0 flex-1 truncate">{text}</span>
      {isChosen && <Check size={18} aria-hidden className="shrink-0" />}
    </button>
  );
}
