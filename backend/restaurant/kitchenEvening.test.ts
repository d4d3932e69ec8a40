/*
 * Plays two seeded evenings in which cooks, waiters and a chief work from lists that may be out of
 * date and sometimes send a request twice at once. Each device picks an order from the list it
 * read last and tries something with it, and the server may accept or refuse. The test notes who
 * started which dish and which tickets were printed. After 150 steps the kitchen finishes what is
 * open. Then each dish of an open order must have exactly one cook, no ticket may be printed
 * twice, and the stock must match the orders that weren't cancelled.
 */
import { afterAll, expect, test } from "vitest";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { restaurantOrderFunctions as functions } from "../functions/restaurantOrders";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { findRestaurant, type Restaurant } from "./openRestaurant";
import { addRestaurantOrder } from "./restaurantOrders";

/**
 * Both evenings share this database, so each has to clear the orders and refill the stock before
 * it begins.
 */
const database = await Database.open();
afterAll(() => database.close());

const DISHES = ["soup", "fish", "juice", "lunch"];
/** What a lunch is served with. All of it is counted by itself. */
const LUNCH: Partial<Record<string, number>> = { lunch: 1, soup: 1, juice: 2 };
const STATIONS = ["kitchen", "bar"];
const STOCK = 5_000;
const place = { ownerUid: "ana", storeId: "s1" };

/**
 * Runs the work in one database change, with the restaurant as it is stored at that moment and not
 * as a device remembers it.
 */
const inRestaurant = <Result>(work: (restaurant: Restaurant) => Result): Promise<Result> =>
  database.change(
    asInCloud((draft) => {
      const restaurant = findRestaurant(draft, place);
      if (!restaurant) throw new Error("It is no restaurant.");
      return work(restaurant);
    }),
  );

const kitchenOf = (line: PlainRecord) => line.kitchen as PlainRecord;
/**
 * The document's id is put in last, so it wins over a field of that name in the order.
 */
const readOrders = () =>
  inRestaurant(({ account }) =>
    account.find("orders", { storeId: "s1" }).map(([id, order]) => ({ ...order, id }) as PlainRecord),
  );

