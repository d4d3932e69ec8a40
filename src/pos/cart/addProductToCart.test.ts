/*
 * Checks how products become cart lines, from the first wish to later changes of quantity or
 * weight. Each step takes a context and gives back an outcome: a cart, and where needed a message
 * or a prompt for what is still to be chosen. The tests feed the cart of one outcome into the
 * context of the next, while the inventory keeps its numbers, so what the cart already holds must
 * be counted against the stock.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductCodeEntry } from "../../goods/model/productRecord";
import type { CartLine, ProductSelection } from "../../sales/records/cartLine";
import { applyPromotionToCartLine } from "../promotions/cartPromotions";
import { normalizePromotionCampaigns } from "../promotions/promotionCampaigns";
import { addProductToCart, addUnitsToLine } from "./addProductToCart";
import { changeCartLineQuantity, getCartLineKey } from "./cartLines";
import type { CartContext, CartOutcome } from "./cartOutcome";
import { submitWeightEntry, type WeightPrompt } from "./weightEntry";

/**
 * With a stock of 2, the third one is the first to be refused.
 */
const soap: InventoryProduct = { id: "soap", name: "Jabón", price: 3_000, cost: 2_000, stock: 2 };
/**
 * The empty price of S falls back to the product's 30.000; M brings its own price and cost.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camiseta",
  price: 30_000,
  variants: [
    { id: "s", name: "S", stock: 1, price: "" },
    { id: "m", name: "M", stock: 5, price: 35_000, cost: 20_000 },
  ],
};
/**
 * Milk adds capital and profit to the price, 1.500, but only the capital of 500 to the cost. The
 * custom extra has no amounts until someone types them.
 */
const juice: InventoryProduct = {
  id: "juice",
  name: "Jugo",
  price: 8_000,
  stock: 9,
  allowMultipleAddons: true,
  addons: [
    { id: "milk", name: "Leche", capital: 500, profit: 1_000 },
    { id: "note", name: "Al gusto", type: "custom" },
  ],
};
/**
 * The two codes together hold 3 + 2 = 5 units, the whole stock, so none is left without a code.
 */
const coffee: InventoryProduct = {
  id: "coffee",
  name: "Café",
  stock: 5,
  barcodes: [
    { code: "A", quantity: 3 },
    { code: "B", quantity: 2 },
  ],
};
/**
 * Price, cost and stock are per kilogram: there is 1 kg to sell, at 20.000.
 */
const cheese: InventoryProduct = {
  id: "cheese",
  name: "Queso",
  price: 20_000,
  cost: 12_000,
  stock: 1,
  weightPricingEnabled: true,
  weightPricingUnit: "kg",
};
const cake: InventoryProduct = { id: "cake", name: "Torta", price: 50_000, stock: 1, madeToOrder: true };
/**
 * The dish has no stock of its own. Each one takes 2 potatoes out of the kitchen's 3, so one can
 * be made and a second can't.
 */
const soup: InventoryProduct = {
  id: "soup",
  name: "Sopa",
  componentStockEnabled: true,
  componentRequirements: [{ groupId: "kitchen", componentId: "potato", quantity: 2 }],
};
const kitchen: InventoryProduct = {
  id: "kitchen",
  name: "Cocina",
  inventoryItemType: "component_group",
  componentItems: [{ id: "potato", name: "Papa", stock: 3 }],
};

const shop: CartContext = {
  cart: [],
  inventory: [soap, shirt, juice, coffee, cheese, cake, soup, kitchen],
  restaurantMode: false,
  customOrdersEnabled: true,
  campaigns: [],
  paymentMethod: "Efectivo",
  campaignDecision: "",
};
/**
 * The same shop and goods; only the mode differs, so a different outcome comes from the mode.
 */
const restaurant = { ...shop, restaurantMode: true };

/** Adds one after the other, and tells what became of the last. */
function add(context: CartContext, ...wishes: [InventoryProduct, ProductSelection?][]): CartOutcome {
  // Only the cart is carried from one wish to the next. Messages and prompts of earlier wishes are
  // dropped, so a test that cares about those has to stop at that wish.
  return wishes.reduce<CartOutcome>(
    ({ cart }, [product, selection]) => addProductToCart({ ...context, cart }, product, selection),
    { cart: context.cart },
  );
}

