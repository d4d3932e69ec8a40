/*
 * Sets out the goods of a sample shop as plain data: ten categories of products with prices,
 * stock, barcodes and drawings, and the supplies behind the snack bar's sandwich. Two small
 * helpers build the ordinary rows, and products with more to them spread such a row and add fields
 * after it. The lists are evaluated once, when the module loads, and shopGoods gathers them at the
 * end, so a list has to stand above it. Products have no id or category of their own here;
 * createSampleProducts takes shopGoods with a stamp and returns records that have an id and a
 * categoryName.
 */
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { goods } from "./goods";
import { drawPackage } from "./packages";

/**
 * Partial makes the fields of an inventory product optional, so a row states what matters and name
 * is the one required field. The omitted fields go because a drawing stands in for the pictures,
 * and variants get the shorter shape below.
 */
export interface SampleProduct extends Omit<Partial<InventoryProduct>, "image" | "images" | "variants"> {
  name: string;
  /**
   * The shapes without the ground behind them. drawing.ts names a photo after a hash of the
   * drawing and its ground together, so a changed drawing leads to another file name and needs a
   * photo made for it.
   */
  drawing?: string;
  variants?: SampleVariant[];
}

interface SampleVariant {
  name: string;
  type?: string;
  /**
   * A variant has to state its own stock, since the products with variants below keep 0 for
   * themselves.
   */
  stock: number;
  barcode?: string;
  /** The price and the cost, where they differ from the product's. */
  price?: number;
  cost?: number;
  /**
   * May be left out, as the sizes of the gloves do.
   */
  drawing?: string;
}

interface SampleCategory {
  /**
   * Also a key: sampleOffice.ts picks categories and products by an exact match with this name. If
   * "Panadería" were renamed here alone, the store that asks for it would find no match and be
   * created without goods, and nothing would fail.
   */
  name: string;
  /** The colour behind the pictures. */
  ground: string;
  products: SampleProduct[];
}

/** What a sample store sells, and the supplies from which some of its products take their stock. */
export interface SampleGoods {
  categories: SampleCategory[];
  /**
   * A product's componentRequirements name these items by id. No type ties the two together, so a
   * changed id has to be changed in both places.
   */
  supplies: { id: string; name: string; componentItems: { id: string; name: string; stock: number }[] };
}

/**
 * Describes an ordinary product. Barcodes begin with 952, which is reserved for examples: no company ever gets one of
 * them.
 */
function sell(name: string, price: number, cost: number, stock: number, drawing: string, barcode = ""): SampleProduct {
  // The digits follow EAN-13, where the last one is a check digit. For 9521001000017, the first
  // twelve are weighted 1 and 3 in turn: 12 + 3 × 7 = 33, and 7 more reaches the next ten. A new
  // barcode needs its own check digit; goods without a barcode keep the empty text.
  return { name, price, cost, stock, drawing, barcode };
}

/**
 * Takes the arguments of sell after the unit, barcode included, because the tuple is read from
 * sell itself; a parameter added there is accepted here too. The stock may be a fraction, such as
 * 7.5 for the cheese.
 */
function sellByWeight(unit: "kg" | "lb500", ...product: Parameters<typeof sell>): SampleProduct {
  return { ...sell(...product), weightPricingEnabled: true, weightPricingUnit: unit };
}

/**
 * The tuna carries its barcodes in a list instead of the single field, and their quantities, 19
 * and 12, add up to its stock of 31; keep the two in step. Mayonnaise has a stock of 0 without
 * variants or components, so it is simply out of stock.
 */
