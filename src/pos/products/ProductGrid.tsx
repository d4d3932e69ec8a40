import {
  type ComponentType,
  type KeyboardEvent,
  memo,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listDrawnPlaces } from "../../ui/longList/useRowWindow";
import { useCartActions } from "../cart/useCartActions";
import { leaveSearch } from "../counterKeys";
import { ProductCodesDialog } from "../scanning/ProductCodesDialog";
import { usePosStores } from "../state/PosSaleProvider";
import { ProductInfoDialog } from "./configurator/ProductInfoDialog";
import type { CardWidths } from "./gridLayout";
import { useGridWindow } from "./useGridWindow";

/**
 * A card's properties. The functions stay the same, so that a card is redrawn only when it has something new to show.
 */
export interface GridCardProps {
  product: InventoryProduct;
  tabIndex: number;
  onAdd: (product: InventoryProduct) => void;
  onShowDetails: (product: InventoryProduct) => void;
  onShowCodes: (product: InventoryProduct) => void;
}

interface ProductGridProps {
  products: readonly InventoryProduct[];
  Card: ComponentType<GridCardProps>;
  cardWidths: CardWidths;
  /** What the products were chosen by. With another choice, the grid starts at its top. */
  choice: string;
  listRef: RefObject<HTMLUListElement | null>;
}

/** Thousands of products, of which only those in sight are in the page. Arrows lead from one to the next. */
export const ProductGrid = memo(function ProductGrid(props: ProductGridProps) {
  const { products, Card, cardWidths, choice, listRef } = props;
  const { sale } = usePosStores();
  const { addProduct } = useCartActions();
  const scroller = useRef<HTMLDivElement>(null);
  const grid = useGridWindow(scroller, products.length, cardWidths);
  const [details, setDetails] = useState<InventoryProduct | null>(null);
  const [coded, setCoded] = useState<InventoryProduct | null>(null);
  const [focused, setFocused] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each new choice
  useLayoutEffect(() => {
    grid.scrollToTop();
    setFocused(0);
  }, [choice]);

  const add = useCallback(
    (product: InventoryProduct) => {
      leaveSearch(sale.getState().productSearch);
      addProduct(product);
    },
    [sale, addProduct],
  );

  const current = Math.min(focused, products.length - 1);
  const shown = listDrawnPlaces({ from: grid.from, until: grid.until, focused: current });

  const moveFocus = (event: KeyboardEvent) => {
    const steps: Record<string, number> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -grid.columns,
      ArrowDown: grid.columns,
      Home: -current,
      End: products.length - 1 - current,
    };
    const step = steps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    const next = current + step;
    if (next < 0 || next >= products.length) return;
    flushSync(() => setFocused(next));
    listRef.current?.querySelector<HTMLElement>("[tabindex='0']")?.focus();
  };

  return (
    <div
      ref={scroller}
      onScroll={grid.followScroll}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 py-1"
    >
      <ul ref={listRef} onKeyDown={moveFocus} className="relative" style={{ height: grid.totalHeight }}>
        {shown.map((index) => {
          const product = products[index];
          return (
            product && (
              <li
                key={product.id}
                aria-posinset={index + 1}
                aria-setsize={products.length}
                onFocus={() => setFocused(index)}
                className="absolute"
                style={grid.placeCard(index)}
              >
                <Card
                  product={product}
                  tabIndex={index === current ? 0 : -1}
                  onAdd={add}
                  onShowDetails={setDetails}
                  onShowCodes={setCoded}
                />
              </li>
            )
          );
        })}
      </ul>
      <ProductInfoDialog item={details} onClose={() => setDetails(null)} />
      <ProductCodesDialog product={coded} onClose={() => setCoded(null)} />
    </div>
  );
});
