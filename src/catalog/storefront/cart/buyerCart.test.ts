import { expect, test } from "vitest";
import type { StorefrontProduct } from "../storefrontProps";
import { createProducts } from "../testing/products";
import {
  addToCart,
  type CartWish,
  describeAddition,
  readBuyerCart,
  setCartQuantity,
  takeOutOrdered,
} from "./buyerCart";
import { takeAwayLack } from "./goodsLack";
import { keepCart, readKeptCart } from "./keptCart";

const [cheese, shirt, cake, beer] = createProducts(
  { name: "Queso", price: 20_000, stock: 2.7 },
  {
    name: "Camisa",
    price: 50_000,
    stock: 3,
    allowMultipleAddons: true,
    variants: [{ id: "m", name: "M", stock: 3 }] as never,
    addons: [{ id: "print", name: "Estampado", price: 8_000 }] as never,
  },
  { name: "Torta", price: 90_000, stock: 0, madeToOrder: true },
  { name: "Cerveza", price: 5_000, stock: 24, restaurantSoldOut: true },
) as [StorefrontProduct, StorefrontProduct, StorefrontProduct, StorefrontProduct];
const products = [cheese, shirt, cake, beer];

const plain = { variantId: "", addonIds: [] };
const medium = { variantId: "m", addonIds: [] };
const printed = { variantId: "m", addonIds: ["print"] };

type Addition = [product: StorefrontProduct, selection: typeof plain | typeof printed, quantity: number];

function fill(additions: readonly Addition[]) {
  let wishes: readonly CartWish[] = [];
  const added = additions.map(([product, selection, quantity]) => {
    const result = addToCart(wishes, products, { product, selection, quantity });
    wishes = result.wishes;
    return result.added;
  });
  return { wishes, added, lines: readBuyerCart(wishes, products).lines };
}

test.each<[name: string, additions: Addition[], added: number[]]>([
  ["whole units alone", [[cheese, plain, 5]], [2]],
  [
    "what the shirts without a print have left",
    [
      [shirt, medium, 2],
      [shirt, printed, 2],
      [shirt, medium, 1],
    ],
    [2, 1, 0],
  ],
  [
    "as many as somebody may ask to be made",
    [
      [cake, plain, 98],
      [cake, plain, 2],
    ],
    [98, 1],
  ],
  ["nothing that is marked as sold out", [[beer, plain, 1]], [0]],
])("the cart takes %s", (_, additions, added) => {
  expect(fill(additions).added).toEqual(added);
});

test.each([
  [{ added: 1, wanted: 1, isRestaurant: false }, "Queso agregado al carrito"],
  [{ added: 2, wanted: 2, isRestaurant: true }, "Queso agregado al pedido"],
  [{ added: 2, wanted: 5, isRestaurant: false }, "Agregamos 2 de 5: no hay más unidades de Queso."],
  [{ added: 0, wanted: 1, isRestaurant: false }, "No hay más unidades disponibles de Queso."],
])("a buyer reads how many were added: %j", (addition, msg) => {
  expect(describeAddition({ name: "Queso", ...addition }).msg).toBe(msg);
});

test("the same choice is one line, which says how far it can grow", () => {
  const { lines } = fill([
    [shirt, printed, 1],
    [shirt, medium, 1],
    [shirt, printed, 1],
  ]);
  expect(lines.map(({ quantity, stock, price }) => ({ quantity, stock, price }))).toEqual([
    { quantity: 2, stock: 2, price: 58_000 },
    { quantity: 1, stock: 1, price: 50_000 },
  ]);
  expect(lines[0]).toMatchObject({ variantName: "M", addonNames: ["Estampado"] });
});

test("a newer catalog changes prices and quantities, and what it lacks is out of the order", () => {
  const { wishes } = fill([
    [shirt, printed, 3],
    [cheese, plain, 1],
  ]);
  const newer = [{ ...shirt, price: 60_000, variants: [{ id: "m", name: "M", stock: 2 }] }];
  const { lines, gone } = readBuyerCart(wishes, newer as StorefrontProduct[]);
  expect(lines).toMatchObject([{ price: 68_000, quantity: 2, missing: 1 }]);
  expect(gone).toMatchObject([{ name: "Queso" }]);
  // A product that the store has again returns to the cart.
  expect(readBuyerCart(wishes, products).lines).toHaveLength(2);
});

test("a dish that is brought costs in the cart what it costs at the door", () => {
  const [soup] = createProducts({
    name: "Ajiaco",
    price: 20_000,
    restaurantMenu: { channelPrices: { delivery: 24_000 } } as never,
  }) as [StorefrontProduct];
  const { wishes } = addToCart([], [soup], { product: soup, selection: plain, quantity: 1 });
  const readPrice = (channel?: "delivery") => readBuyerCart(wishes, [soup], channel).lines[0]?.price;
  expect([readPrice(), readPrice("delivery")]).toEqual([20_000, 24_000]);
});

