/*
 * Shows a catalog's products with search, filters, sorting and paging. The list is narrowed in
 * steps: by category, then by query and filters in `listWantedProducts`, which also gets the
 * order, and last it is cut to the number shown. The parent holds the selected category; search,
 * filters and order are state here, and selecting a category doesn't reset them. A change to any
 * of these four also changes the key given to `useShownCount`, which leads back to the first page.
 */
import { memo, useMemo, useState } from "react";
import { normalizeSearchText } from "../../../core/rules/search";
import { getVisibleCatalogCategories } from "../../../goods/model/catalogCategories";
import { filterPromotedItems } from "../../../pos/promotions/catalogPromotions";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { AcceptedPaymentsStrip } from "../merchandising/AcceptedPaymentsStrip";
import { PublicPromotionProductsRail } from "../merchandising/PublicPromotionProductsRail";
import type { CatalogProductsProps, StorefrontProduct } from "../storefrontProps";
import { CatalogSearchInput } from "./CatalogSearchInput";
import { formatCatalogItemCount } from "./catalogWording";
import { ALL_PRODUCTS, filterByCategory } from "./categoryCards";
import { EditorialCategoryLinks } from "./EditorialCategoryLinks";
import { EditorialMenus } from "./EditorialMenus";
import { EditorialProductCard } from "./EditorialProductCard";
import { type CatalogSort, listWantedProducts, NO_FILTERS } from "./editorialResults";
import { NothingShown } from "./NothingShown";
import { ProductCards } from "./ProductCards";
import { useSearchPreparation } from "./productSearch";
import { useKeptPlace } from "./useKeptPlace";

/** The number of products that are shown at first, and added each time. */
const PAGE_SIZE = 48;
/** The number of cards that are visible at once, so that their photos are loaded first. */
const CARDS_IN_SIGHT = 8;
const OFFERS_IN_SIGHT = 2;

