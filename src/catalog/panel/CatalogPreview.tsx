import { useMemo } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { describeProduct } from "../../goods/model/productTexts";
import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";
import { EmptyList } from "../../ui/EmptyList";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { normalizePhotoAspectRatio } from "../displayStyle";
import { getPublicVisibleProducts } from "../publicProducts";
import type { CatalogPanelProps } from "./catalogPanelProps";

const SHOWN_PRODUCTS = 12;

/** Shows the first products that buyers see. */
export function CatalogPreview({ store, restaurantMode, inventory, productsOnDevice }: CatalogPanelProps) {
  const products = useMemo(() => getPublicVisibleProducts(inventory).slice(0, SHOWN_PRODUCTS), [inventory]);
  const shape = normalizePhotoAspectRatio(store.catalogPhotoAspectRatio) === "3:4" ? "aspect-3/4" : "aspect-square";
  if (products.length === 0) {
    return (
      <EmptyList
        completeness={productsOnDevice}
        loadingText={restaurantMode ? "Cargando menú..." : "Cargando inventario..."}
      >
        <EmptyPlace
          text={restaurantMode ? "Aún no hay platos ni bebidas para mostrar." : "Aún no hay productos para mostrar."}
        />
      </EmptyList>
    );
  }
  return (
    <ul aria-label="Vista previa" className="grid grid-cols-2 gap-3 xl:grid-cols-3 min-[1600px]:grid-cols-4">
      {products.map((product) => (
        <li
          key={product.id}
          className="flex min-w-0 flex-col gap-2 rounded-card border border-line bg-surface p-2 md:flex-row md:items-center md:gap-3"
        >
          <InventoryMediaImage product={product} className={`w-full md:w-20 ${shape}`} />
          <div className="min-w-0">
            <p className="truncate">{product.name}</p>
            <p className="font-semibold tabular-nums">{describePrice(product)}</p>
          </div>
        </li>
      ))}
    </ul>
  );
}

function describePrice(product: InventoryProduct): string {
  const { price, priceUnit } = describeProduct(product, 0);
  return price + priceUnit;
}
