/*
 * Simulates random nights at a bar and checks the cash that the shift report expects against a
 * tally the test keeps itself. Each step moves the clock, draws a cashier and a deed, and runs the
 * deed against a real database, mostly through the backend functions. The deeds update the tally
 * in parallel, following the rules for whose drawer the cash enters or leaves. After each step the
 * stored sales, shifts and finances go to getTurnCash, and a mismatch ends the night. The story's
 * length names turns and requests, so an entry has to be added before its deed runs.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { StoreRow } from "../../../src/core/rules/storeRow";
import { SeededChoice } from "../../../src/core/runtime/testing/seededChoice";
import { getTurnCash } from "../../../src/finance/drawer/turnCash";
import { asInCloud } from "../../asInCloud";
import { Database } from "../../database";
import type { PlainRecord } from "../../firestore/values";
import { restaurantAccountFunctions } from "../../functions/restaurantAccounts";
import { restaurantShiftFunctions } from "../../functions/restaurantShifts";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { callFrom } from "../../testing/callFrom";
import { findRestaurant } from "../openRestaurant";
import { addRestaurantOrder } from "../restaurantOrders";

// Each deed takes some minutes, since a turn counts what happened during it.
beforeAll(() => {
  // Only Date is replaced, so awaited work still runs on real timers, while the clock stands still
  // until playNight moves it.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-06T22:00:00Z") });
});
afterAll(() => {
  vi.useRealTimers();
});

const functions = { ...restaurantAccountFunctions, ...restaurantShiftFunctions };
const place = { ownerUid: "ana", storeId: "s1" };
const cashiers = ["karol", "stiven"];
const BASE = 100_000;
const PRICE = 20_000;

/**
 * Both amounts shrink with each reversal: left is what can still be given back, cash the part of
 * it that was paid in cash. The turn is the one that took the money, not the one that may return
 * it.
 */
interface Payment {
  orderId: string;
  paymentId: string;
  turnId: string;
  cash: number;
  left: number;
}

/**
 * Plays a night on which two cashiers open and close their own turns, take money, give it back for each other, undo payments
 * that never took place, and pay or fetch something for the bar. Returns the drawers that hold something else than their turn expects, and the story.
 */