/** The catalog in the style of a magazine, with large photos and text links to the categories. */
export const EditorialCatalogView = memo(function EditorialCatalogView(props: CatalogProductsProps) {
  const { items, selectedCategoryId, restaurantMode = false, watermarkSettings } = props;
  const texts = restaurantMode ? menuTexts : storeTexts;
  const [search, setSearch] = useState("");
  const [filters, setFilters] = useState(NO_FILTERS);
  const [sort, setSort] = useState<CatalogSort>("featured");
  // Kept between renders because `selected` depends on it: a new array each time would repeat the
  // filtering and everything after it.
  const categories = useMemo(() => getVisibleCatalogCategories(props.categories), [props.categories]);
  // Taken from all items, since the rail is only shown for the whole catalog. The filters of the
  // menus neither narrow nor hide it.
  const offers = useMemo(() => filterPromotedItems(items), [items]);
  const selected = useMemo(
    () => filterByCategory(items, selectedCategoryId, categories),
    [items, selectedCategoryId, categories],
  );
  // The list, the offers and the page count follow the normalized text. Two spellings that
  // normalize alike therefore keep the same list and the same number of products.
  const query = normalizeSearchText(search);
  const wanted = useMemo(
    () => listWantedProducts(selected, { ...filters, search: query, sort }),
    [selected, filters, query, sort],
  );
  // A text is compared by its content, so a new `filters` object with the same values doesn't lead
  // back to the first page.
  const [shownCount, showMore] = useShownCount(JSON.stringify([selectedCategoryId, filters, query, sort]));
  const prepareSearch = useSearchPreparation(items);
  // The offers above disappear during a search or in a category. The buyer's place is kept when that happens.
  const [tools, keepPlace] = useKeptPlace<HTMLDivElement>();
  // No selection and `ALL_PRODUCTS` both mean the whole catalog, so the links below get
  // `ALL_PRODUCTS` in either case.
  const showsAll = !selectedCategoryId || selectedCategoryId === ALL_PRODUCTS;
  // An id that isn't among the visible categories gets the general title.
  const title = categories.find(({ id }) => id === selectedCategoryId)?.name ?? texts.title;
  // Used for the offers and for the list. They differ only in how many cards count as in sight:
  // the first 2 in the rail, the first 8 in the list.
  const drawCard = (item: StorefrontProduct, isInSight: boolean) => (
    <EditorialProductCard
      item={item}
      restaurantMode={restaurantMode}
      watermarkSettings={watermarkSettings}
      priority={isInSight}
      onOpen={props.onOpenProduct}
      onAdd={props.onAddProduct}
    />
  );
  // The `useMemo` inside the markup is a hook as well, so it must run at each render and can't
  // move into a condition. The key on `ProductCards` mounts the cards anew for another category,
  // but not for another query or filter.
  return (
    <div data-public-catalog-display-style="editorial" className="flex flex-col gap-5">
      <div>
        <p className="text-caption text-muted uppercase tracking-widest">{texts.eyebrow}</p>
        <h2 className="font-semibold text-title">{title}</h2>
      </div>
      {showsAll && !query && (
        <PublicPromotionProductsRail
          items={offers}
          title={props.promotionOffersTitle}
          renderItem={(item, place) => drawCard(item, place < OFFERS_IN_SIGHT)}
        />
      )}
      <EditorialCategoryLinks
        label={texts.categories}
        categories={categories}
        selectedId={showsAll ? ALL_PRODUCTS : selectedCategoryId}
        onSelect={(categoryId) => {
          // Comes before the selection, while the offers are still in the layout.
          keepPlace();
          props.onSelectCategory(categoryId);
        }}
      />
      <div ref={tools} className="flex flex-wrap items-center gap-x-2 gap-y-3 border-line border-y py-2">
        <div data-public-catalog-editorial-menu className="basis-full md:flex-1 md:basis-64">
          <CatalogSearchInput
            label={texts.search}
            value={search}
            onSearch={(text) => {
              // The same order as for the categories: first the place, then the change that can
              // remove the offers.
              keepPlace();
              setSearch(text);
            }}
            onFocus={prepareSearch}
          />
        </div>
        <EditorialMenus filters={filters} sort={sort} onFilter={setFilters} onSort={setSort} />
        <p role="status" className="basis-full text-muted text-small tabular-nums md:ml-auto md:basis-auto">
          {formatCatalogItemCount(wanted.length, restaurantMode)}
        </p>
      </div>
      {wanted.length === 0 && <NothingShown hasProducts={items.length > 0} restaurantMode={restaurantMode} />}
      <ProductCards
        key={selectedCategoryId}
        isStretched
        products={useMemo(() => wanted.slice(0, shownCount), [wanted, shownCount])}
      >
        {(item, place) => drawCard(item, place < CARDS_IN_SIGHT)}
      </ProductCards>
      {shownCount < wanted.length && (
        <QuorviSecondaryButton onClick={showMore} className="self-center">
          Mostrar más
        </QuorviSecondaryButton>
      )}
      <AcceptedPaymentsStrip
        showAllPaymentMethods={props.showAllPaymentMethods}
        showCashOnDelivery={props.showCashOnDelivery}
      />
    </div>
  );
});

/** Returns how many products are shown. Another list starts again with the first page. */
function useShownCount(listKey: string): [count: number, showMore: () => void] {
  // The count is stored with the key of the list for which it was raised.
  const [shown, setShown] = useState({ listKey, count: PAGE_SIZE });
  // A count of another list is ignored instead of being reset by an effect, so a new list has 48
  // products from its first render. With 96 shown, a new query gives 48. Going back to the old
  // query gives 96 again, unless "Mostrar más" was pressed in between.
  const count = shown.listKey === listKey ? shown.count : PAGE_SIZE;
  // Adds to the count that applies now, and stores it under the current key: 48 becomes 96, then
  // 144.
  return [count, () => setShown({ listKey, count: count + PAGE_SIZE })];
}

const storeTexts = {
  eyebrow: "Coleccion",
  title: "Todos los productos",
  categories: "Categorias del catalogo",
  search: "Buscar productos",
};

/**
 * The type obliges both sets to have the same texts, so the view can use either without checks.
 */
const menuTexts: typeof storeTexts = {
  eyebrow: "Menú",
  title: "Menú completo",
  categories: "Categorias del menú",
  search: "Buscar en el menú",
};
