/*
 * Plays three random nights at a bar and checks after nearly every step that the stock fell by
 * exactly what was drunk. The stock is written through one menu made of recipes, combos, component
 * requirements and variants, while the expected use comes from a separate table of plain amounts
 * per drink. Random deeds order, correct, sell and void through the backend's functions, and each
 * notes its outcome in a shared list. From that list the expected stock is added up anew each
 * time, so an error in any deed shows up at once.
 */
import { expect, test } from "vitest";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import type { GastronomyProfile, RecipeIngredient } from "../../src/goods/menu/gastronomyProfile";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { addProductToCart } from "../../src/pos/cart/addProductToCart";
import { offerDish } from "../../src/pos/menu/menuOffer";
import type { CartLine } from "../../src/sales/records/cartLine";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { restaurantTableFunctions } from "../functions/restaurantTables";
import { readNumber, readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { returnStock, takeStock } from "../stock/orderStock";
import { callFrom } from "../testing/callFrom";
import { TABLE_COLLECTION } from "./tables";

const functions = { ...restaurantOrderFunctions, ...restaurantTableFunctions };
const place = { ownerUid: "ana", storeId: "s1" };

/** What lies there at the beginning: millilitres, slices, bottles. */
const STOCK = { rum: 500_000, lime: 5_000, beer: 9_000, cola: 3_000, can: 500 };
type Good = keyof typeof STOCK;
/**
 * A good that a drink doesn't take is left out, and counts as 0 when the use is added up.
 */
type Used = Partial<Record<Good, number>>;

/** What each drink takes. A jug is a size with a recipe of its own, a can one with a stock of its own. */
const DRINKS: Record<string, Used> = {
  beer: { beer: 1 },
  shot: { rum: 30 },
  mojito: { rum: 62.5, lime: 2 / 3 },
  bottle: { rum: 750, cola: 2 },
  crate: { beer: 30 },
  bucket: { beer: 6, rum: 30 },
  round: { rum: 155, lime: 4 / 3, beer: 6 },
  "punch/jug": { rum: 200, lime: 1.5 },
  "punch/can": { can: 1 },
};

/**
 * The factor turns the recipe's unit into the stock's: 0.25 bottles at 750 are 187.5 ml of rum.
 */
const take = (componentId: string, quantity: number, conversionFactor = 1): Partial<RecipeIngredient> => ({
  groupId: "pantry",
  componentId,
  quantity,
  conversionFactor,
});
const serve = (...served: [productId: string, quantity: number][]) =>
  served.map(([productId, quantity]) => ({ productId, quantity, label: "" }));
/**
 * The ingredients are for the whole yield, so one serving takes its share: 187.5 ml of rum for 3
 * mojitos are 62.5 each, and 2 slices of lime are 2/3 each.
 */
const cook = (yieldQuantity: number, ...ingredients: Partial<RecipeIngredient>[]) =>
  ({ enabled: true, yieldQuantity, yieldUnit: "", ingredients }) as GastronomyProfile["recipe"];
/**
 * Combos may contain combos and dishes with recipes. A round takes 2 × 62.5 ml of rum for its
 * mojitos and 30 for the shot in its bucket, which makes the 155 expected of it.
 */
const productGastronomyProfiles: Partial<GastronomyProfile>[] = [
  // A quarter of a bottle makes three.
  { productId: "mojito", recipe: cook(3, take("rum", 0.25, 750), take("lime", 2)) },
  { productId: "bottle", recipe: cook(1, take("rum", 1, 750)), comboItems: serve(["cola", 2]) },
  { productId: "crate", comboItems: serve(["beer", 30]) },
  { productId: "bucket", comboItems: serve(["beer", 6], ["shot", 1]) },
  { productId: "round", comboItems: serve(["mojito", 2], ["bucket", 1]) },
];

async function openBar(): Promise<Database> {
  const database = await Database.open();
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("stores", "s1", {
      businessType: "restaurant",
      restaurant: { enabled: true, productGastronomyProfiles },
    });
    // The product's own fields come last, so that a given stock replaces the 0.
    const add = (id: string, product: PlainRecord) =>
      account.set("inventory", id, { storeId: "s1", name: id, price: 9_000, stock: 0, ...product });
    // The ids are the keys of STOCK, since the check later finds each amount by its id.
    const componentItems = (["rum", "lime"] as const).map((id) => ({ id, name: id, stock: STOCK[id] }));
    add("pantry", { inventoryItemType: "component_group", componentItems });
    for (const id of ["beer", "cola"] as const) add(id, { stock: STOCK[id] });
    // These have no stock of their own. What they use has to come off their ingredients or the
    // products they contain.
    for (const id of ["mojito", "bottle", "crate", "bucket", "round"]) add(id, {});
    const need = (componentId: string, quantity: number) => ({ groupId: "pantry", componentId, quantity });
    // The shot names its components on the product itself instead of in a recipe, so that this way
    // of taking stock is played too.
    add("shot", { componentStockEnabled: true, componentRequirements: [need("rum", 30)] });
    const jug = { componentStockEnabled: true, componentRequirements: [need("rum", 200), need("lime", 1.5)] };
    const variants = [
      { id: "jug", name: "Jug", ...jug },
      { id: "can", name: "Can", stock: STOCK.can, componentStockEnabled: false },
    ];
    add("punch", { componentStockEnabled: true, componentGroupId: "pantry", variants });
    // Tables are kept beside the accounts, hence the empty path.
    new PlainDocuments(draft, "").set(TABLE_COLLECTION, "1", { ...place, tableCode: "1", accessKey: "printed" });
  });
  return database;
}

