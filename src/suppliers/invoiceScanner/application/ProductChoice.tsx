import { Check, ChevronDown, Plus } from "lucide-react";
import { useDeferredValue, useMemo, useRef, useState } from "react";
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

/** Made anew with each opening, so that it always begins without a search. */
function ProductList({ products, mapping, direction, texts, onChoose }: ProductListProps) {
  const [search, setSearch] = useState("");
  const searchField = useRef<HTMLInputElement>(null);
  const wanted = useDeferredValue(search);
  const found = useMemo(() => findProducts(products, wanted), [products, wanted]);
  return (
    <div className="flex flex-col gap-3">
      <SearchInput
        ref={searchField}
        label="Buscar"
        placeholder="Buscar por nombre o código"
        value={search}
        onSearch={setSearch}
        boxClassName="shrink-0"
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
      {found.length > 0 ? (
        <LongList
          items={found}
          search={wanted}
          readKey={({ id }) => id}
          className="h-[45dvh] rounded-control border border-line"
        >
          {(product) => (
            <button
              type="button"
              aria-pressed={product.id === mapping.productId}
              onClick={() => onChoose(chooseProduct(product.id))}
              className="flex h-12 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2"
            >
              <span className="min-w-0 flex-1 truncate">{describeProduct(texts, product)}</span>
              {product.id === mapping.productId && <Check size={18} aria-hidden className="shrink-0" />}
            </button>
          )}
        </LongList>
      ) : (
        <p className="py-6 text-center text-muted">No hay opciones que coincidan.</p>
      )}
      {mapping.productId && (
        <button type="button" onClick={() => onChoose(chooseProduct(""))} className="min-h-11 font-medium text-muted">
          Quitar asociación
        </button>
      )}
    </div>
  );
}
