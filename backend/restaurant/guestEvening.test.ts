// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { TableVisit } from "../../src/catalog/storefront/restaurantTable/tableVisit";
import { sum } from "../../src/core/rules/rounding";
import type { RestaurantAccount } from "../../src/restaurant/account/restaurantAccount";
import type { TableSessionContext } from "../../src/restaurant/guest/tableSession";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantAccountFunctions } from "../functions/restaurantAccounts";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { restaurantShiftFunctions } from "../functions/restaurantShifts";
import { restaurantTableFunctions } from "../functions/restaurantTables";
import { readNumber, readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { ORDERS } from "./restaurantOrders";
import { TABLE_COLLECTION } from "./tables";

/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted as well.
 * `connect` replaces `send` later.
 */
const line = vi.hoisted(() => ({ send: async (_name: string, _request: PlainRecord): Promise<unknown> => undefined }));
// Whatever function the guest's code calls becomes a request by that name. `line.send` is looked
// up at each call, so clients made before `connect` use the new one, too.
vi.mock("../../src/core/backend/buyersClient", () => ({
  buyersClient: new Proxy({}, { get: (_, name) => (request: PlainRecord) => line.send(String(name), request) }),
}));

const functions = {
  ...restaurantTableFunctions,
  ...restaurantOrderFunctions,
  ...restaurantAccountFunctions,
  ...restaurantShiftFunctions,
};

type Dishes = { productId: string; quantity: number }[];

interface Guest {
  id: string;
  visit: TableVisit;
  dishes: Dishes;
  /** What the restaurant has recorded for this guest, whether or not the guest knows. */
  noted: Dishes;
  /**
   * The round that the guest has confirmed and not yet read as sent. Null while they are still
   * choosing.
   */
  ready: TableSessionContext | null;
}

const products = ["soup", "beer", "cake"];
const place = { ownerUid: "ana", storeId: "s1" };

async function openRestaurant(): Promise<Database> {
  const database = await Database.open();
  await database.change((draft) => {
    const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
    account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true } });
    // The stock is far more than an evening needs, so no order fails for lack of it.
    for (const id of products) account.set("inventory", id, { storeId: "s1", name: id, price: 1_000, stock: 900 });
    root.set("public_catalogs", "fogon", place);
    root.set(TABLE_COLLECTION, "t1", { ...place, tableCode: "1", accessKey: "printed" });
  });
  return database;
}

/** Seats a guest with a phone of their own. */
async function sitDown(): Promise<Guest> {
  // Each guest needs an empty storage and a fresh copy of the modules, or they would share what
  // the phone of the guest before remembers. That is why the import below comes after both steps.
  localStorage.clear();
  vi.resetModules();
  const { openTableVisit } = await import("../../src/catalog/storefront/restaurantTable/tableVisit");
  const visit = await openTableVisit({ catalogId: "fogon", tableCode: "1", printedKey: "printed" });
  // Opening the visit stores the guest's id on the phone. `connect` compares it with the
  // participantId of requests.
  const [id = ""] = Object.values({ ...localStorage }) as string[];
  return { id, visit, dishes: [], noted: [], ready: null };
}

/** Returns random numbers, which are the same for the same seed. */
function beginEvening(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    // The state stays below the divisor, so results run from 0 to limit - 1. Seed 1 gives
    // 1,103,527,590 first, a fraction of about 0.514, so pick(100) returns 51.
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * limit);
  };
}

const addDishes = (counted: Map<string, number>, dishes: Dishes) => {
  for (const { productId, quantity } of dishes) counted.set(productId, (counted.get(productId) ?? 0) + quantity);
};

/** Connects the guests to the cloud, and loses some of the requests and some of the answers. */
function connect(database: Database, guests: readonly Guest[], pick: (limit: number) => number) {
  // The test changes this object while requests run. At 0 nothing gets lost, since no pick is
  // below 0.
  const state = { lossPercent: 0 };
  const loseSome = () => {
    if (pick(100) < state.lossPercent) throw Object.assign(new Error("lost"), { code: "functions/unavailable" });
  };
  line.send = async (name, request) => {
    // A loss here means that the backend never hears of the request. A loss after the call means
    // that it has acted and the guest doesn't know. At 20 percent, about 64 of 100 calls pass
    // both.
    loseSome();
    const answer = await callFrom("", { database, functions }, name, request);
    const guest = guests.find(({ id }) => id === request.participantId);
    // This has to come before the second loss, because the choice is recorded even if its answer
    // never arrives.
    if (guest && name.endsWith("FinalizeSelection")) guest.noted = request.items as Dishes;
    loseSome();
    return answer;
  };
  return state;
}