test("equal products share a line until their stock is used up", () => {
  const twice = add(shop, [soap], [soap]);
  expect(twice.cart).toMatchObject([{ cartKey: "soap::::::::::campaign:regular", quantity: 2, price: 3_000 }]);
  // Two of two are in the cart already. The refusal gives the cart back unchanged, next to its
  // message.
  const refused = add({ ...shop, cart: twice.cart }, [soap]);
  expect(refused).toEqual({ cart: twice.cart, message: { text: "Límite de stock alcanzado: Jabón", type: "error" } });
});

// Some cases hinge on counting. Milk named twice counts once, so a minimum of 2 still lacks 1. Two
// extras where only one is allowed means taking 1 away. For the soup, the cart already holds one
// that uses 2 of the 3 potatoes, and a second would bring the need to 4.
test.each<{ name: string; context?: CartContext; wish: [InventoryProduct, ProductSelection?]; text: string }>([
  {
    name: "something sold out for now",
    wish: [{ ...soap, restaurantSoldOut: true }],
    text: "Producto agotado temporalmente (86): Jabón",
  },
  { name: "nothing left", wish: [{ ...soap, stock: 0 }], text: "Producto sin stock: Jabón" },
  { name: "nothing left to weigh", wish: [{ ...cheese, stock: 0 }], text: "Producto sin stock: Queso" },
  { name: "nothing left to choose extras for", wish: [{ ...juice, stock: 0 }], text: "Producto sin stock: Jugo" },
  {
    name: "too few extras",
    context: restaurant,
    wish: [{ ...juice, restaurantMenu: { modifierMinimum: 2 } }, { addonIds: ["milk", "milk"] }],
    text: "Selecciona 1 modificador adicional.",
  },
  {
    name: "too many extras",
    wish: [{ ...juice, allowMultipleAddons: false }, { addonIds: ["milk", "note"] }],
    text: "Retira 1 modificador.",
  },
  {
    name: "a custom extra without a price",
    wish: [juice, { addonIds: ["note"] }],
    text: "Ingresa el valor de venta del opcional personalizado: Al gusto",
  },
  {
    name: "more weight than there is",
    wish: [cheese, { weightQuantity: 1.2 }],
    text: "Solo hay 1 kg disponibles.",
  },
  {
    name: "a dish whose supplies are missing",
    context: { ...restaurant, cart: add(restaurant, [soup]).cart },
    wish: [soup],
    text: "Componente Papa no tiene existencias suficientes para agregar otra unidad.",
  },
])("$name is refused, and the cart stays", ({ context = shop, wish, text }) => {
  // The whole outcome is compared, so a refusal that also brought a prompt would fail here.
  expect(add(context, wish)).toEqual({ cart: context.cart, message: { text, type: "error" } });
});

// What is still open decides the prompt. An unknown variant such as "xl" is asked about again,
// starting from the first one, but the milk that was already chosen is kept. A product with codes
// asks which one only when several have units, and a variant may hold such codes itself.
test.each<{ name: string; wish: [InventoryProduct, ProductSelection?]; prompt: object }>([
  { name: "which variant", wish: [shirt], prompt: { kind: "configurator", variantId: "s", addonIds: [] } },
  {
    name: "again which variant, when the chosen one is gone",
    wish: [
      { ...shirt, addons: juice.addons },
      { variantId: "xl", addonIds: ["milk"] },
    ],
    prompt: { kind: "configurator", variantId: "s", addonIds: ["milk"] },
  },
  { name: "which extras", wish: [juice], prompt: { kind: "configurator", variantId: "" } },
  { name: "which of several codes", wish: [coffee], prompt: { kind: "code-choice", selection: {} } },
  {
    name: "which code of a variant",
    wish: [{ ...shirt, variants: [{ id: "s", name: "S", barcodes: coffee.barcodes }] }, { variantId: "s" }],
    prompt: { kind: "code-choice", variantId: "s" },
  },
  { name: "the weight", wish: [cheese], prompt: { kind: "weight", cartKey: "", weightInput: "" } },
])("asks $name", ({ wish, prompt }) => {
  const outcome = add(shop, wish);
  // toBe asks for the very same array: a mere question must not make a new cart.
  expect(outcome.cart).toBe(shop.cart);
  expect(outcome.prompt).toMatchObject(prompt);
});

