/*
 * Draws the filter groups of a product list and reports each choice to its parent, without keeping
 * any state. A group appears when the owner's settings allow it and the facets or categories have
 * something to offer. Most groups go through FilterOptions, which draws one PremiumFilterOption
 * per entry; a click travels back up as an id, is turned into a new set of filters and reaches
 * onFiltersChange. The category is kept apart from the filters and has its own callback.
 */
import { Plus } from "lucide-react";
import { type ReactNode, useId } from "react";
import { getMoneyDecimals } from "../../../core/rules/money";
import type { ProductCollectionSettings } from "../../../store-design/productCollection/collectionSettings";
import { formatQuorviNumberInputValue } from "../../../ui/controls/numberInputFormatting";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import type { CountedFacet, ProductCollectionFacets } from "../../productCollection/collectionFacets";
import {
  type ProductCollectionFilters,
  type ProductListFilter,
  productCollectionAvailabilityOptions,
  toggleAttributeValue,
  toggleFilterValue,
} from "../../productCollection/collectionFilters";
import type { CategoryOption } from "./categoryOptions";

interface FilterPanelProps {
  settings: ProductCollectionSettings;
  /**
   * Counted by the parent from the products and the chosen category, so the numbers do not shrink
   * as other filters are ticked.
   */
  facets: ProductCollectionFacets;
  /**
   * When empty, the category group is left out and the subcategories start open in its place.
   */
  categories: readonly CategoryOption[];
  /**
   * Empty when all categories are shown, which is what ticks "Todas".
   */
  selectedCategoryId: string;
  /** Called with an empty id for all categories. */
  onSelectCategory: (categoryId: string) => void;
  filters: ProductCollectionFilters;
  /**
   * Expects the complete set of filters, not only the part that changed, which is why the handlers
   * below start from the current filters.
   */
  onFiltersChange: (filters: ProductCollectionFilters) => void;
  onClearAll: () => void;
  restaurantMode: boolean;
}

/** The filters of a list: those that the store's products have and the owner allows. */
export function PremiumProductFilterPanel(props: FilterPanelProps) {
  const { settings, facets, categories, filters, onFiltersChange, restaurantMode } = props;
  // The owner's switches. They are only half of the condition: a price group, for instance, also
  // needs a highest price above 0.
  const shows = settings.facets;
  // Serves the filters that are kept as a list of ids under a fixed name. Attributes need their
  // own handler because their choices are stored per attribute id, and the offer filter is a plain
  // boolean.
  const listOf = (name: ProductListFilter, options: readonly CountedFacet[]) => (
    <FilterOptions
      options={options}
      chosen={filters[name]}
      onToggle={(id) => onFiltersChange(toggleFilterValue(filters, name, id))}
    />
  );
  // Gives the fixed availability options the shape of counted facets, so that listOf can draw
  // them. With counts of 12 and 0 both options appear, the second with a 0; the group is hidden
  // only when every count is 0.
  const states = productCollectionAvailabilityOptions.map(({ value, label }) => ({
    id: value,
    name: label,
    count: facets.availability[value],
  }));
  return (
    <div data-premium-product-filter-panel className="text-ink">
      <div className="flex items-center justify-between gap-2 pb-2">
        <div>
          <h3 className="font-semibold">Filtrar colección</h3>
          <p className="text-caption text-muted">Combina varias opciones</p>
        </div>
        <button type="button" onClick={props.onClearAll} className="min-h-11 shrink-0 font-medium text-small underline">
          Limpiar
        </button>
      </div>
      {shows.category && categories.length > 0 && (
        <PremiumFilterGroup title={restaurantMode ? "Categorías del menú" : "Categorías"} isOpen>
          <CategoryOptions {...props} />
        </PremiumFilterGroup>
      )}
      {shows.subcategory && facets.subcategories.length > 0 && (
        <PremiumFilterGroup title="Subcategorías" isOpen={categories.length === 0}>
          {listOf("subcategoryIds", facets.subcategories)}
        </PremiumFilterGroup>
      )}
      {shows.price && facets.price.max > 0 && (
        <PremiumFilterGroup title="Precio" isOpen>
          <PriceRange {...props} />
        </PremiumFilterGroup>
      )}
      {shows.availability && states.some(({ count }) => count > 0) && (
        <PremiumFilterGroup title="Disponibilidad">{listOf("availability", states)}</PremiumFilterGroup>
      )}
      {shows.offer && facets.offerCount > 0 && (
        <PremiumFilterGroup title="Promociones">
          <PremiumFilterOption
            name="Solo productos en oferta"
            count={facets.offerCount}
            isChosen={filters.offerOnly}
            onToggle={() => onFiltersChange({ ...filters, offerOnly: !filters.offerOnly })}
          />
        </PremiumFilterGroup>
      )}
      {shows.brand && facets.brands.length > 0 && (
        <PremiumFilterGroup title="Marca">{listOf("brandIds", facets.brands)}</PremiumFilterGroup>
      )}
      {shows.attributes &&
        facets.attributes.map(({ id, name, values }) => (
          <PremiumFilterGroup key={id} title={name}>
            <FilterOptions
              options={values}
              chosen={filters.attributeFilters[id]}
              onToggle={(value) => onFiltersChange(toggleAttributeValue(filters, id, value))}
            />
          </PremiumFilterGroup>
        ))}
      {shows.tags && facets.tags.length > 0 && (
        <PremiumFilterGroup title="Etiquetas">{listOf("tagIds", facets.tags)}</PremiumFilterGroup>
      )}
    </div>
  );
}