test.each([1, 2, 3])(
  "whatever gets lost, the kitchen has what guests read as sent, once (evening %i)",
  async (seed) => {
    const database = await openRestaurant();
    const pick = beginEvening(seed);
    const guests: Guest[] = [];
    // The guests are connected before they sit down, since opening a visit already needs the
    // backend. The array is filled afterwards and read at each request.
    const connection = connect(database, guests, pick);
    for (let count = 0; count < 3; count++) guests.push(await sitDown());

    const sent = new Map<string, number>();
    const readAsSent = (guest: Guest) => {
      // What was recorded counts, not what the guest chose last. If the answer to two soups is
      // lost, and then the request for a beer, the kitchen gets two soups.
      addDishes(sent, guest.noted);
      Object.assign(guest, { ready: null, dishes: [], noted: [] });
      guest.visit.startNewRound();
    };
    const choose = async (guest: Guest) => {
      // A guest who got no answer presses again, or changes their mind first.
      const isNew = guest.dishes.length === 0 || pick(3) === 0;
      if (isNew) guest.dishes = [{ productId: products[pick(3)] ?? "soup", quantity: 1 + pick(4) }];
      const items = guest.dishes.map((dish) => ({ ...dish, variantId: "", addonIds: [], sharedItem: false }));
      // An error that says the choice was already sent proves that an earlier request arrived, so
      // it counts as sent. After other errors the guest has no confirmed round and chooses again.
      guest.ready = await guest.visit.finalize({ billingMode: "shared", guestName: "", items }).catch((error) => {
        if (String(error.message).includes("ya se envió")) readAsSent(guest);
        return null;
      });
      if (guest.ready?.orderId) readAsSent(guest);
    };
    const look = async (guest: Guest, round: TableSessionContext) => {
      const news = await guest.visit.refresh(round);
      // If the guest isn't ready, the choice was withdrawn and the answer to that got lost.
      guest.ready = news.isReady ? news : null;
      if (news.orderId) readAsSent(guest);
    };
    const goOn = async (guest: Guest, round: TableSessionContext) => {
      // Half of the picks send the order, three of eight look at the round again, and one of eight
      // withdraws the choice.
      const step = pick(8);
      if (step > 3) {
        await guest.visit.createOrder(round);
        // This runs only once the answer has arrived. If `createOrder` fails, the guest keeps the
        // round and may try again or look later.
        readAsSent(guest);
      } else if (step > 0) {
        await look(guest, round);
      } else {
        await guest.visit.withdraw(round);
        Object.assign(guest, { ready: null, noted: [] });
      }
    };

    connection.lossPercent = 20;
    for (let turn = 0; turn < 150; turn++) {
      const guest = guests[pick(guests.length)] as Guest;
      // Failures in `goOn` are expected and dropped, as the guest's state still says what to do
      // next. `choose` handles those of its own request.
      await (guest.ready ? goOn(guest, guest.ready).catch(() => {}) : choose(guest));
    }
    // From here on nothing gets lost, so guests can learn how their last requests ended before the
    // sums are compared.
    connection.lossPercent = 0;
    // All guests order once more, and read that it was sent.
    for (const guest of guests) {
      if (guest.ready) await look(guest, guest.ready);
      // A choice can turn out to be already sent, which leaves the guest without a confirmed
      // round, so they choose until they have one.
      while (!guest.ready) await choose(guest);
    }
    const [first] = guests;
    // One guest orders for the whole table. The others, and this guest too, learn of it by
    // looking.
    if (first?.ready) await first.visit.createOrder(first.ready);
    for (const guest of guests) if (guest.ready) await look(guest, guest.ready);
    expect(guests.map(({ ready }) => ready)).toEqual([null, null, null]);

    const orders = await database.change((draft) =>
      new PlainDocuments(draft, accountDataPath("ana")).find(ORDERS, { storeId: "s1" }),
    );
    const cooked = new Map<string, number>();
    for (const [, order] of orders) {
      const dishes = readRecords(order, "items");
      addDishes(
        cooked,
        dishes.map((dish) => ({ productId: readText(dish, "productId"), quantity: readNumber(dish, "quantity") })),
      );
    }
    // Without this, an evening in which nothing was ordered would pass, as both sums would be
    // empty.
    expect(orders.length).toBeGreaterThan(5);
    // More in the kitchen would mean that a repeated request was cooked twice, and less that
    // guests read as sent what never arrived.
    expect(Object.fromEntries(cooked)).toEqual(Object.fromEntries(sent));
    await database.close();
  },
);

