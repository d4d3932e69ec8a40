import { useLayoutEffect, useRef, useState } from "react";
import { getDishAvailability } from "../../../goods/menu/dishOffer";
import { type DishNotes, readByMenu } from "../../../goods/menu/dishRecipe";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getEffectiveProductStock } from "../../../goods/stock/componentStock";
import { EmptyList, type ListCompleteness } from "../../../ui/EmptyList";
import { EmptyPlace, type EmptyPlaceProps } from "../../../ui/EmptyPlace";
import { listDrawnPlaces, useRowWindow } from "../../../ui/longList/useRowWindow";
import { useIsNarrowerThan } from "../../../ui/useIsNarrowerThan";
import { InventoryProductCard } from "./InventoryProductCard";
import { InventoryProductTable } from "./InventoryProductTable";
import type { InventoryListSettings, ListedItem } from "./itemView";
import { getListTexts } from "./listTexts";

const INVENTORY_LIST_COMPACT_WIDTH = 1040;

interface InventoryProductListProps extends InventoryListSettings, DishNotes {
  /** The products that are shown, in their order. */
  items: readonly InventoryProduct[];
  /** All products of the store, to look up the components of a product. */
  allInventoryItems: readonly InventoryProduct[];
  /** A text for the current filters and order. When it changes, the list returns to its top. */
  choice: string;
  duplicatingProductId?: string;
  productsOnDevice: ListCompleteness;
  /** The content of an empty list: what was searched, and a button to create the first product or to show all again. */
  emptyPlace?: Pick<EmptyPlaceProps, "title" | "action">;
}

/**
 * Lists thousands of products, of which only the visible ones are rendered. It scrolls up and down within the height
 * that it is given. Sideways swipes are left to the screen.
 */
export function InventoryProductList({
  items,
  allInventoryItems,
  choice,
  restaurant,
  duplicatingProductId,
  productsOnDevice,
  emptyPlace,
  ...settings
}: InventoryProductListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const isCompact = useIsNarrowerThan(INVENTORY_LIST_COMPACT_WIDTH, scroller);
  const { firstRow, lastRow, rowHeight, followScroll, scrollToTop } = useRowWindow(scroller, {
    listId: "inventory",
    hasRows: items.length > 0,
    itemSelector: isCompact ? "li" : "tbody tr",
    gapPx: isCompact ? 8 : 0,
  });
  const [focusedId, setFocusedId] = useState("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each new choice
  useLayoutEffect(scrollToTop, [choice]);

  const kitchen = { restaurant, inventory: allInventoryItems };
  const focused = focusedId ? items.findIndex(({ id }) => id === focusedId) : -1;
  const places = listDrawnPlaces({ from: firstRow, until: Math.min(items.length, lastRow + 1), focused });
  const rows = places.flatMap((place): ListedItem[] => {
    const item = items[place];
    if (!item) return [];
    const dish = readByMenu(item, kitchen);
    const stock = getEffectiveProductStock(dish, allInventoryItems);
    const isMadeOfComponents = dish.componentStockEnabled === true;
    const isSoldOut = settings.restaurantMode && !getDishAvailability(item, kitchen).available;
    const view = {
      ...settings,
      item,
      stock,
      cost: dish.cost,
      isMadeOfComponents,
      isSoldOut,
      isDuplicating: item.id === duplicatingProductId,
    };
    return [{ view, place, top: place * rowHeight, onFocus: () => setFocusedId(item.id) }];
  });
  const texts = getListTexts(settings.restaurantMode);
  const size = { itemCount: items.length, totalHeight: items.length * rowHeight };

  return (
    <div
      ref={scroller}
      onScroll={followScroll}
      data-quorvi-inventory-list-layout={isCompact ? "compact" : "table"}
      className="min-h-0 flex-1 touch-pan-y overflow-y-auto overscroll-contain"
    >
      {isCompact ? <Cards rows={rows} {...size} /> : <InventoryProductTable rows={rows} {...size} {...settings} />}
      {items.length === 0 && (
        <EmptyList completeness={productsOnDevice} loadingText={texts.loading}>
          <EmptyPlace text={texts.empty} {...emptyPlace} />
        </EmptyList>
      )}
    </div>
  );
}

function Cards({ rows, itemCount, totalHeight }: { rows: ListedItem[]; itemCount: number; totalHeight: number }) {
  return (
    <ul className="@container relative mx-4 my-1" style={{ height: totalHeight }}>
      {rows.map(({ view, place, top, onFocus }) => (
        <li
          key={view.item.id}
          aria-posinset={place + 1}
          aria-setsize={itemCount}
          onFocus={onFocus}
          className="absolute inset-x-0"
          style={{ top }}
        >
          <InventoryProductCard {...view} />
        </li>
      ))}
    </ul>
  );
}
