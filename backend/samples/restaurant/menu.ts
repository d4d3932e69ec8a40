/*
 * Describes the dishes of the sample restaurant once and derives three views from them: the goods
 * for the catalog, the profiles that guests read, and the kitchen routes. Dishes are grouped by
 * course in arrays, most of them built by `cook`, and `chapters` joins these arrays into the menu.
 * The views share no objects but meet through product ids, which toSampleId makes from the dish
 * names. Renaming a dish therefore changes its id in the profiles and routes, and the places that
 * refer to it by name must follow.
 */
import type { GastronomyProfile } from "../../../src/goods/menu/gastronomyProfile";
import type { SampleGoods, SampleProduct } from "../catalog";
import { goods } from "../goods";
import { toSampleId } from "../sampleId";
import { dishes } from "./dishes";

/**
 * This is both the id of the supplies group and the `groupId` of recipe ingredients, so the two
 * stay equal.
 */
const PANTRY = "despensa-del-fogon";

/** Where a dish is cooked, when it is eaten, and what some guests must know about it. */
interface Preparation {
  /**
   * These values become the `stationId` of the kitchen routes and must match the ids of
   * `kitchenStations` in the settings. No type ties the two together, so a new station has to be
   * added in both places.
   */
  station: "parrilla" | "cocina" | "bar" | "postres";
  course: "starter" | "main" | "dessert" | "drink";
  /**
   * The minutes go into both the guest profile and the kitchen route, so guests and kitchen work
   * with the same figure.
   */
  minutes: number;
  allergens?: string[];
  /** True if the kitchen waits with the dish until the table is ready for it. */
  isHeld?: true;
}

/**
 * The parts of a dish go separate ways: `product` to the catalog, `preparation` to the routes and,
 * in part, to the profiles, and `profile` to the profiles alone.
 */
interface Dish {
  product: SampleProduct;
  preparation: Preparation;
  /** What else the restaurant says about the dish. */
  profile?: Partial<GastronomyProfile>;
}

/**
 * Builds a dish whose stock is counted in ingredients. Its own stock is therefore 0, and `recipe`
 * says how many units of each component one portion takes: the 96 assembled empanadas, at 3 a
 * portion, are enough for 32 portions. `details` is spread last, so it can add fields such as
 * addons and also replace those set before it.
 */
function cook(
  [name, price, cost, drawing]: [name: string, price: number, cost: number, drawing: string],
  preparation: Preparation,
  recipe: Record<string, number>,
  details: Partial<SampleProduct> = {},
  profile?: Dish["profile"],
): Dish {
  // The recipe's keys must be ids from the supplies' `componentItems`. `{ platano: 2 }` becomes
  // `[{ componentId: "platano", quantity: 2 }]`.
  const componentRequirements = Object.entries(recipe).map(([componentId, quantity]) => ({ componentId, quantity }));
  return {
    product: { name, price, cost, stock: 0, drawing, componentStockEnabled: true, componentRequirements, ...details },
    preparation,
    profile,
  };
}

/**
 * Holds a key for each sales channel, so that a dish can spread it and replace a single price, as
 * the trout does with 44,000 at the table against its usual 42,000.
 */
const usualPrices = { table: "", pickup: "", delivery: "", counter: "" };

/** Returns the recipe of one portion, with one unit of each ingredient. `costs` has the price of a unit. */
const listRecipe = (costs: Record<string, number>): GastronomyProfile["recipe"] => ({
  enabled: true,
  yieldQuantity: 1,
  yieldUnit: "porciones",
  ingredients: Object.entries(costs).map(([componentId, unitCost]) => ({
    id: componentId,
    groupId: PANTRY,
    componentId,
    unitCost,
    quantity: 1,
    conversionFactor: 1,
    unit: "porción",
  })),
});

/**
 * Makes addons that change neither price nor cost, such as how well the meat is done. The result
 * is meant for the `details` of `cook`.
 */
const free = (...names: string[]): Partial<SampleProduct> => ({
  allowMultipleAddons: true,
  addons: names.map((name) => ({ name, type: "fixed", capital: 0, price: 0 })),
});

