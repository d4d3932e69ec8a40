import { afterAll, expect, test } from "vitest";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import type { Draft } from "../draft";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findRestaurant, type Restaurant } from "./openRestaurant";
import {
  addRestaurantOrder,
  findRestaurantOrder,
  listOpenOrders,
  type NewOrder,
  returnOrderStock,
  takeOrderStock,
} from "./restaurantOrders";

const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
const settings = {
  enabled: true,
  productGastronomyProfiles: [
    {
      productId: "soup",
      recipe: {
        enabled: true,
        yieldQuantity: 2,
        ingredients: [{ groupId: "pantry", componentId: "corn", quantity: 1, unitCost: 3_000 }],
      },
    },
    { productId: "lunch", comboItems: [{ productId: "soup", quantity: 2 }, { productId: "juice" }] },
    { productId: "feast", comboItems: [{ productId: "lunch", label: "Almuerzo de ayer" }, { productId: "cake" }] },
  ],
  productKitchenRoutes: [
    { productId: "juice", stationId: "bar", courseId: "drink", prepMinutes: 4 },
    { productId: "soup", stationId: "kitchen", allergens: ["apio", "maní"] },
    {
      productId: "cake",
      stationId: "gone",
      courseId: "dessert",
      holdByDefault: true,
      allergens: ["maní"],
      allergyNote: "Lleva nueces",
    },
  ],
};

const inKitchen = <Result>(work: (restaurant: Restaurant) => Result): Promise<Result> =>
  database.change(
    asInCloud((draft: Draft) => {
      const restaurant = findRestaurant(draft, place);
      if (!restaurant) throw new Error("It is no restaurant.");
      return work(restaurant);
    }),
  );

const readCorn = ({ account }: Restaurant) =>
  readRecords(account.get("inventory", "pantry") ?? {}, "componentItems")[0]?.stock;

await database.change((draft) => {
  const account = new PlainDocuments(draft, accountDataPath("ana"));
  account.set("stores", "s1", { businessType: "restaurant", restaurant: settings });
  const componentItems = [{ id: "corn", name: "Maíz", stock: 3 }];
  account.set("inventory", "pantry", { storeId: "s1", componentGroup: true, name: "Despensa", componentItems });
  for (const id of ["soup", "juice", "cake", "lunch", "feast"])
    account.set("inventory", id, { storeId: "s1", name: id, stock: 9, cost: 700 });
});

const order = (changes: Partial<NewOrder> = {}): NewOrder => ({
  lines: [
    { productId: "soup", name: "Ajiaco", price: 18_000, quantity: 2, guestName: "Eva", allergyNote: "Sin crema" },
    { productId: "juice", name: "Jugo", price: 6_000, quantity: 1, notes: "Sin hielo" },
    { productId: "cake", name: "Torta", price: 8_000, quantity: 1 },
  ],
  details: { restaurantSource: "table", tableId: "t4", tableLabel: "Mesa 4" },
  ...changes,
});

test("each dish goes to its station, with what the kitchen has to know, and takes what it is made of", async () => {
  const { first, second, corn } = await inKitchen((restaurant) => ({
    first: addRestaurantOrder(restaurant, order()),
    second: addRestaurantOrder(restaurant, order({ lines: [] })),
    corn: readCorn(restaurant),
  }));
  expect(corn).toBe(2);
  expect(first).toMatchObject({ restaurantStatus: "received", status: "pending", restaurantOpen: true, total: 50_000 });
  const dayNumbers = [first, second].map(({ orderNumber }) => String(orderNumber).split("-").at(-1));
  expect(dayNumbers).toEqual(["1", "2"]);
  const { lines, open } = await inKitchen((restaurant) => ({
    lines: findRestaurantOrder(restaurant, first.id).order.items,
    open: listOpenOrders(restaurant, { tableId: "t4" }).length,
  }));
  expect(open).toBe(2);
  expect(lines).toMatchObject([
    {
      lineId: "line-1",
      allergyNote: "Sin crema",
      kitchen: { status: "queued", stationId: "kitchen", seatLabel: "Eva" },
    },
    { subtotal: 6_000, kitchen: { stationId: "bar", courseId: "drink", prepMinutes: 4, note: "Sin hielo" } },
    { allergens: ["maní"], kitchen: { status: "held", stationId: "kitchen", courseId: "dessert" } },
  ]);
});

test("a combo says what it serves, and what whoever has an allergy can't eat of it", async () => {
  const feast = { productId: "feast", name: "Banquete", price: 30_000, quantity: 1, allergyNote: "Sin gluten" };
  const added = await inKitchen((restaurant) => {
    const served = addRestaurantOrder(restaurant, order({ lines: [feast] }));
    returnOrderStock(restaurant, served);
    return served;
  });
  expect(readRecords(added, "items")[0]).toMatchObject({
    comboDishes: ["1 × lunch", "1 × cake"],
    allergens: ["maní", "apio"],
    allergyNote: "Lleva nueces · Sin gluten",
  });
});

test("an order for tonight is no older than the time at which the kitchen gets it", async () => {
  const scheduledFor = new Date(Date.now() + 5 * 3_600_000).toISOString();
  const details = { restaurantSource: "pickup", scheduledFor, restaurantPromisedPrepMinutes: 30 } as const;
  const added = await inKitchen((restaurant) => addRestaurantOrder(restaurant, order({ details })));
  const queuedAt = new Date(Date.parse(scheduledFor) - 30 * 60_000).toISOString();
  expect(added.items).toMatchObject([{ kitchen: { queuedAt } }, {}, {}]);
});

test("what an order took can be given back and taken again, as long as it is there", async () => {
  const soup = order({ lines: [{ productId: "soup", name: "Ajiaco", price: 1, quantity: 2 }] });
  const stock = await inKitchen((restaurant) => {
    const before = readCorn(restaurant);
    const added = addRestaurantOrder(restaurant, soup);
    const taken = readCorn(restaurant);
    returnOrderStock(restaurant, added);
    const returned = readCorn(restaurant);
    takeOrderStock(restaurant, added);
    return { before, taken, returned, again: readCorn(restaurant) };
  });
  expect(stock).toEqual({ before: 1, taken: 0, returned: 1, again: 0 });
  await expect(inKitchen((restaurant) => addRestaurantOrder(restaurant, soup))).rejects.toThrow("Ya no hay unidades");
});

test("a combo takes the ingredients of its dishes and its drink, once, and is refused without the former", async () => {
  const lunch = order({ lines: [{ productId: "lunch", name: "Almuerzo", price: 20_000, quantity: 1 }] });
  const stock = await inKitchen((restaurant) => {
    restaurant.account.update("inventory", "pantry", { componentItems: [{ id: "corn", name: "Maíz", stock: 1.5 }] });
    const readStock = () => [readCorn(restaurant), restaurant.account.get("inventory", "juice")?.stock];
    restaurant.account.update("inventory", "juice", { stock: 5 });
    const added = addRestaurantOrder(restaurant, lunch);
    const taken = readStock();
    returnOrderStock(restaurant, added);
    const returned = readStock();
    takeOrderStock(restaurant, added);
    return { cost: readRecords(added, "items")[0]?.cost, taken, returned, again: readStock() };
  });
  // Two soups of half a batch's corn, and a juice at the price that somebody typed.
  expect(stock).toEqual({ cost: 3_700, taken: [0.5, 4], returned: [1.5, 5], again: [0.5, 4] });
  await expect(inKitchen((restaurant) => addRestaurantOrder(restaurant, lunch))).rejects.toThrow("Maíz");
});
