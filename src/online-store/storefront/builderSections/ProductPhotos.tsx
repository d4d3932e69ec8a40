import { createContext, use } from "react";
import { MarkedPhoto } from "../../../catalog/photos/MarkedPhoto";
import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { Shop } from "../storefrontProps";

/** The products whose photos fill sections that have no picture of their own. */
export const ShownGoods = createContext<Pick<Shop, "products" | "shelf"> | null>(null);

/** The number of photos in one section. */
const PHOTOS = 3;

/** The sections that can show photos of products. Each shows different ones, as far as the store has enough. */
const PLACES = ["hero", "textImage", "gallery"] as const;

const getPhoto = ({ thumbnail, image }: StorefrontProduct) => thumbnail || image;

export const hasShownProducts = (products: readonly StorefrontProduct[]): boolean =>
  pickPhotographedProducts(products).length >= PHOTOS;

/** Picks products with photos from the end of the list, since the page's first shelves show those at its beginning. */
export const pickPhotographedProducts = rememberPerRecord((products: readonly StorefrontProduct[]) => {
  const picked: StorefrontProduct[] = [];
  for (let place = products.length - 1; place >= 0 && picked.length < PHOTOS * PLACES.length; place--) {
    const product = products[place];
    if (product && getPhoto(product) && !isCatalogItemSoldOut(product)) picked.push(product);
  }
  return picked;
});

/** Returns the products for one kind of section, or none when the store has too few photos. */
export function useShownProducts(kind: (typeof PLACES)[number]): StorefrontProduct[] {
  const products = use(ShownGoods)?.products ?? [];
  const sets = Math.floor(products.length / PHOTOS);
  if (sets === 0) return [];
  const start = (PLACES.indexOf(kind) % sets) * PHOTOS;
  return products.slice(start, start + PHOTOS);
}

interface ProductPhotosProps {
  products: readonly StorefrontProduct[];
  /**
   * True to show the photos side by side below a text. Otherwise they fill the frame, and the first one is the largest.
   */
  isRow?: boolean;
  /** True when the photos are among the first things that visitors see. */
  priority?: boolean;
  className: string;
}

/** Shows photos of products. A press on one opens its product. */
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