test.each([1, 2])(
  "evening %i: two cooks, two waiters and a chief with old lists and lost answers cook each dish once",
  async (seed) => {
    const chance = new SeededChoice(seed);
    const pick = <Choice>(choices: readonly Choice[]) => chance.of(choices);
    await database.change((draft) => {
      const account = new PlainDocuments(draft, accountDataPath("ana"));
      // Orders left from the evening before would be counted as served, though the stock is filled
      // up again below.
      for (const [id] of account.find("orders", { storeId: "s1" })) account.delete("orders", id);
      const display = { advancedOperationsReady: true, advancedOperationsEnabled: true };
      const productKitchenRoutes = [{ productId: "juice", stationId: "bar" }];
      // The store gets its combo from LUNCH, the same numbers with which the stock is checked at
      // the end: one soup and two juices.
      const comboItems = ["soup", "juice"].map((productId) => ({ productId, quantity: LUNCH[productId] }));
      const productGastronomyProfiles = [{ productId: "lunch", comboItems }];
      account.set("stores", "s1", {
        businessType: "restaurant",
        restaurant: { enabled: true, ...display, productKitchenRoutes, productGastronomyProfiles },
      });
      for (const id of DISHES) account.set("inventory", id, { storeId: "s1", name: id, stock: STOCK });
      // The names of the devices serve as profile ids, so ask can send a device's name as its
      // profileId.
      for (const id of ["cook", "otherCook", "waiter", "otherWaiter", "chief"]) {
        account.set("profiles", id, { storeId: "s1", role: "master", name: id });
      }
    });

    /** The orders that each device has read last. */
    const lists = new Map<string, PlainRecord[]>();
    /**
     * Who is cooking which dish, and which tickets came out of a printer. An order that is reopened is cooked again.
     */
    const cookedBy = new Map<string, Set<string>>();
    // One entry for each accepted first ticket, made of the order, the time it was reopened and
    // the station.
    const printed: string[] = [];
    let actions = 0;

    /**
     * Returns undefined if the request was refused. A device whose answer was lost asks again, and another device may
     * be quicker.
     */
    const ask = async (profileId: string, name: string, request: object): Promise<PlainRecord | undefined> => {
      // Built once for both calls, so a repeated request has the same actionId, while the next
      // request gets a new number. The seed keeps the ids of the two evenings apart.
      const asked = { ...place, profileId, actionId: `action-${seed}-${actions++}`, ...request };
      const call = () =>
        callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, asked);
      // In about one of three requests both calls run at the same time. allSettled waits for both,
      // so a refusal of one doesn't hide how the other ended.
      const answers = await Promise.allSettled(pick([false, false, true]) ? [call(), call()] : [call()]);
      for (const answer of answers) {
        if (answer.status === "fulfilled") continue;
        expect(answer.reason).toBeInstanceOf(ServiceError);
        // Old lists and quicker colleagues explain these three refusals. Any other status means
        // that the request itself was wrong, and fails the test.
        expect(["ABORTED", "FAILED_PRECONDITION", "NOT_FOUND"]).toContain(answer.reason.status);
      }
      // The device hears just the last answer, as if the first had been lost. If the second call
      // is refused, this returns undefined even where the first succeeded.
      const last = answers.at(-1);
      return last?.status === "fulfilled" ? last.value : undefined;
    };
    const refresh = async (device: string) => {
      const answer = await ask(device, "restaurantOperationsList", {});
      lists.set(device, readRecords(answer ?? {}, "orders"));
    };
    // Names an order together with the time it was last reopened. Reopening changes the key, so
    // dishes cooked and tickets printed before don't count against those that come after.
    const lifeOf = async (orderId: unknown) => {
      const order = (await readOrders()).find(({ id }) => id === orderId) ?? {};
      return `${orderId} ${readText(order, "reopenedAt")}`;
    };
    const noteCooked = async (cook: string, orderId: unknown, lineIndexes: readonly unknown[]) => {
      const life = await lifeOf(orderId);
      for (const lineIndex of lineIndexes) {
        const dish = `${life} ${lineIndex}`;
        // A set of cooks, so a cook who starts the same dish twice still counts once, while a
        // second cook makes its size 2.
        cookedBy.set(dish, (cookedBy.get(dish) ?? new Set()).add(cook));
      }
    };

    const startTicket = async (cook: string, request: { orderId: unknown } & PlainRecord) => {
      const started = await ask(cook, "restaurantOrderUpdateTicket", { ...request, action: "start" });
      // Notes the lines that the server names in its answer and not those asked for, as some may
      // not have suited the action. A refused start notes nothing.
      const indexes = readRecords(started ?? {}, "items").map(({ lineIndex }) => lineIndex);
      await noteCooked(cook, request.orderId, indexes);
    };

    const takeOrder = () => {
      const lines = [pick(DISHES), pick(DISHES)].map((id) => ({
        productId: id,
        name: id,
        price: 9_000,
        quantity: pick([1, 2, 3]),
      }));
      return inRestaurant((restaurant) =>
        addRestaurantOrder(restaurant, { lines, details: { restaurantSource: "table" } }),
      );
    };

    const cook = async (device: string, order: PlainRecord) => {
      const { id: orderId } = order;
      const lines = readRecords(order, "items");
      // The revisions are those of the device's list. If a line has changed since, the server can
      // tell by them that the cook decided on old knowledge.
      const revisions = lines.map((line) => ({ lineIndex: line.lineIndex, revision: kitchenOf(line).revision }));
      const { lineIndex, revision: expectedRevision } = pick(revisions);
      const seen = { orderId, lineIndex, expectedRevision };
      const stationId = pick(STATIONS);
      const deeds = [
        async () => {
          const started = await ask(device, "restaurantOrderUpdateLine", { ...seen, action: "start" });
          if (started) await noteCooked(device, orderId, [lineIndex]);
        },
        () => startTicket(device, { orderId, stationId, expectedRevisions: revisions }),
        () => ask(device, "restaurantOrderUpdateTicket", { orderId, stationId, action: "ready" }),
        () => ask(device, "restaurantOrderUpdateLine", { ...seen, action: "missing", missingReason: "Se acabó" }),
        async () => {
          const registered = await ask(device, "restaurantOrderRegisterPrint", {
            orderId,
            stationId,
            printType: "initial",
          });
          // However many calls ask made, an accepted request is noted once. Two equal entries
          // therefore mean that two separate requests to print the same first ticket were
          // accepted.
          if (registered) printed.push(`${await lifeOf(orderId)} ${stationId}`);
        },
        () =>
          ask(device, "restaurantOrderUpdateStatus", {
            orderId,
            nextStatus: "ready",
            expectedStatus: order.restaurantStatus,
          }),
      ];
      await pick(deeds)();
    };
    const wait = async (device: string, order: PlainRecord) => {
      const { id: orderId } = order;
      const { lineId } = pick(readRecords(order, "items"));
      await pick([
        takeOrder,
        () => ask(device, "restaurantOrderUpdateStatus", { orderId, nextStatus: "served" }),
        () =>
          ask(device, "restaurantStaffCorrectOrder", { orderId, lineId, quantity: pick([0, 1, 2]), reason: "Cambio" }),
      ])();
    };
    // Turns the status around as the chief's list shows it: a cancelled order is reopened and any
    // other is cancelled. expectedStatus tells the server what that decision was based on.
    const decide = (device: string, { id: orderId, restaurantStatus }: PlainRecord) =>
      ask(device, "restaurantOrderUpdateStatus", {
        orderId,
        expectedStatus: restaurantStatus,
        reason: "Cambio de planes",
        nextStatus: restaurantStatus === "canceled" ? "received" : "canceled",
      });

    const work = { cook, otherCook: cook, waiter: wait, otherWaiter: wait, chief: decide };
    for (let order = 0; order < 6; order++) await takeOrder();
    for (let step = 0; step < 150; step++) {
      // The cooks are named twice and so get four of seven steps, which makes it likely that both
      // want the same dish.
      const device = pick(["cook", "cook", "otherCook", "otherCook", "waiter", "otherWaiter", "chief"] as const);
      // A device reads its list before its first deed, and later in about one of three steps. In
      // between it acts on what may have changed.
      if (!lists.has(device) || pick([true, false, false])) await refresh(device);
      const list = lists.get(device) ?? [];
      if (list.length > 0) await work[device](device, pick(list));
    }

    // The kitchen finishes what is open, and removes the dishes that it doesn't have.
    for (const order of await readOrders()) {
      if (order.restaurantOpen !== true) continue;
      const { id: orderId } = order;
      for (const line of readRecords(order, "items")) {
        if (kitchenOf(line).status !== "missing") continue;
        const { lineId } = line;
        // Goes before the ticket is finished, so that a dish that can't be had is off the order
        // when the rest is served.
        await ask("waiter", "restaurantStaffCorrectOrder", { orderId, lineId, quantity: 0, reason: "No hay" });
      }
      // Without a station and revisions the ticket stands for all lines of the order, whatever
      // changed since they were read. Where nothing is left to start, the refusal is accepted by
      // ask.
      await startTicket("cook", { orderId });
      await ask("cook", "restaurantOrderUpdateTicket", { orderId, action: "ready" });
      for (const nextStatus of ["ready", "served"])
        await ask("waiter", "restaurantOrderUpdateStatus", { orderId, nextStatus });
    }

    const orders = await readOrders();
    const open = orders.filter(({ restaurantOpen }) => restaurantOpen === true);
    // Without an open order the checks that follow would pass without having checked anything.
    expect(open.length).toBeGreaterThan(0);
    expect(open.filter(({ restaurantStatus }) => restaurantStatus !== "served")).toEqual([]);
    // An order that wasn't reopened has no such time. The empty default gives the same key as
    // lifeOf.
    for (const { id, reopenedAt = "", items } of open) {
      for (const { lineIndex } of readRecords({ items }, "items")) {
        // A dish that nobody was noted for gives undefined and fails just as one with two cooks
        // does.
        expect(cookedBy.get(`${id} ${reopenedAt} ${lineIndex}`)?.size, `${id} ${lineIndex}`).toBe(1);
      }
    }
    // Looks at all notes, and so also at cancelled orders and at what was cooked before an order
    // was reopened.
    expect([...cookedBy.values()].filter(({ size }) => size > 1)).toEqual([]);
    expect(printed).toHaveLength(new Set(printed).size);
    // Cancelled orders are left out: what they took must be back in stock.
    const served = orders
      .filter(({ restaurantStatus }) => restaurantStatus !== "canceled")
      .flatMap((order) => readRecords(order, "items"));
    const left = await inRestaurant(({ account }) => DISHES.map((id) => account.get("inventory", id)?.stock));
    const countIn = (dish: unknown, id: string) => (dish === "lunch" ? (LUNCH[id] ?? 0) : Number(dish === id));
    // Two lunches and three juices take 2 × 2 + 3 = 7 juices, two soups and two lunches, so 4,993
    // juices must be left.
    const eaten = DISHES.map((id) =>
      served.reduce((sum, { productId, quantity }) => sum + Number(quantity) * countIn(productId, id), 0),
    );
    expect(left).toEqual(eaten.map((count) => STOCK - count));
  },
);
