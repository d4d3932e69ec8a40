/*
 * Lays out the search field, the filter button, the sort menu and the view switch, each only if
 * the owner's settings enable it, with the active filter chips below. It keeps no state: values
 * and setters come from the collection, and the parent decides whether the drawer is open. The
 * button asks the parent to open it, the parent renders again with isFiltering set, and the drawer
 * then appears with the filters that renderFilters supplies.
 */
import { LayoutGrid, List, SlidersHorizontal } from "lucide-react";
import { type ReactNode, use, useId } from "react";
import { CatalogSearchInput } from "../../../catalog/storefront/products/CatalogSearchInput";
import { getPremiumReadableTextColor } from "../../../store-design/designSystem/contrast";
import {
  type ProductCollectionSettings,
  productCollectionSortOptions,
} from "../../../store-design/productCollection/collectionSettings";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { StoreLook } from "../storeLook";
import type { PremiumFilterChip } from "./collectionChips";
import { FilterDrawer } from "./FilterDrawer";
import { PremiumActiveFilterChips } from "./PremiumActiveFilterChips";
import type { ProductCollection } from "./useProductCollection";

interface ControlsProps {
  /**
   * Both the source of the values shown and the place where changes go, so the controls and the
   * list cannot disagree.
   */
  collection: ProductCollection;
  settings: ProductCollectionSettings;
  /**
   * One for each active filter; their number also appears on the filter button, so three chips
   * give "Filtros (3)" and none gives just "Filtros".
   */
  chips: readonly PremiumFilterChip[];
  /**
   * Changes only the wording of the search field here.
   */
  restaurantMode: boolean;
  /** Called when the buyer is about to search. */
  onPrepareSearch: () => void;
  /** True when the filters stand beside the list. Then they need no button. */
  hasFiltersBeside: boolean;
  /** True while the filters are open and cover the page. */
  isFiltering: boolean;
  /**
   * Gets true from the filter button and false when the drawer closes.
   */
  onFilter: (isFiltering: boolean) => void;
  /**
   * Called only while the drawer is open, because building the panel makes the parent count its
   * facets.
   */
  renderFilters: () => ReactNode;
}

/**
 * The order here is the order on screen. Without "as const" each view would be a plain string, too
 * wide a type for a fixed set of view modes.
 */
const VIEWS = [
  { view: "grid", label: "Vista en cuadrícula", Icon: LayoutGrid },
  { view: "list", label: "Vista en lista", Icon: List },
] as const;

/** The controls above a list, with which buyers search, filter and sort it as far as the owner allows it. */
export function PremiumProductCollectionControls(props: ControlsProps) {
  const { collection, settings, chips, restaurantMode, isFiltering, onFilter } = props;
  // The sort menu hands back its value under a wider type, which is cast to the type of sortOrder.
  // That holds as long as its options come from productCollectionSortOptions.
  const { searchTerm, setSearchTerm, sortOrder, setSortOrder, viewMode, setViewMode, clearAll } = collection;
  const { secondary } = use(StoreLook).palette;
  // Marks the pressed view button. The text colour is worked out from the background, so it has to
  // change along with it; the other button keeps the colours of its classes.
  const chosenStyle = { backgroundColor: secondary, color: getPremiumReadableTextColor(secondary) };
  // React's ids can contain punctuation, which is removed here: ":r1:" ends as
  // "premium-product-filter-r1". The button refers to this id only while the drawer exists, so
  // that aria-controls does not point to a missing element.
  const drawerId = `premium-product-filter-${useId().replace(/[^\w-]/g, "")}`;
  return (
    <div className="flex flex-col gap-2 empty:hidden">
      <div className="flex flex-wrap items-center gap-2 empty:hidden">
        {settings.searchEnabled && (
          <div className="mr-auto min-w-0 grow basis-full sm:max-w-md sm:basis-72">
            <CatalogSearchInput
              label={restaurantMode ? "Buscar en el menú" : "Buscar productos"}
              placeholder={restaurantMode ? "Buscar plato o bebida…" : "Buscar productos…"}
              clearLabel="Limpiar búsqueda"
              value={searchTerm}
              onSearch={setSearchTerm}
              onFocus={props.onPrepareSearch}
            />
          </div>
        )}
        {settings.filtersEnabled && !props.hasFiltersBeside && (
          <button
            type="button"
            aria-haspopup="dialog"
            aria-expanded={isFiltering}
            aria-controls={isFiltering ? drawerId : undefined}
            onClick={() => onFilter(true)}
            className="flex min-h-11 items-center gap-2 rounded-control border border-gray-300 bg-white px-3 font-medium text-gray-950"
          >
            <SlidersHorizontal size={18} aria-hidden />
            Filtros{chips.length > 0 && ` (${chips.length})`}
          </button>
        )}
        {settings.sortEnabled && (
          <div className="min-w-0 flex-1 sm:max-w-52">
            <QuorviSelect
              ariaLabel="Ordenar colección"
              className="max-sm:px-2! max-sm:text-small!"
              modalTitle="Ordenar"
              value={sortOrder}
              options={productCollectionSortOptions}
              onChange={(order) => setSortOrder(order as typeof sortOrder)}
            />
          </div>
        )}
        {settings.viewToggleEnabled && (
          <fieldset
            aria-label="Vista de productos"
            className="flex rounded-control border border-gray-300 bg-white p-0.5"
          >
            {VIEWS.map(({ view, label, Icon }) => (
              <button
                key={view}
                type="button"
                aria-label={label}
                aria-pressed={viewMode === view}
                onClick={() => setViewMode(view)}
                className="grid size-10 place-items-center rounded-[6px] text-gray-950"
                style={viewMode === view ? chosenStyle : undefined}
              >
                <Icon size={18} aria-hidden />
              </button>
            ))}
          </fieldset>
        )}
      </div>
      <PremiumActiveFilterChips chips={chips} onClearAll={clearAll} />
      {isFiltering && (
        <FilterDrawer id={drawerId} onClose={() => onFilter(false)}>
          {props.renderFilters()}
        </FilterDrawer>
      )}
    </div>
  );
}