/**
 * Both starters draw on counted pieces. The 54 plantains would give 27 portions of patacones, but
 * other dishes take plantains from the same stock.
 */
const starters = [
  cook(
    ["Empanadas x 3", 12_000, 4_800, dishes.empanadas],
    { station: "cocina", course: "starter", minutes: 8 },
    { empanada: 3 },
  ),
  cook(
    ["Patacones con hogao", 16_000, 5_900, dishes.patacones],
    { station: "cocina", course: "starter", minutes: 10 },
    { platano: 2 },
  ),
];

/**
 * The last main is a set menu, written out because `cook` would demand a recipe. Its `comboItems`
 * point to dishes by the ids made from their labels, so each label must be spelled exactly like
 * the product's name. Bought apart, the three cost 32,000 + 8,500 + 11,000 = 51,500, against
 * 46,000 together. Its allergens are listed by hand and have to cover those of its parts: dairy
 * from the ajiaco, egg and dairy from the flan.
 */
const mains = [
  cook(
    ["Bandeja paisa", 36_000, 17_400, dishes.bandeja],
    { station: "cocina", course: "main", minutes: 18, allergens: ["huevo"] },
    { frijol: 1, res: 1, huevo: 1, platano: 1 },
    free("Sin chicharrón", "Huevo bien cocido"),
  ),
  cook(
    ["Ajiaco santafereño", 32_000, 13_900, dishes.ajiaco],
    { station: "cocina", course: "main", minutes: 15, allergens: ["lácteos"] },
    { pollo: 1, papa: 1 },
    {
      allowMultipleAddons: true,
      addons: [
        { name: "Aguacate", type: "fixed", capital: 1_800, price: 4_000 },
        { name: "Sin crema", type: "fixed", capital: 0, price: 0 },
      ],
    },
  ),
  cook(
    ["Sancocho de gallina", 34_000, 15_200, dishes.sancocho],
    { station: "cocina", course: "main", minutes: 15 },
    { pollo: 1, papa: 1, platano: 1 },
  ),
  cook(
    ["Trucha al ajillo", 42_000, 21_500, dishes.trout],
    { station: "parrilla", course: "main", minutes: 20, allergens: ["pescado"] },
    { trucha: 1, papa: 1 },
    {},
    { recipe: listRecipe({ trucha: 16_500, papa: 2_500 }), channelPrices: { ...usualPrices, table: 44_000 } },
  ),
  cook(
    ["Churrasco 350 g", 48_000, 25_800, dishes.churrasco],
    { station: "parrilla", course: "main", minutes: 22 },
    { res: 1, papa: 1 },
    free("Término medio", "Tres cuartos", "Bien asado"),
  ),
  {
    product: { name: "Menú del fogón", price: 46_000, stock: 0, drawing: dishes.ajiaco },
    preparation: { station: "cocina", course: "main", minutes: 15, allergens: ["lácteos", "huevo"] },
    profile: {
      comboItems: ["Ajiaco santafereño", "Jugo de mora", "Flan de café"].map((label) => ({
        productId: toSampleId(label),
        quantity: 1,
        label,
      })),
    },
  } satisfies Dish,
];

/**
 * Both desserts are held, which the routes pass on as `holdByDefault`. For dishes without
 * `isHeld`, the comparison with `true` gives `false` and not `undefined`.
 */
const desserts = [
  cook(
    ["Flan de café", 11_000, 3_600, dishes.flan],
    { station: "postres", course: "dessert", minutes: 4, allergens: ["huevo", "lácteos"], isHeld: true },
    { huevo: 1 },
  ),
  cook(
    ["Brevas con arequipe", 12_000, 4_300, dishes.brevas],
    { station: "postres", course: "dessert", minutes: 4, isHeld: true },
    { breva: 2 },
  ),
];

/**
 * Juices and lemonade are made from a recipe, while the beer and the aguapanela carry a stock of
 * their own, 48 and 30, and have no components. The beer's profile adds a second price, 7,000 in
 * place of 9,000, for the hours from 17:00 to 19:00.
 */