test("a chosen variant has its own price, or its product's, and extras are added to it", () => {
  // S costs the product's 30.000 and has a cost of 0, since neither it nor the shirt names one. M
  // costs 35.000.
  const { cart } = add(shop, [shirt, { variantId: "s" }], [shirt, { variantId: "m" }]);
  expect(cart).toMatchObject([
    { variantName: "S", price: 30_000, cost: 0, stock: 1 },
    { variantName: "M", price: 35_000, cost: 20_000, stock: 5 },
  ]);
  // The amounts are typed text with dots for thousands, so "12.500" is read as 12500, and the
  // spaces around the description are cut off.
  const customOptions = { note: { description: " Sin azúcar ", cost: "2.000", price: "12.500" } };
  // Price: 8.000 + 1.500 for the milk + 12.500 for the note = 22.000. Cost: 500 + 2.000 = 2.500.
  // The extras are named in reverse here, yet the line lists them in the product's order, so the
  // order of choosing makes no difference.
  const { cart: glasses } = add(shop, [juice, { addonIds: ["note", "milk"], customOptions }]);
  expect(glasses).toMatchObject([
    {
      price: 22_000,
      cost: 2_500,
      addonIds: ["milk", "note"],
      customOptions: [{ id: "note", name: "Al gusto", description: "Sin azúcar", cost: 2_000, price: 12_500 }],
    },
  ]);
});

// With 0 and 2 units, B is the only code left and there is nothing to ask. The restaurant has 3
// and 2, and takes the first code, A, instead of asking.
test.each([
  { place: "a shop with one code left", context: shop, quantities: [0, 2], code: "B" },
  { place: "a restaurant with several", context: restaurant, quantities: [3, 2], code: "A" },
])("$place sells from a code without asking", ({ context, quantities, code }) => {
  const barcodes = ["A", "B"].map((name, index) => ({ code: name, quantity: quantities[index] ?? 0 }));
  const product = { ...coffee, barcodes };
  const { cart } = add({ ...context, inventory: [product] }, [product]);
  expect(cart).toMatchObject([{ barcodeCode: code, barcodeStockManaged: true, barcodeScope: "product" }]);
});

// The 9 in stock include units that no code counts. In the second case the codes hold 3 + 2 = 5,
// which leaves 4 without one: after both units of B, the next comes from those 4, not from A. A
// scanned code with 0 units goes there at once.
test.each<{ what: string; holder: { stock: number; barcodes: ProductCodeEntry[] }; scanned?: string; codes: string[] }>(
  [
    { what: "a unit whose code", holder: { stock: 9, barcodes: [{ code: "A", quantity: 1 }] }, codes: ["A", ""] },
    {
      what: "a scanned unit whose code",
      holder: { stock: 9, barcodes: coffee.barcodes ?? [] },
      scanned: "B",
      codes: ["B", "B", ""],
    },
    {
      what: "a scanned unit whose only code",
      holder: { stock: 9, barcodes: [{ code: "A", quantity: 0 }] },
      scanned: "A",
      codes: [""],
    },
  ],
)("$what has no more units is sold from those without one", ({ holder, scanned, codes }) => {
  const selection = scanned ? { barcodeCode: scanned } : undefined;
  const plain: InventoryProduct = { ...coffee, ...holder };
  // The same stock and codes, held by a variant this time. The product's own list is emptied so
  // that only the variant's codes can be used.
  const varied: InventoryProduct = { ...coffee, barcodes: [], variants: [{ id: "v", name: "V", ...holder }] };
  const sellAll = (product: InventoryProduct, chosen?: ProductSelection) => {
    const wishes = codes.map((): [InventoryProduct, ProductSelection?] => [product, chosen]);
    // Units sold from the same code share a line, so each line is spread out to one entry per
    // unit. A line with two of B gives B, B.
    return add({ ...shop, inventory: [product] }, ...wishes).cart.flatMap(({ barcodeCode, quantity }) =>
      Array(quantity).fill(barcodeCode),
    );
  };
  expect(sellAll(plain, selection)).toEqual(codes);
  expect(sellAll(varied, { ...selection, variantId: "v" })).toEqual(codes);
});