interface Served {
  lines: { drink: string; quantity: number; lineId?: string }[];
  /**
   * Voided sales stay in the list, but no longer count as drunk.
   */
  isVoid: boolean;
  /** The table's order. Missing for what was sold at the counter, whose lines are then here. */
  orderId?: string;
  /**
   * What taking the stock returned. Giving it back needs these same items.
   */
  items?: PlainRecord[];
}

test.each([1, 2, 3])("night %i: the bar lacks what was drunk, to the slice", async (seed) => {
  const database = await openBar();
  // The choices follow from the seed, so a failing night can be played again.
  const choice = new SeededChoice(seed);
  const served: Served[] = [];
  const inAccount = <Result>(work: (account: PlainDocuments, now: string) => Result) =>
    database.change((draft) => work(new PlainDocuments(draft, accountDataPath("ana")), draft.now));
  let keys = 0;
  const ask = (name: string, request: PlainRecord) => {
    // Each request gets a key of its own. With a key used before, it would pass for a repeat and
    // change nothing.
    const key = `key-${keys++}`;
    const asked = { ...place, actionId: key, idempotencyKey: key, reason: "Cambio", ...request };
    return callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, asked);
  };
  // "punch/jug" becomes product punch with variant jug, and "beer" gets an empty variant.
  const split = (drink: string) => {
    const [productId = "", variantId = ""] = drink.split("/");
    return { productId, variantId };
  };

  const deeds = {
    async order() {
      // The same drink picked twice becomes one line, so that each line stands for a different
      // drink.
      const drinks = [...new Set([1, 2].map(() => choice.of(Object.keys(DRINKS))))];
      const items = drinks.map((drink) => ({ ...split(drink), quantity: 1 + choice.number(3) }));
      const { orderId } = await ask("restaurantStaffCreateOrder", { tableId: "1", guestCount: 2, items });
      const lines = drinks.map((drink, line) => {
        // Line ids count from 1 in the order of the items sent.
        return { drink, quantity: items[line]?.quantity ?? 0, lineId: `line-${line + 1}` };
      });
      served.push({ orderId: String(orderId), lines, isVoid: false });
    },
    async correct() {
      // Takes the latest open order of the table. Counter sales have no order id and are passed
      // over.
      const order = served.findLast(({ orderId, isVoid }) => orderId && !isVoid);
      const line = order && choice.of(order.lines);
      if (!line) return;
      // The new quantity replaces the old one, in the notes as in the request, which is built from
      // this line.
      line.quantity = 1 + choice.number(4);
      await ask("restaurantStaffCorrectOrder", { ...order, ...line });
    },
    /** Sells two drinks at the counter, as a till does. */
    async sell() {
      // The same drink may come twice here. It is then noted as two lines of one, which add up to
      // the same use.
      const drinks = [1, 2].map(() => choice.of(Object.keys(DRINKS)));
      // The work on the account can run more than once, so that it notes nothing itself.
      const items = await inAccount((account, now) => {
        const inventory = account
          .find("inventory", { storeId: "s1" })
          .map(([id, product]) => ({ ...product, id }) as unknown as InventoryProduct);
        const menu = { restaurant: account.get("stores", "s1")?.restaurant, hour: "" };
        const offered = inventory.map((dish) => offerDish(dish, { menu, serviceMode: "counter", inventory }));
        let cart: CartLine[] = [];
        for (const drink of drinks) {
          const { productId, variantId } = split(drink);
          const product = offered.find(({ id }) => id === productId) ?? expect.unreachable();
          const shop = {
            restaurantMode: true,
            customOrdersEnabled: false,
            campaigns: [],
            campaignDecision: "",
          } as const;
          const context = { ...shop, cart, inventory: offered, paymentMethod: "Efectivo" };
          cart = addProductToCart(context, product, { variantId }).cart;
        }
        return takeStock({ account, storeId: "s1", now, listProducts: () => offered }, cart).items;
      });
      const lines = drinks.map((drink) => ({ drink, quantity: 1 }));
      served.push({ items: items.map((item) => ({ ...item })), lines, isVoid: false });
    },
    /** A table's order can be reopened. */
    async void() {
      const sale = choice.of(served);
      const { orderId, items, isVoid } = sale;
      // A counter sale can't be reopened, and returning its items again would add stock that was
      // never taken.
      if (items && isVoid) return;
      if (items) await inAccount((account, now) => returnStock({ account, storeId: "s1", now }, items));
      else await ask("restaurantOrderUpdateStatus", { orderId, nextStatus: isVoid ? "received" : "canceled" });
      sale.isVoid = !isVoid;
    },
  };

  // Voiding picks from what was served, so there has to be something before the first random deed.
  await deeds.order();
  for (let count = 0; count < 30; count++) {
    await deeds[choice.of(["order", "correct", "correct", "sell", "sell", "void"] as const)]();
    const drunk = served.filter(({ isVoid }) => !isVoid).flatMap(({ lines }) => lines);
    const left = await inAccount((account) => {
      const read = (id: string, parts: string) => readRecords(account.get("inventory", id) ?? {}, parts);
      // The jug is read along with the can, but has no entry in STOCK and so isn't compared.
      const parts = [...read("pantry", "componentItems"), ...read("punch", "variants")];
      const counted = parts.map((part) => [readText(part, "id"), readNumber(part, "stock")]);
      const whole = ["beer", "cola"].map((id) => [id, readNumber(account.get("inventory", id) ?? {}, "stock")]);
      return Object.fromEntries([...counted, ...whole]) as Record<Good, number>;
    });
    for (const good of Object.keys(STOCK) as Good[]) {
      // Two mojitos and a round, for example, use 2 × 62.5 + 155 = 280 ml of rum, which leaves
      // 499,720.
      const used = drunk.reduce((sum, { drink, quantity }) => sum + (DRINKS[drink]?.[good] ?? 0) * quantity, 0);
      // Thirds of a lime can't be stored exactly, so the amounts only have to agree to about two
      // decimals.
      expect(left[good], `${good} after ${count + 1} deeds`).toBeCloseTo(STOCK[good] - used, 2);
    }
  }
  await database.close();
});
