/*
 * Plays a random but repeatable evening against an in-process database and checks the restaurant's
 * functions with it. playEvening fills a fresh store, then draws deeds from the seed; a deed calls
 * the functions by name and writes what was accepted into plain notes. After each turn compareAll
 * reads the records back, compares them with the notes and renews the list of accounts from which
 * the next deeds choose. The first difference ends the evening, and the story of requests is
 * returned with it. Without one, closeRestaurant serves and collects the rest, and checks open
 * orders, points and reports.
 */
import { SeededChoice } from "../../../../src/core/runtime/testing/seededChoice";
import {
  RESTAURANT_SPLIT_STRATEGIES,
  type RestaurantAccount,
} from "../../../../src/restaurant/account/restaurantAccount";
import { Database } from "../../../database";
import { ServiceError } from "../../../errors";
import type { PlainRecord } from "../../../firestore/values";
import { restaurantAccountingFunctions } from "../../../functions/restaurantAccounting";
import { restaurantAccountFunctions } from "../../../functions/restaurantAccounts";
import { restaurantOrderFunctions } from "../../../functions/restaurantOrders";
import { restaurantReportFunctions } from "../../../functions/restaurantReports";
import { restaurantShiftFunctions } from "../../../functions/restaurantShifts";
import { restaurantTableFunctions } from "../../../functions/restaurantTables";
import { readNumber, readRecords, readText } from "../../../plainData";
import { accountDataPath, PlainDocuments } from "../../../plainDocuments";
import { toStoreKey } from "../../../storePlace";
import { callFrom } from "../../../testing/callFrom";
import { TABLE_COLLECTION } from "../../tables";
import { POINTS_TABLE } from "../loyaltyPoints";
import {
  compareReports,
  compareWithNotes,
  type Dish,
  type EveningNotes,
  type EveningReports,
  getCost,
  getKept,
  menu,
  POINT_VALUE,
  prices,
  STOCK,
  total,
} from "./eveningNotes";

/**
 * Calls are made by name, so the groups are merged into one table. Of two functions with the same
 * name, the later group's would win.
 */
const functions = {
  ...restaurantAccountingFunctions,
  ...restaurantAccountFunctions,
  ...restaurantOrderFunctions,
  ...restaurantReportFunctions,
  ...restaurantShiftFunctions,
  ...restaurantTableFunctions,
};
/**
 * The same owner and store are used for the seeded records, the catalog, the tables and the
 * requests of the staff, so that they all meet in one store.
 */
const place = { ownerUid: "ana", storeId: "s1" };
const customers = ["eva", "leo"];
/**
 * Orders are placed at the first four tables. Tables 5 and 6 get guests through moveGuests, so
 * there is usually somewhere free to move to.
 */
const tableIds = ["1", "2", "3", "4", "5", "6"];
/**
 * What each customer has at the start. The check in closeRestaurant counts from this number.
 */
const POINTS = 700;

/**
 * Writes the least that the functions need to work: the store, its dishes, the customers with
 * their points, the catalog and the tables. It is one change, so the evening begins with all of it
 * in place.
 */
async function openRestaurant(): Promise<Database> {
  const database = await Database.open();
  await database.change((draft) => {
    // Two views of the same draft: one below the owner's own data, the other at the root, where
    // the catalog and the tables are.
    const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
    // One point for 1,000 spent is repeated in closeRestaurant, which divides by 1,000. Change
    // both together. The minimum of 10 is also the least that the redeem deed asks for.
    const loyalty = {
      enabled: true,
      earnPoints: 1,
      earnSpendUnit: 1_000,
      pointValue: POINT_VALUE,
      minimumRedemptionPoints: 10,
    };
    account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true, loyalty } });
    for (const dish of menu) {
      // Price, cost and stock come from the notes' own constants, so that the expected sums and
      // the records start from the same numbers.
      account.set("inventory", dish, {
        storeId: "s1",
        name: dish,
        price: prices[dish],
        cost: getCost(dish),
        stock: STOCK,
      });
    }
    for (const id of customers) {
      account.set("customers", id, { storeId: "s1", name: id });
      // The points are in a table of their own, by store and customer, and not in the customer's
      // record.
      draft.set(POINTS_TABLE, `${toStoreKey(place)}/${id}`, { availablePoints: POINTS, movements: [] });
    }
    root.set("public_catalogs", "fogon", place);
    // guestsOrder builds the same access key from the table's code, as if it were read from the
    // printed sign.
    for (const id of tableIds) root.set(TABLE_COLLECTION, id, { ...place, tableCode: id, accessKey: `printed-${id}` });
  });
  return database;
}