// Three are sold in both cases: 3 - 2 in stock makes 1 for the soap, 3 - 1 makes 2 for the cake.
// The soap is an ordinary product and gets there through the restaurant mode, the cake through
// being made to order.
test.each([
  { context: restaurant, product: soap, backorderQuantity: 1 },
  { context: shop, product: cake, backorderQuantity: 2 },
])("$product.name can be sold beyond its stock, and tells how far", ({ context, product, backorderQuantity }) => {
  const { cart, message } = add(context, [product], [product], [product]);
  expect(message).toBeUndefined();
  // The line carries a very high stock, so that its own limit doesn't stop further units.
  // backorderQuantity tells what is really lacking.
  expect(cart).toMatchObject([{ quantity: 3, stock: 999_999, madeToOrder: true, backorderQuantity }]);
});

test("amounts typed by hand stay below the products", () => {
  const byHand: CartLine = { id: "x", name: "Domicilio", quantity: 1, price: 5_000, cost: 0, manual: true };
  // The line typed by hand was there first, and still ends up last.
  expect(add({ ...shop, cart: [byHand] }, [soap]).cart.map(({ id }) => id)).toEqual(["soap", "x"]);
});

test("campaign prices are asked about once, and their lines stay apart", () => {
  // Both campaigns apply to everything, so they compete for the soap: half off gives 1.500, a
  // tenth off gives 2.700.
  const campaigns = normalizePromotionCampaigns([
    { id: "ten", name: "Diez", type: "automatic", percentage: 10, scope: "all", status: "active" },
    { id: "half", name: "Mitad", type: "automatic", percentage: 50, scope: "all", status: "active" },
  ]);
  const open = { ...shop, campaigns };
  // The options come with the lowest price first, although "ten" is listed first above, and the
  // cheapest is also the one suggested.
  expect(add(open, [soap]).prompt).toMatchObject({
    kind: "campaign-price",
    productName: "Jabón",
    decision: "half",
    options: [{ price: 1_500 }, { price: 2_700 }],
  });
  // The same soap with two different answers makes two lines, because the answer is part of what
  // tells lines apart.
  const { cart } = add(open, [soap, { campaignPriceDecision: "ten" }], [soap, { campaignPriceDecision: "skip" }]);
  expect(cart).toMatchObject([
    { price: 2_700, originalUnitPrice: 3_000, unitDiscountAmount: 300, promotionCampaignId: "ten" },
    { price: 3_000 },
  ]);
  // A decision already made for the cart replaces the question: "apply" takes the lowest price,
  // "skip" the regular one. The restaurant charges the regular price without asking.
  expect(add({ ...open, campaignDecision: "apply" }, [soap]).cart).toMatchObject([{ price: 1_500 }]);
  expect(add({ ...open, campaignDecision: "skip" }, [soap]).cart).toMatchObject([{ price: 3_000 }]);
  expect(add({ ...open, restaurantMode: true }, [soap]).cart).toMatchObject([{ price: 3_000 }]);
});

test("to a sale with a size that was removed since, something else can be added, and no more of that size", () => {
  const { cart } = add(shop, [shirt, { variantId: "m" }]);
  // Only S is left in the inventory, while the cart still holds an M.
  const inventory = [soap, { ...shirt, variants: shirt.variants?.slice(0, 1) }];
  const edited = { ...shop, cart, inventory };
  expect(add(edited, [soap])).toMatchObject({ cart: [{ variantId: "m" }, { id: "soap" }] });
  // The empty message only requires that there is one; its words don't matter here.
  expect(changeCartLineQuantity(edited, cart[0]?.cartKey ?? "", 1)).toMatchObject({ cart, message: {} });
});

test("a line's quantity changes within its stock, the line goes with its last unit, and the others stay", () => {
  const { cart } = add(shop, [shirt, { variantId: "m" }], [soap]);
  // The default values only satisfy the types: with two lines in the cart, the second is always
  // the soap.
  const [other, { cartKey = "" } = {}] = cart;
  const more = changeCartLineQuantity({ ...shop, cart }, cartKey, 1);
  // The shirt's line must come through untouched, and the soap's may differ in nothing but its
  // quantity.
  expect(more.cart).toEqual([other, { ...cart[1], quantity: 2 }]);
  const full = { ...shop, cart: more.cart };
  expect(changeCartLineQuantity(full, cartKey, 1)).toMatchObject({
    cart: more.cart,
    message: { text: "No hay más stock" },
  });
  // From 2 units, -1 leads back to the first cart and -2 takes the line out. A key that isn't in
  // the cart gives back the same array instead of an error.
  expect(changeCartLineQuantity(full, cartKey, -1).cart).toEqual(cart);
  expect(changeCartLineQuantity(full, cartKey, -2).cart).toEqual([other]);
  expect(changeCartLineQuantity(full, "gone", 1).cart).toBe(full.cart);
});

