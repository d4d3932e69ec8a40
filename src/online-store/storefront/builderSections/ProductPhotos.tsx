import { createContext, use } from "react";
import { MarkedPhoto } from "../../../catalog/photos/MarkedPhoto";
import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { Shop } from "../storefrontProps";

/** For sections that have a place for a picture, and no picture. */
export const ShownGoods = createContext<Pick<Shop, "products" | "shelf"> | null>(null);

/** As many as stand in one such place. */
const PHOTOS = 3;

/** Each kind of place shows others, as far as the store has photos of so many. */
const PLACES = ["hero", "textImage", "gallery"] as const;

const getPhoto = ({ thumbnail, image }: StorefrontProduct) => thumbnail || image;

export const hasShownProducts = (products: readonly StorefrontProduct[]): boolean =>
  pickPhotographedProducts(products).length >= PHOTOS;

/** The last of the list: the page's first shelves show the first. */
export const pickPhotographedProducts = rememberPerRecord((products: readonly StorefrontProduct[]) => {
  const picked: StorefrontProduct[] = [];
  for (let place = products.length - 1; place >= 0 && picked.length < PHOTOS * PLACES.length; place--) {
    const product = products[place];
    if (product && getPhoto(product) && !isCatalogItemSoldOut(product)) picked.push(product);
  }
  return picked;
});

/** Empty for a store with too few photos. */
export function useShownProducts(kind: (typeof PLACES)[number]): StorefrontProduct[] {
  const products = use(ShownGoods)?.products ?? [];
  const sets = Math.floor(products.length / PHOTOS);
  if (sets === 0) return [];
  const start = (PLACES.indexOf(kind) % sets) * PHOTOS;
  return products.slice(start, start + PHOTOS);
}

interface ProductPhotosProps {
  products: readonly StorefrontProduct[];
  /** Side by side, below a text. Otherwise the first is the largest, and they fill the frame. */
  isRow?: boolean;
  /** Among the first things to be seen. */
  priority?: boolean;
  className: string;
}

/** Each opens its product. */
export function ProductPhotos({ products, isRow = false, priority, className }: ProductPhotosProps) {
  const shelf = use(ShownGoods)?.shelf;
  return (
    <ul
      data-premium-builder-edit-target="media"
      className={`grid grid-cols-3 gap-1.5 overflow-hidden bg-(--premium-background) sm:gap-2 ${isRow ? "" : "grid-rows-2"} ${className}`}
    >
      {products.map((product) => (
        <li key={product.id} className={isRow ? "aspect-square" : "min-h-0 first:col-span-2 first:row-span-2"}>
          <button
            type="button"
            aria-label={product.name}
            onClick={() => shelf?.onOpenProduct(product)}
            className="block size-full"
          >
            <MarkedPhoto
              src={getPhoto(product)}
              priority={priority}
              watermarkSettings={shelf?.watermarkSettings}
              className="size-full"
            />
          </button>
        </li>
      ))}
    </ul>
  );
}
