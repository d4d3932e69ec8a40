/*
 * Holds the constant goods of the sample shop: its colours, products and a restaurant menu. Most
 * products are made when the module loads, by pairing each kind of thing with each colour, and two
 * written out by hand come first. The colours serve both as parts of product names and as the
 * paint for pictures, so a change to them changes both.
 */
import { slugify } from "../../../src/core/rules/text";

/** A product of the sample shop, which sells enough of them for two batches of a hundred. */
export interface ShopProduct {
  /**
   * Made from the name, and used to find the product's page. Two names with the same slug would
   * leave the second product out of reach, since the first match is taken.
   */
  slug: string;
  name: string;
  category: string;
  /**
   * In pesos. The list shows this price even for a product with sizes, so it repeats that of the
   * smallest one.
   */
  price: number;
  colorName: ColorName;
  description: string;
  barcode?: string;
  /** The sizes with their prices, for a thing that comes in several. */
  sizes?: { name: string; price: number }[];
}

/**
 * Red, green and blue from 0 to 255. The keys are also the file names of the pictures. Each colour
 * added here adds twelve products, one for each kind.
 */
export const shopColors = {
  rojo: [200, 71, 60],
  naranja: [226, 130, 52],
  amarillo: [236, 190, 66],
  verde: [84, 140, 92],
  turquesa: [62, 156, 160],
  azul: [63, 108, 181],
  morado: [122, 90, 166],
  rosado: [217, 110, 145],
  café: [122, 84, 58],
  gris: [130, 134, 140],
  negro: [48, 50, 56],
} as const;

type ColorName = keyof typeof shopColors;
/**
 * Must stand above `shopProducts`, which reads it, like `KINDS`, while the module loads.
 */
const colorNames = Object.keys(shopColors) as ColorName[];

/**
 * A line break in a description is meant to be kept: the product page shows it as one.
 */
const KINDS: [name: string, category: string, price: number, description: string][] = [
  ["Cuaderno cosido 100 hojas", "Cuadernos", 7_900, "Hojas cuadriculadas de 70 gramos.\nPasta dura."],
  ["Cuaderno argollado 80 hojas", "Cuadernos", 9_500, "Hojas rayadas que se desprenden sin romperse."],
  ["Libreta de bolsillo", "Cuadernos", 4_200, "Cabe en cualquier parte."],
  ["Carpeta plástica", "Oficina", 3_600, "Tamaño oficio, con gancho."],
  ["Gancho legajador", "Oficina", 900, "Paquete de 10."],
  ["Esfero de gel", "Escritura", 2_800, "Punta de 0,7 mm."],
  ["Marcador permanente", "Escritura", 3_900, "Escribe sobre vidrio, plástico y madera."],
  ["Resaltador", "Escritura", 3_200, "No atraviesa el papel."],
  ["Lápiz de color", "Arte", 1_400, "Mina gruesa que no se parte."],
  ["Vinilo 60 ml", "Arte", 3_100, "A base de agua; se quita de la ropa con jabón."],
  ["Cartulina en octavos", "Arte", 2_500, "Paquete de 8 pliegos."],
  ["Cinta decorativa", "Arte", 4_800, "Rollo de 10 metros."],
];

function createProduct(given: Omit<ShopProduct, "slug">): ShopProduct {
  return { slug: slugify(given.name), ...given };
}

/**
 * Two products and 12 kinds in 11 colours make 134. The order is that of the list's pages, so the
 * two special ones are on the first page.
 */
export const shopProducts: ShopProduct[] = [
  createProduct({
    name: "Morral escolar",
    category: "Morrales",
    price: 69_000,
    colorName: "azul",
    description: "Con bolsillo para el computador.",
    sizes: [
      { name: "Pequeño", price: 69_000 },
      { name: "Grande", price: 84_000 },
    ],
  }),
  // The sample store has this product, too.
  createProduct({
    name: "Café de origen 500 g",
    category: "Cafetería",
    price: 28_500,
    colorName: "café",
    description: "Para las tardes de estudio.",
    barcode: "9521005000013",
  }),
  ...KINDS.flatMap(([kind, category, price, description]) =>
    colorNames.map((colorName) =>
      createProduct({ name: `${kind} ${colorName}`, category, price, description, colorName }),
    ),
  ),
];

/** A menu, for trying to fill a restaurant's menu with an import. */
export const shopMenu = [
  {
    name: "Para empezar",
    dishes: [
      { name: "Empanadas de carne", price: 9_000, description: "Tres, con ají de la casa.", addons: [] },
      { name: "Patacones con hogao", price: 12_000, description: "Crocantes y recién hechos.", addons: [] },
    ],
  },
  {
    name: "Platos fuertes",
    dishes: [
      {
        name: "Bandeja de la casa",
        price: 32_000,
        description: "Fríjoles, arroz, carne, huevo y plátano.",
        addons: [
          { name: "Chicharrón", price: 8_000 },
          { name: "Aguacate", price: 4_000 },
        ],
      },
      { name: "Ajiaco", price: 28_000, description: "Con mazorca, alcaparras y crema.", addons: [] },
    ],
  },
];