test("a campaign's lines have their own prices while so much is taken off that they don't reach its minimum", () => {
  // The minimum is measured at the regular prices. Three juices and three soaps make 24.000 +
  // 9.000 = 33.000, which reaches it; at the campaign's prices they would make only 16.500.
  const half = { id: "half", name: "Mitad", percentage: 50, minimumSubtotal: 30_000 };
  const inventory = [juice, { ...soap, stock: 9 }];
  const runs = { ...shop, inventory, campaigns: normalizePromotionCampaigns([half]) };
  const juices = { id: "juice", name: "Jugo", cartKey: "juice", quantity: 3, price: 4_000, originalUnitPrice: 8_000 };
  const soaps = { id: "soap", name: "Jabón", cartKey: "soap", quantity: 3, price: 1_500, originalUnitPrice: 3_000 };
  const cart = [juices, soaps].map((line) => ({ ...line, cost: 0, promotionCampaignId: "half" }));
  const takeOff = (context: CartContext, lineKey: string, units: number) =>
    changeCartLineQuantity({ ...context, cart }, lineKey, -units).cart.map(({ price, quantity }) => [quantity, price]);
  const reached = [
    [3, 4_000],
    [2, 1_500],
  ];
  // One soap less leaves 24.000 + 6.000 = 30.000. Exactly the minimum is still enough.
  expect(takeOff(runs, "soap", 1)).toEqual(reached);
  // One juice less leaves 16.000 + 9.000 = 25.000, so both lines return to their regular prices,
  // not only the one that was changed.
  expect(takeOff(runs, "juice", 1)).toEqual([
    [2, 8_000],
    [3, 3_000],
  ]);
  // Taking out the last juice removes its line, and the soaps left behind, worth 9.000, lose the
  // campaign as well.
  expect(takeOff(runs, "juice", 3)).toEqual([[3, 3_000]]);
  const { cart: below, message } = changeCartLineQuantity({ ...runs, cart }, "juice", -1);
  const text = "«Mitad» aplica desde $\u00a030.000. Mientras tanto vale el precio normal.";
  expect(message).toEqual({ text, type: "warning" });
  const addJuice = (lines: CartLine[]) =>
    changeCartLineQuantity({ ...runs, cart: lines }, getCartLineKey(lines[0] ?? juices), 1).cart;
  // The third juice brings the sum back to 33.000 and both lines get the campaign's prices again.
  // So a line must remember its campaign even while it is charged at the regular price.
  expect(addJuice(below)).toMatchObject(cart.map(({ quantity, price }) => ({ quantity, price })));
  // Whoever takes the campaign off a line by hand wants its own price.
  expect(addJuice(below.map((line) => applyPromotionToCartLine(line)))).toMatchObject([
    { price: 8_000 },
    { price: 3_000 },
  ]);
  // It was agreed on while the campaign ran.
  const isOver = { ...shop, campaigns: normalizePromotionCampaigns([{ ...half, endsAt: "2020-01-01" }]) };
  // A campaign that has ended, or is no longer known, doesn't raise the price of lines already in
  // the cart: the soaps keep 1.500 although 9.000 is far below the minimum.
  for (const context of [isOver, shop]) expect(takeOff(context, "juice", 3)).toEqual([[3, 1_500]]);

  // 2 kg are worth 40.000, which reaches the minimum of 30.000, so half of it is charged.
  const weighed = add({ ...runs, campaignDecision: "apply", inventory: [{ ...cheese, stock: 9 }] }, [
    { ...cheese, stock: 9 },
    { weightQuantity: 2 },
  ]).cart;
  expect(weighed).toMatchObject([{ price: 20_000, promotionCampaignId: "half" }]);
  const cartKey = weighed[0]?.cartKey ?? "";
  const prompt: WeightPrompt = { kind: "weight", product: cheese, selection: null, cartKey, weightInput: "0,5" };
  // Half a kilogram is worth 10.000, below the minimum, and is charged in full instead of at
  // 5.000.
  const light = submitWeightEntry({ ...runs, cart: weighed }, prompt).cart;
  expect(light).toMatchObject([{ price: 10_000 }]);
  // The key is taken from the new line, so the test doesn't assume that a weighing keeps the old
  // one. Back at 2 kg, the campaign's 20.000 returns.
  const again = { ...prompt, cartKey: light[0]?.cartKey ?? "", weightInput: "2" };
  expect(submitWeightEntry({ ...runs, cart: light }, again).cart).toMatchObject([{ price: 20_000 }]);
});