async function playNight(seed: number): Promise<string[]> {
  const database = await Database.open();
  const choice = new SeededChoice(seed);
  const story: string[] = [];
  const payments: Payment[] = [];
  /** What lies in the drawers, by the open turn's id. */
  const drawers = new Map<string, number>();
  // Changed together with drawers: a turn that closes leaves both, so its cash is no longer
  // compared.
  const openTurns = new Map<string, string>();
  // Cash for a turn that has closed is ignored, since its drawer is gone from the map.
  const add = (turnId: string, cash: number) => {
    const known = drawers.get(turnId);
    if (known !== undefined) drawers.set(turnId, known + cash);
  };
  const inAccount = <Result>(work: (account: PlainDocuments, now: string) => Result) =>
    database.change((draft) => work(new PlainDocuments(draft, accountDataPath("ana")), draft.now));
  // A deed sends at most one request, so the story's length is a fresh key each time. The opening
  // request uses 0, and the first deed 1.
  const ask = (name: string, request: PlainRecord) =>
    callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
      ...place,
      idempotencyKey: `${story.length}`,
      ...request,
    });

  const deeds = {
    // Opens a turn if the cashier has none and closes it otherwise, by writing the shift directly
    // instead of calling a function.
    async turn(profileId: string) {
      const turnId = openTurns.get(profileId);
      if (turnId) {
        await inAccount((account, endTime) => account.update("shifts", turnId, { status: "closed", endTime }));
        openTurns.delete(profileId);
        drawers.delete(turnId);
        return;
      }
      const id = `turn-${story.length}`;
      await inAccount((account, startTime) => {
        account.set("shifts", id, { storeId: "s1", profileId, status: "open", startTime, baseAmount: BASE });
      });
      openTurns.set(profileId, id);
      drawers.set(id, BASE);
    },
    async pay(profileId: string) {
      const turnId = openTurns.get(profileId);
      if (!turnId) return;
      const { id: orderId } = await database.change(
        asInCloud((draft) => {
          const restaurant = findRestaurant(draft, place) ?? expect.unreachable();
          const lines = [{ productId: "ron", name: "Ron", price: PRICE, quantity: 1 }];
          return addRestaurantOrder(restaurant, { lines, details: { restaurantSource: "table" } });
        }),
      );
      // Covers card only, a mix and cash only. With 5,000 in cash, the card pays 15,000; a part of
      // zero is filtered out below.
      const cash = choice.of([0, 5_000, PRICE]);
      const breakdown = [
        { method: "card", amount: PRICE - cash },
        { method: "cash", amount: cash },
      ].filter(({ amount }) => amount > 0);
      const { saleId } = await ask("restaurantAccountRecordPayment", {
        profileId,
        orderId,
        checkId: "check-1",
        breakdown,
      });
      payments.push({ orderId, paymentId: String(saleId).replace("restaurant-", ""), turnId, cash, left: PRICE });
      add(turnId, cash);
    },
    async giveBack(profileId: string) {
      const ownTurn = openTurns.get(profileId);
      const open = payments.filter(({ left }) => left > 0);
      if (!ownTurn || open.length === 0) return;
      const payment = choice.of(open);
      const { orderId, paymentId, turnId, cash, left } = payment;
      const amount = choice.of([left, 1 + choice.number(left)]);
      const reversalType = choice.of(["refund", "void"]);
      const inCash = choice.of([true, false]);
      const reversal = { orderId, paymentId, amount, reversalType, inCash, reason: "Error" };
      await ask("restaurantAccountReversePayment", { profileId, ...reversal });
      // Cash was paid last, and goes back first.
      const returned = Math.min(amount, cash);
      // If 8,000 goes back from a payment with 5,000 in cash and 20,000 left, 5,000 counts as
      // returned cash, and 12,000 is left without any cash.
      Object.assign(payment, { left: left - amount, cash: cash - returned });
      // A refund leaves the drawer of whoever gives it: all of it if handed out in cash, even for
      // a card payment, otherwise just the cash part. A void comes off the turn that took the
      // payment, as if that cash had never come in.
      if (reversalType === "refund") add(ownTurn, inCash ? -amount : -returned);
      else add(turnId, -returned);
    },
    async move(profileId: string) {
      const movementType = choice.of(["pay_out", "pay_out", "pay_in"]);
      const amount = 1_000 * (1 + choice.number(20));
      const movement = { movementType, amount, isBooked: choice.of([true, false]), reason: "Hielo y cambio" };
      await ask("restaurantShiftRecordCashMovement", { profileId, actionId: `${story.length}`, ...movement });
      // The drawer changes whether or not the movement is booked. A cashier without a turn in
      // openTurns has no drawer here, so add changes nothing.
      add(openTurns.get(profileId) ?? "", movementType === "pay_in" ? amount : -amount);
    },
  };

  await inAccount((account) => {
    account.set("stores", "s1", { businessType: "restaurant", cashierMode: true, restaurant: { enabled: true } });
    account.set("inventory", "ron", { storeId: "s1", name: "Ron", price: PRICE, stock: 1_000 });
    for (const id of cashiers) {
      const permissions = ["restaurant_accounts_manage", "restaurant_shifts_manage"];
      account.set("profiles", id, { storeId: "s1", name: id, role: "cashier", permissions });
    }
  });
  await ask("restaurantShiftOpen", { profileId: "karol", actionId: "open", openingCash: 2 * BASE });
  const differences: string[] = [];
  while (story.length < 40 && differences.length === 0) {
    // Forty steps of five minutes take the night from 22:00 to 01:20, past midnight in UTC.
    vi.setSystemTime(Date.now() + 5 * 60_000);
    const [cashier, deed] = [
      choice.of(cashiers),
      choice.of(["turn", "pay", "pay", "giveBack", "giveBack", "move"] as const),
    ];
    story.push(`${cashier}: ${deed}`);
    await deeds[deed](cashier);
    const [sales, shifts, finances] = await inAccount((account) =>
      ["sales", "shifts", "finances"].map((name) =>
        account.find(name, { storeId: "s1" }).map(([id, row]): StoreRow => ({ ...row, id })),
      ),
    );
    const records = {
      storeSales: sales ?? [],
      allSales: sales ?? [],
      orders: [],
      layaways: [],
      storeFinances: finances ?? [],
      shifts: shifts ?? [],
    };
    for (const [id, cash] of drawers) {
      // A shift that wasn't found is still compared, by its id alone, instead of being skipped.
      const turn = records.shifts.find((shift) => shift.id === id) ?? { id };
      const { expectedCash } = getTurnCash(turn, records);
      if (expectedCash !== cash) differences.push(`${id} expects ${expectedCash}, and there are ${cash}`);
    }
  }
  await database.close();
  // The differences come first, then the deeds up to the one that caused them, so a failed test
  // shows how to get there.
  return differences.length > 0 ? [...differences, ...story] : [];
}

test.each([10, 30, 48])("night %i: each cashier's drawer holds what their turn expects", async (seed) => {
  expect(await playNight(seed)).toEqual([]);
});
