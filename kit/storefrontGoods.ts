/*
 * Invents catalog data, so that storefront components can be shown without a backend. Plain
 * snapshot records are built first and then go through toStorefrontCatalog, so callers receive the
 * shape that this conversion returns. What sets one product apart from the next follows from
 * remainders of its place in the list, not from chance, so a product keeps its name, price and
 * stock whatever the count.
 */
import type { PublicCatalogSnapshot, SnapshotCategory, SnapshotProduct } from "../src/catalog/snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../src/catalog/snapshot/storefrontCatalog";
import type { StorefrontProduct } from "../src/catalog/storefront/storefrontProps";
import { drawPhotos } from "./drawPhotos";

/**
 * From place 8 on the names repeat with the place added: place 9 is "Panela 9".
 */
const GOODS = [
  "Café de origen Nariño 500 g",
  "Panela",
  "Morral escolar impermeable con estuche, tapa para la lluvia y compartimento acolchado para el portátil",
  "Taza de barro",
  "Filtro V60 x 100",
  "Miel de abejas 350 g",
  "Molino manual",
  "Chocolate de mesa",
];
/**
 * Products use the first four, because their category is the place modulo 4.
 */
const CATEGORIES = ["Café", "Mercado de la vereda", "Cocina", "Morrales y bolsos para toda la familia", "Regalos"];

/** Creates a published catalog for the components of buyers' pages. */
export function inventCatalog(store: object = {}) {
  // The caller's fields come last and win: passing only a name replaces "Luz del Sur" and keeps
  // the colour.
  const snapshot = { catalogId: "luz-del-sur", store: { name: "Luz del Sur", primaryColor: "#0f766e", ...store } };
  return toStorefrontCatalog(snapshot as Partial<PublicCatalogSnapshot>);
}

/**
 * The ids c0 to c4 are the ones that inventProducts writes into categoryId, so both must be
 * changed together.
 */
export const categories: SnapshotCategory[] = CATEGORIES.map((name, order) => ({
  id: `c${order}`,
  slug: `c${order}`,
  name,
  order,
  productCount: 1,
  description: order % 2 ? "Lo que traemos cada semana, fresco y con nombre propio" : undefined,
}));

/** Creates products with and without offers, options, photos and stock. */
export function inventProducts(count: number, { hasPhotos = true } = {}): StorefrontProduct[] {
  // Without photos the list still has one entry, because a remainder by a length of 0 would be
  // NaN.
  const photos = hasPhotos ? [...drawPhotos(8, 560, 560), ...drawPhotos(4, 480, 640)] : [""];
  // The remainders overlap, so traits combine. Place 12 costs 4,500 + 87,600 = 92,100, has no
  // stock because 12 % 7 is 5, and has five variants because 12 % 5 is 2.
  const products = Array.from({ length: count }, (_, place): Partial<SnapshotProduct> => {
    const photo = photos[place % photos.length] ?? "";
    return {
      id: `p${place}`,
      name: place < GOODS.length ? GOODS[place] : `${GOODS[place % GOODS.length]} ${place}`,
      price: 4_500 + ((place * 7_300) % 180_000),
      stock: place % 7 === 5 ? 0 : 12,
      images: place % 11 === 8 ? [] : [photo],
      categoryId: place % 9 === 4 ? "" : `c${place % 4}`,
      categoryName: place % 9 === 4 ? "" : CATEGORIES[place % 4],
      descriptionHtml: `<p>Hecho a mano en Pasto, lote ${place}. <strong>Algodón</strong> y fique.</p>`,
      variants:
        place % 5 === 2
          ? ["Azul", "Rojo", "Verde oliva oscuro", "Negro", "Gris"].map((name, index) => inventVariant(name, index))
          : [],
    };
  });
  // Offers are added after the conversion, since they are calculated from the converted price.
  const { items } = toStorefrontCatalog({ products: products as SnapshotProduct[] });
  return items.map((item, place) => (place % 6 === 1 ? { ...item, promotionPresentation: offer(item.price) } : item));
}

/**
 * These ids repeat from product to product, so they tell variants apart only within one product.
 */
const inventVariant = (name: string, index: number) => ({ id: `v${index}`, name, price: 0, stock: 3 });

/**
 * A regular price of 11,800 gives an offer of 9,440 and savings of 2,360. The badge is fixed text
 * and has to change together with the percentage and both factors.
 */
const offer = (regularPrice: number) => ({
  regularPrice,
  percentage: 20,
  badge: "Oferta -20%",
  price: regularPrice * 0.8,
  savings: regularPrice * 0.2,
});
