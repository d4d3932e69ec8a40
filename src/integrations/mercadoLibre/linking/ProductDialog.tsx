/*
 * Lets the user search the linkable products and pick one for a listing. The typed text filters
 * the products through a deferred copy, and each match becomes a ProductRow. Choosing a row passes
 * the product and the current search text to the parent and leaves closing the dialog to it. The
 * listing itself is shown at the top for comparison and doesn't influence which products are
 * found.
 */
import { useDeferredValue, useMemo, useState } from "react";
import type { MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import { firstText } from "../../../core/rules/text";
import { findProducts } from "../../../goods/model/productListing";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { isCoarsePointerEnvironment } from "../../../ui/gestures/longPressInput";
import { LongList } from "../../../ui/longList/LongList";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { getProductName } from "../linkableProducts";
import { ListingThumbnail } from "./ListingThumbnail";

interface ProductDialogProps {
  listing: MercadoLibreListing;
  /**
   * Changes the title only. Which products are offered is settled by whoever passes the list.
   */
  isEditing: boolean;
  /** The products that can be linked, sorted by name. The one whose link is edited comes first. */
  products: readonly InventoryProduct[];
  /** The search text to start with, so that people who come back for another product find their search unchanged. */
  initialSearch: string;
  /**
   * Also receives the search text, which has to come back as initialSearch if the dialog is opened
   * again, because the state here is lost on unmount.
   */
  onChoose: (product: InventoryProduct, search: string) => void;
  onClose: () => void;
}

/** Chooses the product that belongs to a listing. */
export function ProductDialog(props: ProductDialogProps) {
  const { listing, isEditing, products, initialSearch, onChoose, onClose } = props;
  // The initial text is read on the first render only. A later change of the prop has no effect
  // while the dialog stays mounted.
  const [search, setSearch] = useState(initialSearch);
  // The input follows the live text while the filtering may lag a little behind, so typing stays
  // fluid with many products. The list gets this same deferred text, which keeps its rows and its
  // search in step. onChoose passes on the live text instead.
  const query = useDeferredValue(search);
  const found = useMemo(() => findProducts(products, query), [products, query]);
  const variationCount = listing.variations.length;
  return (
    <QuorviModal
      isOpen
      title={isEditing ? "Editar vinculacion" : "Vincular con producto de Quorvi"}
      mobileFull
      backLayerId="admin:marketplaces:product-picker"
      backLayerLabel="Seleccionar producto"
      backLayerPriority={940}
      bodyClassName="flex flex-col gap-3 sm:h-[70dvh]"
      onClose={onClose}
    >
      <div className="flex shrink-0 items-center gap-3 rounded-card bg-surface-2 p-3">
        <ListingThumbnail src={listing.thumbnail} className="size-12" />
        <div className="min-w-0">
          <p className="wrap-anywhere font-medium">{listing.title}</p>
          <p className="text-muted text-small">
            {variationCount > 0 ? `${variationCount} variante(s) para relacionar` : "Publicacion sin variantes"}
          </p>
        </div>
      </div>
      <SearchInput
        label="Buscar producto de Quorvi"
        placeholder="Buscar por nombre, SKU o codigo"
        // On phones the keyboard would cover the list.
        autoFocus={!isCoarsePointerEnvironment()}
        value={search}
        onSearch={setSearch}
        boxClassName="shrink-0"
      />
      {found.length > 0 ? (
        <LongList items={found} readKey={({ id }) => id} search={query} className="rounded-card border border-line">
          {(product) => <ProductRow product={product} onChoose={() => onChoose(product, search)} />}
        </LongList>
      ) : (
        <EmptyPlace text="No hay productos disponibles para vincular." />
      )}
    </QuorviModal>
  );
}

function ProductRow({ product, onChoose }: { product: InventoryProduct; onChoose: () => void }) {
  // The first filled one of the three is shown, in the same order that listProductLinkRows uses,
  // so a product without variants shows the same code in the mapping dialog.
  const sku = firstText(product.sku, product.code, product.barcode);
  // A single selectable variant leaves nothing to tell apart, so the row says "Sin variables" for
  // one as well as for none.
  const variantCount = getSelectableVariants(product).length;
  return (
    <button
      type="button"
      onClick={onChoose}
      className="flex h-16 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2"
    >
      <InventoryMediaImage product={product} className="size-11" iconSize={22} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{getProductName(product)}</span>
        <span className="block truncate text-muted text-small">
          {`${sku ? `SKU ${sku}` : "Sin SKU"} - ${variantCount > 1 ? `${variantCount} variables` : "Sin variables"}`}
        </span>
      </span>
    </button>
  );
}