const pantry: SampleProduct[] = [
  sell("Arroz 500 g", 2_600, 2_150, 64, drawPackage("bag", "#c8473c", "grain"), "9521001000017"),
  sell("Azúcar 1 kg", 4_700, 3_950, 30, drawPackage("bag", "#3f7fb5", "crystal"), "9521001000024"),
  sell("Sal 500 g", 1_500, 1_050, 26, drawPackage("bag", "#5b8db8", "crystal"), "9521001000031"),
  sell("Harina de maíz 1 kg", 4_200, 3_450, 41, drawPackage("bag", "#e0a035", "corn"), "9521002000016"),
  sell("Lentejas 500 g", 4_600, 3_700, 22, drawPackage("bag", "#7a8f4a", "legume"), "9521001000048"),
  sell("Fríjol rojo 500 g", 7_200, 5_900, 18, drawPackage("bag", "#a8402f", "legume"), "9521001000055"),
  sell("Espagueti 500 g", 4_100, 3_300, 33, drawPackage("box", "#e8b93f", "grain"), "9521002000023"),
  sell("Avena en hojuelas 400 g", 4_300, 3_400, 19, drawPackage("box", "#b98a58", "grain"), "9521002000030"),
  sell("Panela 500 g", 3_200, 2_600, 37, drawPackage("bar", "#a86f3a", "leaf")),
  sell("Aceite de girasol 900 ml", 10_900, 9_200, 24, drawPackage("bottle", "#edb82f", "flower"), "9521003000015"),
  {
    ...sell("Atún en aceite 160 g", 6_900, 5_600, 31, drawPackage("tin", "#3f7fb5", "fish")),
    // Cans with both barcodes are on the shelf, since the maker has changed the can.
    barcodes: [
      { code: "9521004000014", quantity: 19 },
      { code: "9521004000021", quantity: 12 },
    ],
  },
  sell("Salsa de tomate 400 g", 6_900, 5_500, 15, drawPackage("bottle", "#d64535", "tomato"), "9521003000022"),
  sell("Mayonesa 200 g", 5_400, 4_300, 0, drawPackage("jar", "#efd98a", "oil"), "9521003000039"),
  sell("Café de origen 500 g", 27_900, 23_400, 24, drawPackage("bag", "#5a4032", "bean"), "9521005000013"),
  sell("Chocolate de mesa 250 g", 8_700, 7_100, 17, drawPackage("box", "#8a5a33", "cocoa"), "9521005000020"),
];

/**
 * The yogurt's own stock is 0 because its flavours hold the stock: 14 + 9 + 6 = 29. They give no
 * price, so the product's 2,600 and its cost of 2,050 hold for all three. Eggs appear twice, as a
 * tray of 30 and singly, as two products with separate stocks, 8 and 74; nothing here links them.
 */
const dairy: SampleProduct[] = [
  sell("Leche entera 1 L", 4_900, 4_300, 36, drawPackage("carton", "#3f7fb5", "milk"), "9521006000012"),
  sell("Leche deslactosada 1 L", 5_300, 4_650, 20, drawPackage("carton", "#7a5aa6", "milk"), "9521006000029"),
  {
    ...sell("Yogur 150 g", 2_600, 2_050, 0, drawPackage("tub", "#d9587c", "berry")),
    variants: [
      {
        type: "Sabor",
        name: "Mora",
        stock: 14,
        barcode: "9521006000036",
        drawing: drawPackage("tub", "#8e3b76", "berry"),
      },
      {
        type: "Sabor",
        name: "Naranja",
        stock: 9,
        barcode: "9521006000043",
        drawing: drawPackage("tub", "#f08c2e", "orange"),
      },
      {
        type: "Sabor",
        name: "Natural",
        stock: 6,
        barcode: "9521006000050",
        drawing: drawPackage("tub", "#6a9fc9", "milk"),
      },
    ],
  },
  sellByWeight("kg", "Queso campesino", 26_000, 20_500, 7.5, goods.cheese),
  sell("Mantequilla 250 g", 9_800, 8_200, 11, drawPackage("bar", "#e8c64a", "milk"), "9521006000067"),
  sell("Arequipe 220 g", 6_800, 5_400, 13, drawPackage("jar", "#b9713a", "milk"), "9521006000074"),
  sell("Huevos AA x 30", 19_900, 16_900, 8, goods.eggs),
  sell("Huevo AA", 700, 565, 74, goods.egg),
];

/**
 * Half of these are sold by weight, in two different units, and the others by the piece. The price
 * goes with the unit: tomatoes cost 4,800 by the kg and potatoes 1,700 by lb500, so a changed unit
 * needs a new price and cost as well. None of them has a barcode.
 */
const produce: SampleProduct[] = [
  sellByWeight("kg", "Tomate chonto", 4_800, 3_300, 12.5, goods.tomato),
  sellByWeight("lb500", "Papa pastusa", 1_700, 1_150, 60, goods.potato),
  sellByWeight("lb500", "Cebolla cabezona", 2_200, 1_500, 28, goods.onion),
  sellByWeight("lb500", "Zanahoria", 1_600, 1_050, 22, goods.carrot),
  sell("Plátano hartón", 1_500, 950, 40, goods.plantain),
  sell("Limón tahití", 500, 300, 65, goods.lemons),
  sell("Manzana roja", 1_900, 1_300, 58, goods.apple),
  sell("Aguacate", 4_500, 3_100, 16, goods.avocado),
];

/**
 * The birthday cake is made after it is ordered, so its stock is 0 and allowSaleWithoutStock is
 * set with it. The ids of the checklist count from 1 and the order from 0: "Hornear", the second
 * step, gets task-2 and order 1. The steps start undone, with no completion time.
 */