test.each([1, 2, 3])(
  "whoever pays first, or is served first, a table's guests pay all that they ordered and leave it free (evening %i)",
  async (seed) => {
    const database = await openRestaurant();
    const pick = beginEvening(seed);
    connect(database, [], pick);
    let actions = 0;
    const askAsStaff = (name: string, request: PlainRecord = {}) => {
      const staff = { database, functions, caller: { uid: "ana", provider: "google.com" } } as const;
      // Each call gets fresh ids, or it could pass for a repetition of the one before. The first
      // one has "action-1" for both.
      const ids = { actionId: `action-${++actions}`, idempotencyKey: `action-${actions}` };
      return callFrom("", staff, name, { ...place, ...ids, ...request });
    };
    const listOrders = (wanted: PlainRecord) =>
      database.change((draft) =>
        new PlainDocuments(draft, accountDataPath("ana"))
          .find(ORDERS, { storeId: "s1", ...wanted })
          .map(([id, order]): PlainRecord => ({ ...order, id })),
      );
    /** Reads the account of those who sit there now. Its checks are always the whole account. */
    const readAccount = async (restaurantAccountId: string): Promise<RestaurantAccount> => {
      const orders = await listOrders({ restaurantAccountId });
      const account = orders[0]?.account as RestaurantAccount;
      const ordered = sum(orders.map(({ total }) => Number(total)));
      expect(sum(account.checks.map(({ subtotal }) => subtotal))).toBe(ordered);
      // What the checks still ask for has to match the orders less the payments, however the
      // dishes are split.
      expect(sum(account.checks.map(({ balanceDue }) => Number(balanceDue)))).toBe(ordered - account.paidAmount);
      return account;
    };

    // The shift opens without cash, so that what it expects at the end equals what was sold.
    await askAsStaff("restaurantShiftOpen", { openingCash: 0 });
    const lastGuests: TableVisit[] = [];
    for (let group = 1; group <= 4; group++) {
      // Two or three guests come, and about one in four gives no name.
      const names = ["Ana", "Leo", "Eva"].slice(0, 2 + pick(2)).map((name) => (pick(4) ? name : ""));
      const visits: TableVisit[] = [];
      while (visits.length < names.length) visits.push((await sitDown()).visit);
      const orderIds: string[] = [];
      for (let round = 1; round <= 2; round++) {
        const sessions: TableSessionContext[] = [];
        for (const [place, visit] of visits.entries()) {
          const guestName = names[place] ?? "";
          const cake = { productId: "cake", quantity: 1 + pick(2), variantId: "", addonIds: [], sharedItem: true };
          const items = [{ ...cake, productId: "soup", sharedItem: false }, ...(place ? [] : [cake])];
          // Everybody orders soup for themselves, and the first guest adds cake to share. Those
          // without a name go on the common check.
          sessions.push(await visit.finalize({ billingMode: guestName ? "separate" : "shared", guestName, items }));
        }
        // The last guest sends the round for the whole table, after the others have confirmed
        // theirs.
        const { orderId = "" } = (await visits.at(-1)?.createOrder(sessions.at(-1) as TableSessionContext)) ?? {};
        orderIds.push(orderId);
        for (const visit of visits) visit.startNewRound();
      }
      // The first order's id is also the id of the account that both rounds share.
      const [accountId = ""] = orderIds;
      const { checks } = await readAccount(accountId);
      // Nobody sits at a check that nobody wanted, and so it asks for nothing.
      const owing = checks.filter(({ balanceDue }) => balanceDue).map(({ label }) => label);
      // If all guests gave a name, the shared cake has to be on their own checks, so the common
      // one owes nothing and isn't listed.
      expect(owing.sort()).toEqual([...new Set(names.map((name) => name || "Cuenta común"))].sort());

      // These are functions, so nothing happens until the loop below picks them. The steps of one
      // order stay in sequence, but orders and payments mix freely. The amounts stay right because
      // nobody orders any more.
      const deeds = [
        ...orderIds.map((orderId) => async () => {
          for (const nextStatus of ["preparing", "ready", "served"]) {
            await askAsStaff("restaurantOrderUpdateStatus", { orderId, nextStatus });
          }
        }),
        ...checks
          .filter(({ balanceDue }) => balanceDue)
          .map(({ id: checkId, balanceDue }) => () => {
            const breakdown = [{ method: "cash", amount: balanceDue }];
            return askAsStaff("restaurantAccountRecordPayment", { orderId: accountId, checkId, breakdown });
          }),
      ];
      while (deeds.length > 0) {
        await deeds.splice(pick(deeds.length), 1)[0]?.();
        await readAccount(accountId);
      }
      // Once everything is served and paid, no order may stay open, and the next group needs the
      // table free.
      expect(await listOrders({ restaurantOpen: true })).toEqual([]);
      const tables = readRecords(await askAsStaff("restaurantStaffListTables"), "tables");
      expect(tables).toMatchObject([{ operationalStatus: "free" }]);
      lastGuests.push(...visits);
    }

    // Those who have left order nothing from home.
    const items = [{ productId: "beer", quantity: 1, variantId: "", addonIds: [], sharedItem: false }];
    // These guests still hold their old visits, which must not reach the table after its account
    // is settled.
    for (const visit of lastGuests) {
      const choice = { billingMode: "shared", guestName: "", items } as const;
      await expect(visit.finalize(choice)).rejects.toThrow("Tu visita a esta mesa terminó.");
    }
    const { shift } = (await askAsStaff("restaurantShiftGetCurrent")) as { shift: PlainRecord };
    const { expectedCash: countedCash, revision: expectedRevision } = shift;
    const closed = await askAsStaff("restaurantShiftClose", { countedCash, expectedRevision });
    const sold = sum((await listOrders({})).map(({ total }) => Number(total)));
    // Each check was paid in cash, so the drawer must expect the total of the orders of all four
    // groups.
    expect(closed.shift).toMatchObject({ status: "closed", expectedCash: sold });
    await database.close();
  },
);