test("what the store turned out to lack is out of the cart, whatever its catalog says", () => {
  const { wishes } = fill([
    [shirt, medium, 3],
    [cheese, plain, 2],
    [cake, plain, 1],
  ]);
  const lacks = [
    { productId: shirt.id, variantId: "m", unitsLeft: 1 },
    { productId: cheese.id, variantId: "", unitsLeft: 1 },
    { productId: cake.id, variantId: "", unitsLeft: 0 },
  ];
  const { lines, gone } = readBuyerCart(wishes, lacks.reduce<readonly StorefrontProduct[]>(takeAwayLack, products));
  expect(lines).toMatchObject([
    { name: "Camisa", quantity: 1, missing: 2 },
    { name: "Queso", quantity: 1, missing: 1 },
  ]);
  expect(gone).toMatchObject([{ name: "Torta" }]);
});

test("a dish that can be cooked once more is in the cart once, and its other sizes as often as before", () => {
  const [paella] = createProducts({
    name: "Paella",
    madeToOrder: true,
    variants: [{ name: "Sola" }, { name: "Mixta" }],
  } as never) as [StorefrontProduct];
  const wishes = ["Sola", "Mixta"].map((variantId) => {
    const { id: productId, name } = paella;
    return { cartKey: variantId, productId, name, variantId, addonIds: [], quantity: 3 };
  });
  const left = takeAwayLack([paella], { productId: paella.id, variantId: "Sola", unitsLeft: 1 });
  expect(readBuyerCart(wishes, left).lines.map(({ quantity, stock }) => [quantity, stock])).toEqual([
    [1, 1],
    [3, 99],
  ]);
});

test("a shirt without a size can't be ordered once there are sizes", () => {
  const { wishes } = fill([[cheese, plain, 1]]);
  const sized = [{ ...cheese, variants: [{ id: "s", name: "S", stock: 2 }] }] as StorefrontProduct[];
  expect(readBuyerCart(wishes, sized)).toMatchObject({ lines: [], gone: [{ name: "Queso" }] });
});

test("a line that comes to nothing is gone", () => {
  const { wishes } = fill([[cheese, plain, 2]]);
  const [line] = readBuyerCart(wishes, products).lines;
  const one = setCartQuantity(wishes, line?.cartKey ?? "", 1);
  expect(readBuyerCart(one, products).lines).toMatchObject([{ quantity: 1 }]);
  expect(setCartQuantity(one, line?.cartKey ?? "", 0)).toEqual([]);
});

test("what was put in while the rest was being paid stays in the cart", () => {
  const { wishes: paid } = fill([
    [cheese, plain, 1],
    [shirt, medium, 1],
  ]);
  const { wishes } = fill([
    [cheese, plain, 2],
    [shirt, medium, 1],
    [cake, plain, 1],
  ]);
  expect(takeOutOrdered(wishes, paid).map(({ name, quantity }) => `${quantity} ${name}`)).toEqual([
    "1 Queso",
    "1 Torta",
  ]);
});

test("a page that was loaded again reads the cart as it was, and nothing that isn't one", () => {
  const { wishes } = fill([[shirt, printed, 2]]);
  const sharedDishes = wishes.map(({ cartKey }) => cartKey);
  const way = { promotionCode: "BARRIO", isPaidHere: true, shownSubtotal: 116_000 };
  const cart = { wishes, ...way, payment: { sessionId: "s1", wishes }, sharedDishes, delivery: null };
  const noWay = { promotionCode: "", isPaidHere: false, shownSubtotal: 0 };
  const empty = { wishes: [], ...noWay, payment: null, sharedDishes: [], delivery: null };
  keepCart("faro", cart);
  expect([readKeptCart("faro"), readKeptCart("luna")]).toEqual([cart, empty]);
  keepCart("sol-ana_sol:wholesale", cart);
  const renamed = ["luna-ana_sol:wholesale", "luna-ana_sol", "sol-ana_luna:wholesale"].map(readKeptCart);
  expect(renamed).toEqual([cart, empty, empty]);
  sessionStorage.setItem("quorvi:buyer-cart:v1:faro", '{"wishes":[{"cartKey":"a","quantity":"x"},7],"payment":1}');
  expect(readKeptCart("faro")).toEqual(empty);

  // The address of a restaurant's guest is restored too, with its price as long as that is valid.
  const keepPriced = (leftMs: number) => {
    const quote = { coverageStatus: "covered", authoritative: true, expiresAt: new Date(Date.now() + leftMs) } as never;
    const told = { customerLocation: null, address: "Calle 9 # 3-21", addressReference: "", scheduledFor: "" };
    keepCart("fogon", { ...empty, delivery: { ...told, quote, ready: true } });
    return readKeptCart("fogon").delivery;
  };
  expect(keepPriced(60_000)).toMatchObject({ address: "Calle 9 # 3-21", ready: true });
  expect(keepPriced(-1)).toMatchObject({ address: "Calle 9 # 3-21", ready: false, quote: null });
});