const bakery: SampleProduct[] = [
  sell("Pan campesino", 7_900, 5_600, 12, goods.loaf),
  sell("Pan tajado 450 g", 6_500, 5_200, 14, goods.sliced, "9521007000011"),
  sell("Almojábana", 2_500, 1_600, 20, goods.bun),
  sell("Arepas de maíz x 5", 4_500, 3_600, 18, goods.arepas, "9521002000047"),
  {
    ...sell("Torta de cumpleaños", 78_000, 46_000, 0, goods.cake),
    description: "Para 20 personas. Se encarga con dos días de anticipación.",
    madeToOrder: true,
    allowSaleWithoutStock: true,
    madeToOrderChecklist: ["Confirmar sabor y mensaje", "Hornear", "Decorar"].map((text, order) => ({
      id: `task-${order + 1}`,
      text,
      done: false,
      completedAt: null,
      order,
    })),
  },
];

/**
 * The mince and the chicken have their stock in kg, so 6.5 is six and a half kilos; the sausages
 * are counted in packs.
 */
const meat: SampleProduct[] = [
  sellByWeight("kg", "Carne molida", 29_900, 24_800, 6.5, goods.mince),
  sellByWeight("kg", "Pechuga de pollo", 18_900, 15_600, 9, goods.chicken),
  sell("Chorizo x 5", 14_500, 11_600, 10, goods.sausages, "9521008000010"),
];

/**
 * The sandwich has a stock of 0 because it is made from the supplies in shopGoods: two slices of
 * bread, one of ham and one of cheese. The 60, 34 and 28 slices there are enough for 30, 34 and
 * 28, so the cheese sets the limit at 28 sandwiches. The custom add-on of the latte has 0 for both
 * amounts, since they are not fixed in advance.
 */
const snackBar: SampleProduct[] = [
  sell("Tinto", 1_500, 450, 100, goods.cup),
  {
    ...sell("Café con leche", 3_200, 1_300, 60, goods.latte),
    allowMultipleAddons: true,
    addons: [
      { name: "Café doble", type: "fixed", capital: 400, price: 1_000 },
      { name: "Leche deslactosada", type: "fixed", capital: 200, price: 500 },
      { name: "Personalizado", type: "custom", capital: 0, price: 0 },
    ],
  },
  {
    ...sell("Sándwich de jamón y queso", 8_500, 4_600, 0, goods.sandwich),
    componentStockEnabled: true,
    componentRequirements: [
      { componentId: "pan", quantity: 2 },
      { componentId: "jamon", quantity: 1 },
      { componentId: "queso", quantity: 1 },
    ],
  },
];

/**
 * The soda's flavours hold 18 + 7 + 5 = 30 bottles while the product itself holds 0. The barcodes
 * sit on the flavours, so that a code tells which flavour it is, and the product has none.
 */
const drinks: SampleProduct[] = [
  {
    ...sell("Gaseosa 1,5 L", 6_500, 5_200, 0, drawPackage("bottle", "#7b3f2a", "bubbles")),
    variants: [
      {
        type: "Sabor",
        name: "Cola",
        stock: 18,
        barcode: "9521009000019",
        drawing: drawPackage("bottle", "#5c3326", "bubbles"),
      },
      {
        type: "Sabor",
        name: "Naranja",
        stock: 7,
        barcode: "9521009000026",
        drawing: drawPackage("bottle", "#f08c2e", "orange"),
      },
      {
        type: "Sabor",
        name: "Uva",
        stock: 5,
        barcode: "9521009000033",
        drawing: drawPackage("bottle", "#7a5aa6", "berry"),
      },
    ],
  },
  sell("Agua 600 ml", 2_200, 1_400, 48, drawPackage("bottle", "#6bb2d9", "water"), "9521009000040"),
  sell("Té helado 500 ml", 3_600, 2_700, 21, drawPackage("bottle", "#c4893b", "lemon"), "9521009000057"),
  sell("Jugo de naranja 1 L", 7_400, 5_900, 12, drawPackage("carton", "#f08c2e", "orange"), "9521009000064"),
  sell("Cerveza 330 ml", 3_500, 2_750, 72, drawPackage("can", "#d9a02b", "grain"), "9521010000015"),
];

/**
 * The crisps split their stock over two flavours, 16 + 11 = 27, under a product with 0. The
 * product's drawing is the same as that of its flavour "Natural", so on the same ground both lead
 * to one photo.
 */