test("the plus of a line goes on with the units that its code doesn't count, up to the last one", () => {
  // One of the four units is counted by the code, so three are left without one.
  const water: InventoryProduct = { id: "water", name: "Agua", stock: 4, barcodes: [{ code: "W", quantity: 1 }] };
  const store = { ...shop, inventory: [water] };
  const { cart } = addProductToCart(store, water, { barcodeCode: "W" });
  const lineKey = cart[0]?.cartKey ?? "";
  const one = addUnitsToLine({ ...store, cart }, lineKey, 1);
  // The key is still that of the line with the code, which can't grow. The units go to the line
  // without a code beside it, which then holds 1 + 2 = 3.
  const three = addUnitsToLine({ ...store, cart: one.cart }, lineKey, 2);
  const counted = { barcodeCode: "W", quantity: 1 };
  expect(one).toMatchObject({ cart: [counted, { barcodeCode: "", quantity: 1 }] });
  expect(three).toMatchObject({ cart: [counted, { barcodeCode: "", quantity: 3 }] });
  // The lines hold 1 + 3 = 4, the whole stock, so one more is refused and the cart stays the same.
  const last = addUnitsToLine({ ...store, cart: three.cart }, lineKey, 1);
  expect(last).toEqual({ cart: three.cart, message: { text: "No hay más stock", type: "error" } });
});

test("a line from a stored draft, which knows no limit, still can't exceed the stock", () => {
  // The line has neither a stock nor a cartKey. Its id serves as the key, and the limit of 2 has
  // to come from the inventory.
  const line: CartLine = { id: "soap", name: "Jabón", quantity: 2, price: 3_000, cost: 0 };
  expect(changeCartLineQuantity({ ...shop, cart: [line] }, "soap", 1)).toMatchObject({
    cart: [{ quantity: 2 }],
    message: { text: "Jabón no tiene existencias suficientes para agregar otra unidad." },
  });
});

test("each weighing is a line of its own, and all share the stock", () => {
  // 0,7 kg cost 0,7 × 20.000 = 14.000, at a cost of 0,7 × 12.000 = 8.400. The quantity of each
  // line stays 1, and the weight is kept apart from it.
  const { cart } = add(shop, [cheese, { weightQuantity: 0.7 }], [cheese, { weightQuantity: 0.2 }]);
  expect(cart).toMatchObject([
    { quantity: 1, price: 14_000, cost: 8_400, weightQuantity: 0.7, stockQuantity: 0.7 },
    { quantity: 1, price: 4_000 },
  ]);
  const full = { ...shop, cart };
  // The two lines hold 0,9 kg of the 1 kg, so 0,2 is too much, while exactly the last 0,1 still
  // makes a third line.
  expect(add(full, [cheese, { weightQuantity: 0.2 }]).message?.text).toBe("Solo hay 0,1 kg disponibles.");
  expect(add(full, [cheese, { weightQuantity: 0.1 }]).cart).toHaveLength(3);
});

