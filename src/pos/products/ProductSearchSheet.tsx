/*
 * Shows the till's searchable products in a modal whose open flag and search text both live in the
 * sale store. The content takes products, categories and the current filter from one
 * useProductList call, so the search field and the grid work on the same result. With nothing to
 * list, productsOnDevice goes to EmptyList, which tells products still on their way from a
 * complete list, and NothingFound then tells a search without hits from an empty inventory.
 * Restaurant mode changes the wording, not the flow.
 */
import { X } from "lucide-react";
import { useRef } from "react";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyList } from "../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ManualItemButton } from "../cart/manual/ManualItemButton";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { SeatPicker } from "../tableService/SeatPicker";
import { MenuCategoryChips } from "./MenuCategoryChips";
import { ProductGrid } from "./ProductGrid";
import { ProductSearchField } from "./ProductSearchField";
import { SearchCard } from "./productCards";
import { getLoadingText, useProductList } from "./useProductList";

/**
 * Kept outside the component so that ProductGrid gets the same object on each render.
 */
const CARD_WIDTHS = { narrowest: 144, widest: 164 };

/** The only list of products on a phone. It stays open while one after another goes into the cart. */
export function ProductSearchSheet() {
  const { sale } = usePosStores();
  // The flag is in the sale store, not in local state, so code elsewhere can open the sheet with a
  // setState.
  const isOpen = usePosSale(({ isProductSearchOpen }) => isProductSearchOpen);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={() => sale.setState({ isProductSearchOpen: false })}
      backLayerId="pos:product-search"
      backLayerLabel={restaurantMode ? "Buscar en el menú" : "Buscar producto"}
      backLayerPriority={900}
      hideHeader
      mobileFull
      maxWidth="sm:max-w-4xl"
      bodyClassName="flex flex-col overflow-hidden p-0 sm:h-[80dvh]"
    >
      <SearchContent />
    </QuorviModal>
  );
}

/**
 * A component of its own, so its hooks, useProductList among them, run only when QuorviModal
 * renders its children.
 */
function SearchContent() {
  const { sale } = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const { products, categories, categoryKey, search } = useProductList();
  // An empty result means little while products are still arriving: the one searched for may not
  // be on the device yet.
  const productsOnDevice = usePosShell(({ data }) => data.productsOnDevice);
  // Shared by the search field and the grid. It can be null, as no grid is rendered while nothing
  // is found.
  const list = useRef<HTMLUListElement>(null);
  return (
    <>
      <div data-quorvi-pos-product-sheet="true" className="@container flex gap-1 pt-5 pr-1 pb-3 pl-4 sm:pt-3">
        <ProductSearchField
          name="quorvi-product-search"
          label={restaurantMode ? "Buscar en el menú" : "Buscar producto"}
          placeholder={restaurantMode ? "Buscar plato, bebida o categoría…" : "Buscar por nombre, código o variable..."}
          search={search}
          found={products}
          listRef={list}
        />
        <ManualItemButton />
        <button
          type="button"
          aria-label="Cerrar búsqueda"
          onClick={() => sale.setState({ isProductSearchOpen: false, productSearch: "" })}
          className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
        >
          <X size={20} aria-hidden />
        </button>
      </div>
      <SeatPicker className="px-4 pb-2" />
      <MenuCategoryChips categories={categories} chosenKey={categoryKey} allLabel="Todo" />
      {products.length > 0 ? (
        <ProductGrid
          products={products}
          Card={SearchCard}
          cardWidths={CARD_WIDTHS}
          choice={`${categoryKey}:${search}`}
          listRef={list}
        />
      ) : (
        <EmptyList completeness={productsOnDevice} loadingText={getLoadingText(restaurantMode)}>
          <NothingFound />
        </EmptyList>
      )}
    </>
  );
}

/** A store without products is told where to make them. */
function NothingFound() {
  const { restaurantMode, canCreateInventoryFromScan: canCreate } = usePosShell(({ settings }) => settings);
  // Looks at the whole active inventory, not at the search result. With only "Arroz" in stock, a
  // search for "leche" finds nothing, yet the inventory isn't empty.
  const isInventoryEmpty = usePosShell(({ data }) => data.activeInventory.length === 0);
  const { sale, shell } = usePosStores();
  // Closes the sheet before it asks the shell for the product form, so that the sheet doesn't stay
  // open over it. The action is read from the shell at the moment of the click.
  const createFirst = () => {
    sale.setState({ isProductSearchOpen: false });
    shell.getState().actions.onOpenFullProductCreate("__new__");
  };
  if (!isInventoryEmpty) {
    // Goes into the middle of the sentence below: "No hay productos con esa búsqueda."
    const what = restaurantMode ? "platos ni bebidas" : "productos";
    return (
      <EmptyPlace
        text={`No hay ${what} con esa búsqueda.`}
        action={showAll(() => sale.setState({ productSearch: "" }))}
      />
    );
  }
  // Reached only with an empty inventory. The button needs the right to create products; anyone
  // else is told whom to ask.
  return (
    <div className="flex flex-col items-center gap-5 px-6 py-12 text-center">
      <p className="text-muted">
        {restaurantMode
          ? "Tu menú todavía no tiene platos ni bebidas disponibles."
          : "Inventario Vacío, debes crear productos para poder agregarlos al carrito"}
      </p>
      {canCreate ? (
        <QuorviPrimaryButton onClick={createFirst} className="motion-safe:animate-bounce">
          {restaurantMode ? "Ir al menú y crear" : "Ir a inventario y crear"}
        </QuorviPrimaryButton>
      ) : (
        <p>Pídeselo a un administrador, o a quien edite el inventario.</p>
      )}
    </div>
  );
}
