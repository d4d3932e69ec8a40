import { useRef } from "react";
import { EmptyList } from "../../ui/EmptyList";
import { ManualItemButton } from "../cart/manual/ManualItemButton";
import { CodeField } from "../scanning/CodeField";
import { usePosShell } from "../state/PosSaleProvider";
import { MenuCategoryChips } from "./MenuCategoryChips";
import { ProductGrid } from "./ProductGrid";
import { ProductSearchField } from "./ProductSearchField";
import { PanelCard } from "./productCards";
import { getLoadingText, useProductList } from "./useProductList";

const CARD_WIDTHS = { narrowest: 152, widest: 176 };

/** What the shop sells, beside the cart. Fills the height it is given. */
export function ProductPanel() {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const { products, categories, categoryKey, search } = useProductList();
  const productsOnDevice = usePosShell(({ data }) => data.productsOnDevice);
  const list = useRef<HTMLUListElement>(null);
  return (
    <section aria-label={restaurantMode ? "Menú" : "Productos"} className="flex h-full min-h-0 min-w-0 flex-col">
      <div className="@container flex flex-wrap gap-2 px-4 py-3">
        <div className="@max-lg:basis-full flex flex-1">
          <ProductSearchField
            label={restaurantMode ? "Buscar en el menú" : "Buscar producto"}
            placeholder={restaurantMode ? "Buscar plato o bebida…" : "Buscar producto..."}
            search={search}
            found={products}
            listRef={list}
          />
        </div>
        {!restaurantMode && <CodeField />}
        <ManualItemButton />
      </div>
      <MenuCategoryChips categories={categories} chosenKey={categoryKey} allLabel="Todo el menú" />
      {products.length > 0 || productsOnDevice === "whole" ? (
        <ProductGrid
          products={products}
          Card={PanelCard}
          cardWidths={CARD_WIDTHS}
          choice={`${categoryKey}:${search}`}
          listRef={list}
        />
      ) : (
        <EmptyList completeness={productsOnDevice} loadingText={getLoadingText(restaurantMode)} />
      )}
    </section>
  );
}