const drinks = [
  cook(
    ["Limonada de coco", 10_000, 3_100, dishes.coconutLemonade],
    { station: "bar", course: "drink", minutes: 5 },
    { coco: 1 },
  ),
  cook(
    ["Jugo de mora", 8_500, 2_400, dishes.blackberryJuice],
    { station: "bar", course: "drink", minutes: 5 },
    { mora: 1 },
    free("En agua", "En leche"),
  ),
  {
    product: { name: "Cerveza de la casa 330 ml", price: 9_000, cost: 4_200, stock: 48, drawing: dishes.beer },
    preparation: { station: "bar", course: "drink", minutes: 2 },
    profile: {
      schedulePrices: [
        {
          id: "happy-hour",
          label: "Happy hour",
          badge: "Happy hour",
          kind: "happy_hour",
          price: 7_000,
          priority: 0,
          enabled: true,
          startsOn: "",
          endsOn: "",
          days: [],
          channels: [],
          start: "17:00",
          end: "19:00",
        },
      ],
    },
  } satisfies Dish,
  {
    product: { name: "Aguapanela con queso", price: 8_000, cost: 2_700, stock: 30, drawing: goods.cup },
    preparation: { station: "bar", course: "drink", minutes: 4 },
  } satisfies Dish,
];

/**
 * The order here is the order of the categories, the profiles and the routes. In the profiles, a
 * dish's own `profile` is spread after the derived fields and so wins over them. `modifierMaximum`
 * is the number of addons: 3 for the churrasco, 0 for a dish without any.
 */
const chapters = [
  { name: "Entradas", ground: "#faf3d4", dishes: starters },
  { name: "Platos fuertes", ground: "#f4ecdf", dishes: mains },
  { name: "Postres", ground: "#f6e6ef", dishes: desserts },
  { name: "Bebidas de la casa", ground: "#ddf0f0", dishes: drinks },
];

/** What a restaurant in Bogotá sells, and the supplies that its recipes take. */
export const menuGoods: SampleGoods = {
  categories: chapters.map(({ dishes: served, ...chapter }) => ({
    ...chapter,
    products: served.map(({ product }) => product),
  })),
  supplies: {
    id: PANTRY,
    name: "Despensa del fogón",
    componentItems: [
      { id: "empanada", name: "Empanadas armadas (unidades)", stock: 96 },
      { id: "platano", name: "Plátano verde (unidades)", stock: 54 },
      { id: "frijol", name: "Fríjol cargamanto (porciones)", stock: 28 },
      { id: "res", name: "Lomo de res (porciones)", stock: 36 },
      { id: "pollo", name: "Gallina y pollo (porciones)", stock: 40 },
      { id: "trucha", name: "Trucha (unidades)", stock: 14 },
      { id: "papa", name: "Papa criolla (porciones)", stock: 90 },
      { id: "huevo", name: "Huevos (unidades)", stock: 72 },
      { id: "breva", name: "Brevas (unidades)", stock: 24 },
      { id: "coco", name: "Crema de coco (porciones)", stock: 26 },
      { id: "mora", name: "Pulpa de mora (porciones)", stock: 30 },
    ],
  },
};

/** What guests can read about each dish before they choose it. */
export const dishProfiles = chapters.flatMap(({ dishes: served }) =>
  served.map(({ product, preparation, profile }) => ({
    productId: toSampleId(product.name),
    allergens: preparation.allergens ?? [],
    prepMinutes: preparation.minutes,
    modifierMaximum: product.addons?.length ?? 0,
    ...profile,
  })),
);

/** Which station prepares each dish. */
export const kitchenRoutes = chapters.flatMap(({ dishes: served }) =>
  served.map(({ product, preparation }) => ({
    productId: toSampleId(product.name),
    stationId: preparation.station,
    courseId: preparation.course,
    prepMinutes: preparation.minutes,
    holdByDefault: preparation.isHeld === true,
    allergens: preparation.allergens ?? [],
    allergyNote: "",
  })),
);