test("what a buyer ordered in whole kilograms is weighed at the till, and costs what they were promised for each", () => {
  // Here the quantity means kilograms, not pieces: 2 kg at a promised 18.000 each, which is 2.000
  // below the regular price. The line has its own stock figure of 3, higher than the 1 in the
  // inventory.
  const ordered: CartLine = {
    id: "cheese",
    name: "Queso",
    quantity: 2,
    orderedUnit: "kg",
    availableStockSnapshot: 3,
    price: 18_000,
    originalUnitPrice: 20_000,
    unitDiscountAmount: 2_000,
    cost: 12_000,
  };
  const context = { ...shop, cart: [ordered] };
  // The ordered line has no cartKey either, so its id is used to find it again.
  const prompt: WeightPrompt = { kind: "weight", product: cheese, selection: null, cartKey: "cheese", weightInput: "" };
  const weigh = (weightInput: string) => submitWeightEntry(context, { ...prompt, weightInput });
  // The two ordered kilograms become one weighed piece: the quantity drops from 2 to 1, and price
  // and cost now cover the whole weight, 2 × 18.000 and 2 × 12.000.
  expect(weigh("2").cart).toMatchObject([{ quantity: 1, price: 36_000, cost: 24_000, stockQuantity: 2 }]);
  const { cart } = weigh("0,3");
  // The promise holds for another weight too: 0,3 × 18.000 = 5.400, with 0,3 × 2.000 = 600 taken
  // off. weightUnitPrice keeps the regular 20.000.
  expect(cart).toMatchObject([{ price: 5_400, weightQuantity: 0.3, weightUnitPrice: 20_000, unitDiscountAmount: 600 }]);
  // Once weighed, the line must no longer count its quantity in kilograms, or its price would be
  // taken per kilogram again.
  expect(cart[0]).not.toHaveProperty("orderedUnit");
  // 3,5 kg exceed the line's 3, and the order stays as it was, still to be weighed.
  expect(weigh("3,5")).toMatchObject({ cart: [ordered], message: { text: "Solo hay 3 kg disponibles." } });
});

test("a weight is typed for a new line, or again for one that keeps its discount", () => {
  const asked = add(shop, [cheese]).prompt as WeightPrompt;
  // A weight of 0 is refused with a message, but the prompt comes back so that another can be
  // typed.
  const nothing = submitWeightEntry(shop, { ...asked, weightInput: "0" });
  expect(nothing).toMatchObject({
    prompt: asked.kind && { kind: "weight" },
    message: { text: "Ingresa un peso mayor que cero en kg." },
  });
  const { cart } = submitWeightEntry(shop, { ...asked, weightInput: "0,5" });
  const [line] = cart as [CartLine];
  expect(line).toMatchObject({ weightQuantity: 0.5, price: 10_000 });

  // 8.000 instead of 10.000 for half a kilogram: a fifth is taken off.
  const discounted = { ...line, price: 8_000, originalUnitPrice: 10_000, unitDiscountAmount: 2_000 };
  // With a key the prompt weighs that line again; with an empty one, as above, it adds a new line.
  const open: WeightPrompt = { ...asked, product: discounted, cartKey: line.cartKey ?? "" };
  // Twice the weight doubles all three amounts. The 1 kg is the whole stock, so the line's earlier
  // 0,5 must not be counted against it.
  const heavier = submitWeightEntry({ ...shop, cart: [discounted] }, { ...open, weightInput: "1" });
  expect(heavier).toMatchObject({
    cart: [{ price: 16_000, originalUnitPrice: 20_000, unitDiscountAmount: 4_000, stockQuantity: 1 }],
    message: { text: "Peso actualizado: 1 kg.", type: "success" },
  });
  expect(heavier.prompt).toBeUndefined();
  // 8.333 for 0,5 kg makes 5.549,78 for 0,333 kg, rounded to 5.550. The regular price is 0,333 ×
  // 20.000 = 6.660, and the discount is the difference of the two, 1.110, so that the three
  // amounts always add up.
  const uneven = submitWeightEntry(
    { ...shop, cart: [{ ...discounted, price: 8_333 }] },
    { ...open, weightInput: "0,333" },
  );
  expect(uneven.cart).toMatchObject([{ price: 5_550, originalUnitPrice: 6_660, unitDiscountAmount: 1_110 }]);
  // Too much weight keeps the prompt open, like the 0 above.
  const tooHeavy = submitWeightEntry({ ...shop, cart: [discounted] }, { ...open, weightInput: "1,5" });
  expect(tooHeavy).toMatchObject({ prompt: { kind: "weight" }, message: { text: "Solo hay 1 kg disponibles." } });
  // This cart is empty, so the key finds no line. There is nothing left to weigh, and the outcome
  // has a message but no prompt.
  expect(submitWeightEntry(shop, { ...open, weightInput: "1" })).toEqual({
    cart: [],
    message: { text: "El producto ya no está en el carrito.", type: "error" },
  });
});