/**
 * Acts like a set of radio buttons made of checkboxes: one category at most is chosen. Clicking
 * the chosen one again sends an empty id and so returns to all categories, just as "Todas" does.
 */
function CategoryOptions({ categories, selectedCategoryId, onSelectCategory }: FilterPanelProps) {
  return (
    <>
      <PremiumFilterOption name="Todas" isChosen={!selectedCategoryId} onToggle={() => onSelectCategory("")} />
      <FilterOptions
        options={categories}
        chosen={[selectedCategoryId]}
        onToggle={(id) => onSelectCategory(id === selectedCategoryId ? "" : id)}
      />
    </>
  );
}

/**
 * The lowest and highest prices serve only as placeholders. They do not become filter values, so a
 * field the buyer leaves alone does not change the filters.
 */
function PriceRange({ facets, filters, onFiltersChange }: FilterPanelProps) {
  const { min, max } = facets.price;
  const describe = (amount: number) => formatQuorviNumberInputValue(amount, { isMoney: true });
  // Without decimals in the currency, the hints are rounded outwards so that they still span all
  // prices: 1250.4 to 3999.6 becomes 1250 to 4000. Rounding to the nearest number could leave out
  // the cheapest or dearest product.
  const hasCents = getMoneyDecimals() > 0;
  return (
    <div className="grid grid-cols-2 gap-2 pb-2">
      <QuorviNumberField
        label="Desde"
        value={filters.minimumPrice}
        isMoney
        placeholder={describe(hasCents ? min : Math.floor(min))}
        onChange={({ target }) => onFiltersChange({ ...filters, minimumPrice: target.value })}
      />
      <QuorviNumberField
        label="Hasta"
        value={filters.maximumPrice}
        isMoney
        placeholder={describe(hasCents ? max : Math.ceil(max))}
        onChange={({ target }) => onFiltersChange({ ...filters, maximumPrice: target.value })}
      />
    </div>
  );
}

interface FilterGroupProps {
  title: string;
  /** True when the group is open at first. */
  isOpen?: boolean;
  children: ReactNode;
}

/**
 * The browser itself opens and closes the group. React writes the open attribute again only when
 * isOpen changes, so ticking an option inside does not close a group that the buyer has opened.
 */
function PremiumFilterGroup({ title, isOpen = false, children }: FilterGroupProps) {
  // Names the fieldset after the title, which sits in the summary and therefore cannot be the
  // fieldset's own legend.
  const titleId = useId();
  return (
    <details open={isOpen} className="group border-line border-t">
      <summary className="flex min-h-11 cursor-pointer list-none items-center justify-between gap-2 [&::-webkit-details-marker]:hidden">
        <span id={titleId} className="font-semibold text-caption uppercase tracking-wide">
          {title}
        </span>
        <Plus size={16} aria-hidden className="shrink-0 transition-transform group-open:rotate-45" />
      </summary>
      <fieldset aria-labelledby={titleId} className="max-h-56 overflow-y-auto pb-2">
        {children}
      </fieldset>
    </details>
  );
}

interface FilterOptionsProps {
  options: readonly { id: string; name: string; count?: number }[];
  /**
   * Missing for an attribute of which no value has been chosen yet; it then counts as an empty
   * list.
   */
  chosen?: readonly string[];
  /**
   * Gets the id for ticking and unticking alike; the caller works out which of the two it is from
   * its current filters.
   */
  onToggle: (id: string) => void;
}

function FilterOptions({ options, chosen = [], onToggle }: FilterOptionsProps) {
  // The id serves as key and as the value compared with the chosen ones, so it must be unique
  // within a group, while names may repeat.
  return options.map(({ id, name, count }) => (
    <PremiumFilterOption
      key={id}
      name={name}
      count={count}
      isChosen={chosen.includes(id)}
      onToggle={() => onToggle(id)}
    />
  ));
}

interface FilterOptionProps {
  name: string;
  /**
   * Left out for "Todas", which then shows no number. A count of 0 is shown, since only undefined
   * hides it.
   */
  count?: number;
  isChosen: boolean;
  onToggle: () => void;
}

function PremiumFilterOption({ name, count, isChosen, onToggle }: FilterOptionProps) {
  // A long name is cut off to leave room for the count, and the title attribute still gives it in
  // full.
  const label = (
    <span className="flex items-baseline justify-between gap-2">
      <span title={name} className="truncate">
        {name}
      </span>
      {count !== undefined && <span className="text-caption text-muted tabular-nums">{count}</span>}
    </span>
  );
  // The checkbox has no state of its own here: it changes once the parent has passed down the new
  // choice. The class lets its last child fill the remaining width.
  return <QuorviCheckbox checked={isChosen} onChange={onToggle} label={label} className="*:last:flex-1" />;
}