const sweets: SampleProduct[] = [
  {
    ...sell("Papas fritas 105 g", 6_200, 5_000, 0, drawPackage("bag", "#e0a035", "crisp")),
    variants: [
      {
        type: "Sabor",
        name: "Natural",
        stock: 16,
        barcode: "9521011000014",
        drawing: drawPackage("bag", "#e0a035", "crisp"),
      },
      {
        type: "Sabor",
        name: "Limón",
        stock: 11,
        barcode: "9521011000021",
        drawing: drawPackage("bag", "#7fae3f", "lemon"),
      },
    ],
  },
  sell("Maní salado 50 g", 2_300, 1_700, 34, drawPackage("bag", "#c8473c", "nut"), "9521011000038"),
  sell("Galletas con chispas 120 g", 4_400, 3_500, 25, drawPackage("bar", "#3f7fb5", "cookie"), "9521011000045"),
  sell("Chocolatina 30 g", 2_900, 2_250, 46, drawPackage("bar", "#7b4a2c", "milk"), "9521005000037"),
  sell("Bocadillo de guayaba x 6", 5_400, 4_100, 15, goods.guava, "9521011000052"),
  sell("Paleta de mora", 1_800, 1_150, 27, goods.lolly),
];

/**
 * The gloves vary by size, so "Talla" takes the place of "Sabor". S and M keep the product's price
 * of 6,500 and cost of 4,400, while L overrides both with 6,900 and 4,700.
 */
const household: SampleProduct[] = [
  sell("Jabón de loza 450 g", 5_900, 4_700, 16, drawPackage("tub", "#7fae3f", "lemon"), "9521012000013"),
  sell("Detergente en polvo 1 kg", 10_900, 8_800, 13, drawPackage("bag", "#3f7fb5", "bubbles"), "9521012000020"),
  sell("Papel higiénico x 3", 6_700, 5_300, 22, goods.rolls, "9521012000037"),
  sell("Esponja de cocina", 1_700, 1_000, 29, goods.sponge, "9521012000044"),
  {
    ...sell("Guantes de caucho", 6_500, 4_400, 0, goods.gloves),
    variants: [
      { type: "Talla", name: "S", stock: 4, barcode: "9521012000051" },
      { type: "Talla", name: "M", stock: 8, barcode: "9521012000068" },
      { type: "Talla", name: "L", stock: 3, barcode: "9521012000075", price: 6_900, cost: 4_700 },
    ],
  },
  sell("Bombillo LED 9 W", 6_900, 4_300, 12, goods.bulb, "9521013000012"),
  sell("Pilas AA x 2", 7_800, 5_600, 14, goods.batteries, "9521013000029"),
  sell("Fósforos", 600, 380, 50, goods.matches, "9521013000036"),
  sell("Cuaderno 100 hojas", 5_200, 3_700, 17, goods.notebook, "9521013000043"),
];

const personalCare: SampleProduct[] = [
  sell("Crema dental 100 ml", 7_500, 5_900, 15, drawPackage("tube", "#4fa3b5", "tooth"), "9521014000011"),
  sell("Jabón de baño 110 g", 3_300, 2_500, 26, drawPackage("bar", "#d98ba6", "flower"), "9521014000028"),
  sell("Champú 350 ml", 16_900, 13_200, 7, drawPackage("bottle", "#5f9e8f", "leaf"), "9521014000035"),
];

/** A corner shop in Bogotá, in pesos. */
export const shopGoods: SampleGoods = {
  categories: [
    { name: "Despensa", ground: "#f4ecdf", products: pantry },
    { name: "Lácteos y huevos", ground: "#e1ecf5", products: dairy },
    { name: "Frutas y verduras", ground: "#e2f1e7", products: produce },
    { name: "Panadería", ground: "#faf3d4", products: bakery },
    { name: "Carnes", ground: "#f8e5e3", products: meat },
    { name: "Cafetería", ground: "#eee3d8", products: snackBar },
    { name: "Bebidas", ground: "#ddf0f0", products: drinks },
    { name: "Dulces y pasabocas", ground: "#ebe7f5", products: sweets },
    { name: "Hogar", ground: "#e7ebef", products: household },
    { name: "Cuidado personal", ground: "#f6e6ef", products: personalCare },
  ],
  // The snack bar's sandwiches are made of these.
  supplies: {
    id: "insumos-de-la-cafeteria",
    name: "Insumos de la cafetería",
    componentItems: [
      { id: "pan", name: "Pan tajado (tajadas)", stock: 60 },
      { id: "jamon", name: "Jamón (tajadas)", stock: 34 },
      { id: "queso", name: "Queso (tajadas)", stock: 28 },
    ],
  },
};
