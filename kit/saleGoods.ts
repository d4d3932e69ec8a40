/*
 * Supplies the goods and past sales for a sale screen, from an empty shelf to a store of 20,000
 * products. A choice is turned into a product list on request, while the small shop and the sales
 * are built once, when the module loads. Sales refer to products by id, so the ids in both must
 * keep matching. Pictures are generated as data URLs, so those products need no image files.
 */
import type { InventoryProduct } from "../src/goods/model/productRecord";

export type GoodsChoice = "none" | "one" | "shop" | "large";

/**
 * Kept apart from the shop because it is used twice: as the whole stock for "one" and as an entry
 * of the shop. It must be declared before the shop, whose array reads it while the module loads.
 */
const arepa: InventoryProduct = {
  id: "arepa",
  name: "Arepa de maíz x 5",
  price: 4_200,
  stock: 31,
  barcode: "9520000000017",
};

/** One product of each kind that has its own card or its own questions. */
const SHOP: InventoryProduct[] = [
  {
    id: "cafe",
    name: "Café de origen 500 g",
    price: 27_900,
    stock: 24,
    barcode: "9520000000024",
    image: draw("#8a5a33"),
  },
  arepa,
  {
    id: "camiseta",
    name: "Camiseta de algodón",
    price: 32_000,
    variants: [
      { id: "s", name: "Talla S", stock: 2, barcode: "9520000000031" },
      { id: "m", name: "Talla M", stock: 6, price: 35_000 },
      { id: "l", name: "Talla L", stock: 0 },
    ],
  },
  {
    id: "queso",
    name: "Queso campesino",
    price: 22_900,
    stock: 4.5,
    weightPricingEnabled: true,
    weightPricingUnit: "kg",
    image: draw("#e8c15a"),
  },
  {
    id: "desayuno",
    name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
    price: 89_000,
    stock: 0,
    madeToOrder: true,
    allowMultipleAddons: true,
    addons: [
      { id: "globo", name: "Globo metalizado", price: 9_000 },
      { id: "vela", name: "Vela de cumpleaños", capital: 500, profit: 1_000 },
      { id: "mensaje", name: "Mensaje en la torta", type: "custom" },
    ],
  },
  {
    id: "atun",
    name: "Atún en aceite 160 g",
    price: 6_900,
    stock: 31,
    barcodes: [
      { code: "9520000000048", quantity: 19 },
      { code: "9520000000055", quantity: 12 },
    ],
  },
  { id: "trucha", name: "Trucha fresca", price: 28_900, stock: 0, image: draw("#7fa9b5") },
  { id: "leche", name: "Leche entera 1 L", price: 4_900, stock: 36, categoryId: "lacteos", categoryName: "Lácteos" },
  { id: "jugo", name: "Jugo de lulo", price: 7_500, stock: 8, categoryId: "bebidas", categoryName: "Bebidas" },
  { id: "nevera", name: "Nevera de dos puertas, blanca", price: 12_345_000, stock: 1_250, image: "/no-picture.png" },
  { id: "supplies", name: "Insumos de cocina", inventoryItemType: "component_group" },
];

const KINDS = ["Arroz", "Jabón", "Galletas", "Champú", "Tornillo", "Cuaderno", "Gaseosa", "Pañales", "Vela", "Cinta"];
/**
 * Seven makers against ten kinds: the lengths share no factor, so the pairs repeat only after 70
 * products. The number at the end of each name keeps names distinct beyond that.
 */
const MAKERS = ["Doña Rosa", "El Trébol", "La Palma", "Andino", "Caribe", "Piñal", "Sol"];

/** Creates more products than a hardware shop has. Some have variants, and half of them were never sold. */
function stockLargeStore(): InventoryProduct[] {
  // Everything derives from the index, so each call gives equal data. Product 23 is "Champú Andino
  // 23" with price 1,000 + 23 × 100 = 3,300, stock 161 % 40 = 1 and two variants, because 23 % 20
  // is 3. That test picks 1,000 products, and their index always ends in 3, so they are all
  // "Champú".
  return Array.from({ length: 20_000 }, (_, number) => ({
    id: `large-${number}`,
    name: `${KINDS[number % KINDS.length]} ${MAKERS[number % MAKERS.length]} ${number}`,
    price: 1_000 + (number % 90) * 100,
    stock: (number * 7) % 40,
    barcode: String(9_521_000_000_000 + number),
    categoryName: "Surtido",
    variants:
      number % 20 === 3
        ? [
            { id: "a", name: "Pequeño", stock: 3 },
            { id: "b", name: "Grande", stock: 4 },
          ]
        : [],
  }));
}

export function stockShelves(choice: GoodsChoice): InventoryProduct[] {
  // The table holds functions rather than lists, so the 20,000 products are built only when
  // "large" is chosen. That choice gives a new array on each call, whereas "shop" hands out the
  // same shared array, which callers must not change.
  return { none: () => [], one: () => [arepa], shop: () => SHOP, large: stockLargeStore }[choice]();
}

/**
 * The remainder keeps product ids below large-10000, so the upper half of the large store has no
 * sales. Squaring makes some products sell far more often than others: sale 101 gives 10,201 %
 * 10,000 = 201, so it sells large-201 with a quantity of 1 + 101 % 3 = 3.
 */
export const SALES = [
  {
    id: "sale-1",
    items: [
      { productId: "cafe", quantity: 5 },
      { productId: "arepa", quantity: 2 },
    ],
  },
  ...Array.from({ length: 50_000 }, (_, number) => ({
    id: `sale-${number}`,
    items: [{ productId: `large-${(number * number) % 10_000}`, quantity: 1 + (number % 3) }],
  })),
];

/** Draws a jar as a substitute for a photo. */
function draw(color: string): string {
  const jar = `<path d="M32 28h32v8l6 8v34H26V44l6-8z" fill="${color}"/>`;
  // Appending 33 to the color makes an eight-digit hex value with about 20% opacity, which gives a
  // pale background in the jar's own hue. The color must therefore be a six-digit hex value with
  // its "#".
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><path d="M0 0h96v96H0z" fill="${color}33"/>${jar}</svg>`;
  // Encoding is required because the "#" of a color would otherwise start the fragment of the URL
  // and cut the picture off.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