/**
 * Plays an evening at random in a restaurant with six tables. What was ordered, paid and given back is noted, and after
 * each deed the cloud's records have to say the same. Returns what they don't, and how it came to that: nothing, if all
 * is well.
 */
export async function playEvening(seed: number, deedCount = 45): Promise<string[]> {
  const database = await openRestaurant();
  // The deeds and their details are drawn from this one sequence. An additional draw anywhere
  // shifts those after it, so a seed then tells another story.
  const choice = new SeededChoice(seed);
  const roll = (count: number) => choice.number(count);
  // Gives nothing for an empty list, as at the start when there are no orders or accounts yet. The
  // deeds then return early or send a request that can be refused.
  const pick = <Item>(items: readonly Item[]) => (items.length > 0 ? choice.of(items) : undefined);
  const notes: EveningNotes = { orders: [], payments: [], waivers: [] };
  const { orders, payments, waivers } = notes;
  const story: string[] = [];
  // The accounts as compareAll last read them. A deed that runs beside another one may therefore
  // ask with an outdated balance, as a real till would.
  let accounts: RestaurantAccount[] = [];
  let keyCount = 0;
  // Counted and not random, so that keys don't make one run differ from the next.
  const newKey = () => `key-${keyCount++}`;

  // Sends one request as the store's owner and throws if it is refused. The request is spread
  // last, so keys given by tryTo replace the fresh one, and a repeated request keeps its key.
  const ask = (name: string, request: PlainRecord) => {
    const staff = { database, functions, caller: { uid: "ana", provider: "google.com" } } as const;
    const key = newKey();
    return callFrom("", staff, name, { ...place, idempotencyKey: key, actionId: key, ...request });
  };
  /**
   * Asks once, or twice with the same key, as after a lost answer. Returns nothing if it is refused: others may have
   * been quicker.
   */
  const tryTo = async (name: string, request: PlainRecord): Promise<PlainRecord | undefined> => {
    // Told before the answer is known, so that a request that fails in an unexpected way is in the
    // story too.
    story.push(`${name} ${JSON.stringify(request)}`);
    const key = newKey();
    const keyed = { idempotencyKey: key, actionId: key, ...request };
    // Both requests are awaited, even if one is refused, so that none is still at work when the
    // records are compared.
    const answers = await Promise.allSettled([...Array(1 + roll(2))].map(() => ask(name, keyed)));
    // One accepted answer is enough, and it is returned once, so the deed is noted once even if it
    // was sent twice. A ServiceError counts as a refusal. Another error met before an accepted
    // answer ends the evening.
    for (const answer of answers) {
      if (answer.status === "fulfilled") return answer.value;
      if (!(answer.reason instanceof ServiceError)) throw answer.reason;
    }
    story.push("  refused");
    return undefined;
  };
  // The id is spread last, so the document's own id wins over a field of that name.
  const list = (collection: string) =>
    database.change((draft) =>
      new PlainDocuments(draft, accountDataPath("ana"))
        .find(collection, { storeId: "s1" })
        .map(([id, record]): PlainRecord & { id: string } => ({ ...record, id })),
    );
  // Requests name an order, while the accounts are known by their own id. This relies on an
  // account having the id of one of its orders, and gives an empty text if no noted order has it.
  const findOrderId = (accountId: string | undefined) => orders.find(({ id }) => id === accountId)?.id ?? "";

  // Takes the lines from the stored order, because the ids that correct needs are given there.
  // From then on the notes change by deeds alone. It adds an order without looking for a former
  // one, so call it once for each.
  async function noteOrder(orderId: string): Promise<void> {
    const order = (await list("orders")).find(({ id }) => id === orderId) ?? {};
    const lines = readRecords(order, "items").map(
      (item) =>
        [
          readText(item, "lineId"),
          { dish: readText(item, "productId") as Dish, quantity: readNumber(item, "quantity") },
        ] as const,
    );
    orders.push({ id: orderId, lines: new Map(lines), isVoid: false });
  }

  // Each deed draws its details, sends the request and changes the notes after it was accepted.
  // Deeds that change neither dishes nor money, such as serve, divide and link, leave the notes
  // alone: the sums have to stay the same through them.
  const deeds = {
    async order() {
      const dishes = [pick(menu), ...(roll(3) ? [] : [pick(menu)])];
      // The second dish, drawn one time in three, can be the same as the first. The set then makes
      // one item of them.
      const items = [...new Set(dishes)].map((productId) => ({
        productId,
        quantity: 1 + roll(3),
        seatLabel: pick(["", "1", "2"]),
      }));
      const order = await tryTo("restaurantStaffCreateOrder", {
        tableId: pick(tableIds.slice(0, 4)),
        guestCount: 2,
        items,
      });
      if (order) await noteOrder(readText(order, "orderId"));
    },
    /** One or two guests choose on their own phones. */
    async guestsOrder() {
      const tableCode = pick(tableIds.slice(0, 4));
      const names = ["Ana", "Leo"].slice(0, 1 + roll(2));
      // Guests have no signed-in caller, unlike the staff in ask. What lets them in is the access
      // key of their table.
      const call = (name: string, request: PlainRecord) =>
        callFrom(`10.0.0.${tableCode}`, { database, functions }, name, { catalogId: "fogon", tableCode, ...request });
      story.push(`${names} choose at ${tableCode}`);
      try {
        const phones: PlainRecord[] = [];
        // The printed key is exchanged for a session key, which the phone uses from then on. All
        // phones join before the first one chooses, so that the round has all its guests.
        for (const participantId of names) {
          const opened = await call("restaurantTableExchangeAccess", {
            participantId,
            tableAccessKey: `printed-${tableCode}`,
          });
          const phone = { participantId, tableAccessKey: opened.sessionAccessKey };
          await call("restaurantTableJoinSession", phone);
          phones.push(phone);
        }
        // Keeps the answer to the last guest's choice, whose session and round are then sent by
        // all phones.
        let round: PlainRecord = {};
        for (const phone of phones) {
          const items = [{ productId: pick(menu), quantity: 1, sharedItem: roll(3) === 0 }];
          const chosen = { billingMode: pick(["separate", "shared"]), guestName: phone.participantId, items };
          round = await call("restaurantTableFinalizeSelection", { ...phone, ...chosen, idempotencyKey: newKey() });
        }
        const { tableSessionId, roundId } = round;
        // All phones send the same round at once. One order is noted for it, so a second one in
        // the records would show up as a difference in the number of orders.
        const sent = phones.map((phone) => call("restaurantTableCreateOrder", { ...phone, tableSessionId, roundId }));
        const [order] = await Promise.all(sent);
        await noteOrder(readText(order ?? {}, "orderId"));
      } catch (error) {
        // A refusal is part of the evening, for instance when the table changed meanwhile. Any
        // other error is thrown on.
        if (!(error instanceof ServiceError)) throw error;
        story.push(`  refused: ${error.message}`);
      }
    },
    async correct() {
      const order = pick(orders);
      const [lineId, line] = pick([...(order?.lines ?? [])]) ?? [];
      if (!order || !line) return;
      // From 0 to 3, where 0 takes the dish off the order.
      const quantity = roll(4);
      const correction = { orderId: order.id, lineId, quantity, reason: "Cambio" };
      if (!(await tryTo("restaurantStaffCorrectOrder", correction))) return;
      // Without its last dish an order counts as void. Its line stays in the notes with the former
      // quantity, because the void deed can bring the order back, and the dish with it.
      if (quantity > 0) line.quantity = quantity;
      else if (order.lines.size > 1) order.lines.delete(lineId ?? "");
      else order.isVoid = true;
    },
    async void() {
      const order = pick(orders);
      if (!order) return;
      // A void order is taken up again, and any other is canceled, so dishes and stock are tested
      // in both directions.
      const nextStatus = order.isVoid ? "received" : "canceled";
      const moved = await tryTo("restaurantOrderUpdateStatus", { orderId: order.id, nextStatus, reason: "Error" });
      if (moved) order.isVoid = nextStatus === "canceled";
    },
    async serve() {
      const orderId = pick(orders)?.id;
      if (!orderId) return;
      // The steps are asked for in order. One that is refused, because the order is further on or
      // canceled, doesn't stop the next.
      for (const nextStatus of ["preparing", "ready", "served"]) {
        await tryTo("restaurantOrderUpdateStatus", { orderId, nextStatus });
      }
    },
    // The notes need no change: compareWithNotes reads from the records which account an order
    // belongs to, while payments and waivers stay with the account under which they were noted.
    async moveGuests() {
      const [sourceTableId, targetTableId] = [pick(tableIds), pick(tableIds)];
      await tryTo("restaurantStaffRelocateTable", { sourceTableId, targetTableId, action: pick(["move", "merge"]) });
    },
    async divide() {
      const account = pick(accounts);
      if (!account) return;
      // One to four checks. The first has the whole total as its amount and the others have zero,
      // so the amounts add up to the total whichever way of splitting is drawn.
      const targets = [...Array(1 + roll(4))].map((_, check) => ({
        id: `check-${check + 1}`,
        guestName: check % 2 ? `Guest ${check}` : "",
        proportion: 1 + roll(5),
        amount: check ? 0 : account.originalTotal,
      }));
      const lineAssignments = account.lines.map(({ id }) => ({ lineId: id, checkId: pick(targets)?.id }));
      // 5,001 and 777 can't be halved evenly, so that shares have to be rounded.
      const adjusted = { discountAmount: pick([0, 3_000, 5_001]), chargeAmount: pick([0, 0, 777]), reason: "Cortesía" };
      const strategy = pick(RESTAURANT_SPLIT_STRATEGIES)?.id;
      const division = { strategy, targets, lineAssignments, ...adjusted };
      await tryTo("restaurantAccountConfigure", { orderId: findOrderId(account.id), ...division });
    },
    async pay() {
      const account = pick(accounts.filter(({ balanceDue }) => balanceDue));
      const check = pick(account?.checks.filter(({ balanceDue }) => balanceDue) ?? []);
      if (!account || !check) return;
      const balance = check.balanceDue ?? 0;
      // Two of four times there is no tip.
      const tip = pick([0, 0, 1_000, 3_333]) ?? 0;
      const isWhole = roll(3) > 0;
      // A whole payment has the tip on top of the balance. A partial one includes it: with 33,333
      // owed and a roll of 50 the amount is 16,666, and a tip of 1,000 is part of that. At least 1
      // is paid.
      const amount = isWhole ? balance + tip : Math.max(1, Math.floor((balance * roll(100)) / 100));
      // Nothing, everything or a third in cash. Of 10,000 a third is 3,333, and the other 6,667 go
      // by card or transfer. Empty parts are left out.
      const cash = pick([0, amount, Math.floor(amount / 3)]) ?? 0;
      const parts = [
        { method: "cash", amount: cash },
        { method: pick(["card", "transfer"]) ?? "", amount: amount - cash },
      ].filter((part) => part.amount > 0);
      const paid = { checkId: check.id, breakdown: parts, tipAccepted: tip > 0, tipAmount: tip, settleViaPos: isWhole };
      // Two tills can take the money at once.
      const tills = [...Array(1 + Number(roll(4) === 0))];
      const orderId = findOrderId(account.id);
      // Each till gets its own key from tryTo, so these are separate payments and not one that is
      // repeated. Each accepted one is noted, even if the second pays more than was owed.
      const answers = await Promise.all(tills.map(() => tryTo("restaurantAccountRecordPayment", { orderId, ...paid })));
      for (const answer of answers) {
        if (!answer) continue;
        const saleId = readText(answer, "saleId");
        payments.push({
          saleId,
          accountId: account.id,
          tip: Math.min(tip, amount),
          parts: parts.map((part) => ({ ...part })),
        });
      }
    },
    async giveBack() {
      const payment = pick(payments);
      const left = payment ? getKept(payment) : 0;
      if (!payment || !left) return;
      // Two of three times all that is left, otherwise a third, rounded up so that it is at least
      // 1.
      const amount = roll(3) ? left : Math.ceil(left / 3);
      // The sale's id is the payment's id with a prefix.
      const paymentId = payment.saleId.replace("restaurant-", "");
      const reversal = { paymentId, amount, reversalType: pick(["refund", "void"]), reason: "Error" };
      if (!(await tryTo("restaurantAccountReversePayment", { orderId: findOrderId(payment.accountId), ...reversal })))
        return;
      // The money is taken from the last part first. With 3,333 in cash and 6,667 by card, giving
      // back 3,334 leaves 3,333 on the card and the cash untouched. The expected cash depends on
      // this order.
      let open = amount;
      for (const part of [...payment.parts].reverse()) {
        const returned = Math.min(open, part.amount);
        part.amount -= returned;
        open -= returned;
      }
    },
    /** Guests leave without paying the rest, or got their money back for a cold dish. */
    async waive() {
      const account = pick(accounts.filter(({ balanceDue }) => balanceDue));
      const check = pick(account?.checks.filter(({ balanceDue }) => balanceDue) ?? []);
      if (!account || !check) return;
      const waiver = { checkId: check.id, amount: check.balanceDue, reason: "Se fueron" };
      // Asks for the whole balance as last seen. A payment made at the same time can leave less to
      // waive, which is why the notes hold the most that may be waived.
      const waived = await tryTo("restaurantAccountWaiveRest", { orderId: findOrderId(account.id), ...waiver });
      if (!waived) return;
      waivers.push({ accountId: account.id, amount: check.balanceDue ?? 0 });
      // Looks at the account in the answer itself, before other deeds can change the check again.
      const left = (waived.account as RestaurantAccount).checks.find(({ id }) => id === check.id)?.balanceDue;
      if (left) differences.push(`${check.id} still owes ${left} after it was waived`);
    },
    async link() {
      const account = pick(accounts);
      const check = pick(account?.checks ?? []);
      if (!account || !check) return;
      // Names the customer whom the till believes to be linked, so a check can also pass from one
      // customer to the other.
      const linked = { customerId: pick(customers), expectedCustomerId: check.customerId, consentAccepted: true };
      await tryTo("restaurantLoyaltyLinkCheck", { orderId: findOrderId(account.id), checkId: check.id, ...linked });
    },
    async redeem() {
      const checks = accounts.flatMap(({ id, checks }) => checks.map((check) => ({ ...check, accountId: id })));
      const check = pick(checks.filter(({ customerId }) => customerId));
      if (!check) return;
      const request = { orderId: findOrderId(check.accountId), checkId: check.id };
      // A check with redeemed points gives them back, and one without redeems 10 to 69 points.
      if (check.loyaltyRedemptionPoints) await tryTo("restaurantLoyaltyCancelRedemption", request);
      else await tryTo("restaurantLoyaltyRedeem", { ...request, points: 10 + roll(60) });
    },
  };

  const differences: string[] = [];
  // Reads the records one after another, so no deed may be at work meanwhile. It also replaces the
  // accounts, without which the deeds would go on with old balances.
  async function compareAll(): Promise<void> {
    const { shift } = (await ask("restaurantShiftGetCurrent", {})) as { shift: PlainRecord };
    const [stored, sales, inventory] = [await list("orders"), await list("sales"), await list("inventory")];
    const records = { orders: stored, sales, inventory, expectedCash: shift.expectedCash };
    const compared = compareWithNotes(records, notes, accounts);
    accounts = compared.accounts;
    differences.push(...compared.differences);
  }

  /** Serves what was ordered, and takes the money that is still owed. */
  async function closeRestaurant(): Promise<void> {
    // Void orders are passed over, since nothing of them is served or paid.
    for (const { id, isVoid } of orders) {
      for (const nextStatus of isVoid ? [] : ["preparing", "ready", "served"]) {
        await tryTo("restaurantOrderUpdateStatus", { orderId: id, nextStatus });
      }
    }
    await compareAll();
    // compareAll replaces the list during the loop, so the account is looked up by its id before
    // each payment.
    for (const { id: accountId } of accounts) {
      // Pays one check after another until none owes anything. A difference ends it too, since a
      // check that keeps its balance would otherwise be paid forever.
      for (;;) {
        const check = accounts.find(({ id }) => id === accountId)?.checks.find(({ balanceDue }) => balanceDue);
        if (!check || differences.length > 0) break;
        const parts = [{ method: "cash", amount: check.balanceDue ?? 0 }];
        const request = { orderId: findOrderId(accountId), checkId: check.id, breakdown: parts, settleViaPos: true };
        // Uses ask and not tryTo: at this point a refusal is an error and has to end the evening.
        const { saleId } = await ask("restaurantAccountRecordPayment", request);
        payments.push({ saleId: String(saleId), accountId, tip: 0, parts });
        await compareAll();
      }
    }
    const open = (await list("orders")).filter(({ restaurantOpen }) => restaurantOpen);
    if (open.length > 0) differences.push(`${open.length} orders are open, although all have paid`);
    // Points are counted from the checks that name the customer now. What was given for a check
    // that has since passed to another customer must therefore have moved as well.
    for (const customerId of customers) {
      const linked = accounts.flatMap(({ id, checks }) =>
        checks.filter((check) => check.customerId === customerId).map((check) => ({ ...check, accountId: id })),
      );
      // Rounded down for each check by itself. With 34,333 paid, of which 1,000 is the tip, a
      // check gives 33 points. If 20 were redeemed on it, 13 are added to the starting balance.
      const points = total(linked, ({ paidAmount, refundedAmount, tipAmount, loyaltyRedemptionPoints }) => {
        return Math.floor((paidAmount - refundedAmount - tipAmount) / 1_000) - loyaltyRedemptionPoints;
      });
      const { account } = (await ask("restaurantLoyaltyGetAccount", { customerId })) as { account: PlainRecord };
      if (account.availablePoints !== POINTS + points) {
        differences.push(`${customerId} has ${account.availablePoints} points, and not ${POINTS + points}`);
      }
    }
    const reports = {
      collected: (await ask("restaurantAccountingExport", { periodDays: 30 })).export,
      ordered: (await ask("restaurantAnalyticsSummary", { periodDays: 7 })).summary,
    };
    differences.push(...compareReports(reports as EveningReports, notes));
    // Reads the shift again, because closing it needs its present revision. The counted cash is
    // what the shift expects, so it closes without a difference.
    const { shift } = (await ask("restaurantShiftGetCurrent", {})) as { shift: PlainRecord };
    await ask("restaurantShiftClose", { expectedRevision: shift.revision, countedCash: shift.expectedCash });
  }

  // The shift has to be open before the first payment, and compareAll reads its expected cash
  // after every turn.
  await ask("restaurantShiftOpen", { openingCash: 0 });
  // Of the 15 places three are for paying, two for orders by the staff and one for each other
  // deed.
  const { order, guestsOrder, pay, ...others } = deeds;
  // What happens most often in a restaurant does here, too.
  const usual = [order, order, guestsOrder, pay, pay, pay, ...Object.values(others)];
  // Stops at the first difference, so the deeds that led to it are the last ones in the story.
  for (let count = 0; count < deedCount && differences.length === 0; count++) {
    // Both are drawn even if one is used. One time in five the two run together, unless they are
    // the same deed.
    const [first = order, second = pay] = [pick(usual), pick(usual)];
    // Sometimes two of the staff do something at once.
    await Promise.all(roll(5) || first === second ? [first()] : [first(), second()]);
    await compareAll();
  }
  if (differences.length === 0) await closeRestaurant();
  await database.close();
  // The differences come first, and then the requests in the order in which they were made, to
  // follow how it came to them.
  return differences.length > 0 ? [...differences, ...story] : [];
}
