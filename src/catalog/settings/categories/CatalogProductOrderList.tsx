/*
 * Lets a store drag its public products into the order that buyers see. The inventory and the
 * stored keys become a Map from key to product. Its keys pass through `useDraggedOrder`, whose
 * `ids` drive the list, and each key is looked up in the Map again to draw its row. A new
 * arrangement goes from the hook to `change` and comes back as the `order` prop. The filtering and
 * sorting stand apart from the component in an exported function, so they can be tested without
 * rendering.
 */
import { useMemo } from "react";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import type { ReorderHandleProps } from "../../../ui/gestures/touchReorderOptions";
import { useDraggedOrder } from "../../../ui/gestures/useDraggedOrder";
import { LongList } from "../../../ui/longList/LongList";
import { getCatalogProductKey, getPublicVisibleProducts, sortProductsByManualOrder } from "../../publicProducts";

interface CatalogProductOrderListProps {
  /** The keys of the products that the store has put in order. */
  order: readonly string[];
  /** Receives the keys of all products that buyers see. */
  change: (order: string[]) => void;
  inventory: readonly InventoryProduct[];
  restaurantMode: boolean;
}

/**
 * The hook and the list's `reorderId` must get the same id, so both read it from here.
 */
const LIST_ID = "catalog-product-order-settings";

/** The products that buyers see, in the order in which they see them. */
export function CatalogProductOrderList(props: CatalogProductOrderListProps) {
  const { order, change, inventory, restaurantMode } = props;
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  // The Map and the key list keep their identity until the inventory or the order changes, so a
  // render for another reason doesn't hand the hook a new `ids` array.
  const products = useMemo(() => listOrderedProducts(inventory, order), [inventory, order]);
  const keys = useMemo(() => [...products.keys()], [products]);
  const { ids, draggingId, getItemProps, getHandleProps } = useDraggedOrder({
    listId: LIST_ID,
    ids: keys,
    arrange: change,
  });
  // This return stands below the hooks because React needs the same hooks in each render, also
  // when the last product disappears.
  if (products.size === 0) {
    return <EmptyPlace text={texts.empty} />;
  }
  return (
    <div className="flex flex-col gap-3">
      <p className="text-muted text-small">{texts.hint}</p>
      <LongList
        items={ids}
        readKey={(key) => key}
        reorderId={LIST_ID}
        getItemProps={getItemProps}
        heldKey={draggingId}
        className="max-h-[60dvh] rounded-card border border-line bg-surface"
      >
        {(key, place) => {
          // The key comes from the hook and the product from the current Map. If the Map no longer
          // has the key, no row is drawn.
          const product = products.get(key);
          return product && <ProductRow product={product} place={place} handleProps={getHandleProps(key)} />;
        }}
      </LongList>
    </div>
  );
}

/** Returns the visible products in their order, by their keys. */
export function listOrderedProducts(
  inventory: readonly InventoryProduct[],
  order: readonly string[],
): ReadonlyMap<string, InventoryProduct> {
  // A missing name and one of blanks both fail the test, so such products get no row and their
  // keys aren't passed to the hook.
  const named = getPublicVisibleProducts(inventory).filter(({ name }) => name?.trim());
  // A Map keeps the order of insertion, so it holds the sorted order as well as the lookup. If two
  // products had the same key, one row would remain, at the place of the first with the data of
  // the last.
  return new Map(sortProductsByManualOrder(named, order).map((product) => [getCatalogProductKey(product), product]));
}

interface ProductRowProps {
  product: InventoryProduct;
  /**
   * Counted from 0; the row shows one more, so place 0 reads "#1".
   */
  place: number;
  handleProps: ReorderHandleProps;
}

/** All rows have the same height, whatever the length of the name. */
function ProductRow({ product, place, handleProps }: ProductRowProps) {
  // The second line of the row takes `categoryName`, then `category`, then a fixed text. An empty
  // string is passed over like a missing value.
  const { name, categoryName, category } = product;
  return (
    <div className="flex h-16 items-center gap-3 border-line border-b bg-surface px-3">
      <button
        type="button"
        title="Arrastra desde la imagen"
        aria-label={`Mover ${name}`}
        {...handleProps}
        className="shrink-0 cursor-grab rounded-control"
      >
        <InventoryMediaImage product={product} iconSize={22} className="size-12" />
      </button>
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{name}</p>
        <p className="truncate text-muted text-small">{categoryName || category || "Sin categoria"}</p>
      </div>
      <span className="text-muted text-small tabular-nums">{`#${place + 1}`}</span>
    </div>
  );
}

const shopTexts = {
  hint: "Mantén presionada la imagen y desliza el producto a la posicion deseada.",
  empty: "No hay productos publicos para ordenar.",
};

/**
 * The type makes a text that is added for shops required here too, as the component reads either
 * object in the same way.
 */
const restaurantTexts: typeof shopTexts = {
  hint: "Mantén presionada la imagen y desliza el plato o bebida a la posición deseada.",
  empty: "No hay platos o bebidas publicados para ordenar.",
};
