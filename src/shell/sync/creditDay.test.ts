/*
 * Plays a random day on which several devices take and take back payments of the same debts, while
 * they lose the network, restart or miss confirmations. The seed decides what happens, and a
 * notebook keeps what each payment came to as far as the person at the till was told. In the
 * evening the devices send until nothing waits, and refusals are written into the notebook. Only
 * then are debts, orders, finances, drawers and stock movements checked against each other and
 * against the notebook.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFailed, onTestFinished, test } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { compareAccounts } from "../../finance/panel/accountsBalance";
import { createFinanceReader } from "../../finance/panel/financeReader";
import type { FinanceSale } from "../../finance/records/financeRecord";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import { expectMovementsToldOnce } from "./testing/expectMovementsToldOnce";
import { Shop } from "./testing/shop";
import type { StoreLists } from "./testing/storeLists";

/**
 * Holds for each seed on its own, since each is a separate test.
 */
const LIMIT_MS = 240_000;

/** `SEED=7 STEPS=400 npx vitest run creditDay` plays another day. */
const { SEED = "16", STEPS = "100" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const DEBTORS = 4;
/** What the drawer holds in the morning. */
const BASE = 50_000;

/** What whoever stood at a till was told of each payment. */
type Notebook = Map<string, "taken" | "taken back" | "refused">;

// SEED takes several days at once: "7,8" plays two tests.
test.each(SEED.split(",").map(Number))(
  "what customers owe is what they were lent less what they paid, whichever device took it, and lies in the drawer: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    // The diary and the two settings are enough to play a failed day again.
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));
    const [till] = shop.devices;
    await till.application.changeTurn("alma", String(BASE));
    // The drawers are counted by turn, so its id is needed for the check in the evening.
    const [{ id: turnId = "" } = {}] = till.application.getLists().shifts;
    for (let debtor = 1; debtor <= DEBTORS; debtor++) {
      await shop.sell(till, [{ unit: { productId: "coffee" }, place: "coffee", takes: 1 }], "on credit");
    }
    // The till comes first in the list, so its sales on credit are in the cloud before the others
    // read it, and all of them start with the same debts.
    for (const { application } of shop.devices) {
      await application.synchronise();
      await application.readCloud();
    }

    // Taken after the sales on credit, so those four coffees are no longer part of it.
    const opening = await till.application.countOpeningStock();
    const notebook: Notebook = new Map();
    const choose = new SeededChoice(seed);
    for (let step = 1; step <= Number(STEPS); step++) {
      // A draw of 0 leaves the clock where it is, so two steps can share a time.
      shop.clock.jump(choose.number(20) * 60_000);
      shop.diary.push(`${step}. ${await happen(shop, notebook, choose)}`);
    }
    await settle(shop, notebook);

    const cloud = await shop.readCloud();
    expectDebtsToAddUp(cloud, notebook);
    expectPaymentsInFinances(cloud);
    for (const device of shop.devices) {
      expect(device.describeLists(), device.name).toEqual(cloud);
      // All payments go into the one turn opened at the till: with 6 500 paid, each device must
      // count 56 500.
      expect(device.application.countDrawers(), device.name).toEqual({ [turnId]: BASE + sumPaid(cloud) });
    }
    await expectMovementsToldOnce(shop, opening);
  },
  LIMIT_MS,
);

/**
 * Does one thing on one device and gives its line for the diary. The draw is cut into bands: below
 * 7 takes a payment, 7 and 8 undo the last one, 9 and 10 delete one, 11 to 13 send, 14 and 15
 * read, 16 loses a confirmation, 17 restarts, and what is above switches the network.
 */
async function happen(shop: Shop, notebook: Notebook, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const { name, application } = device;
  const what = choose.number(20);
  const layaway = choose.of(application.getLists().layaways);
  // What this device believes is owed. Another one may have taken money since, which is how
  // payments come to be refused later.
  const owed = Number(layaway.remainingBalance);
  if (what < 7) {
    // The amount isn't held to what is owed: 4 000 can be offered for a debt of 2 500, or 0 for
    // one that is paid. Only a payment that got an id is noted.
    const amount = choose.of([1_000, 2_500, 4_000, owed]);
    const type = choose.of(["installment", "capital"] as const);
    const { notice, paymentId } = await application.registerPayment(layaway.id, { amount, type, note: "Abono" });
    if (paymentId) notebook.set(paymentId, "taken");
    return `${name} takes ${amount} of ${owed} for ${layaway.id}: ${notice} ${paymentId}`;
  }
  if (what < 11) {
    const { notice, paymentId } = await (what < 9
      ? application.undoLastPayment()
      : application.deletePayment(layaway.id, choose.number(3)));
    // Other notices mean that nothing was taken back, and the notebook keeps what it had for that
    // payment.
    if (/^(Abono deshecho|Pago eliminado)/.test(notice)) notebook.set(paymentId, "taken back");
    return `${name} takes back ${paymentId || "nothing"}: ${notice}`;
  }
  if (what < 14) return `${name} sends: ${JSON.stringify(await application.synchronise())}`;
  if (what < 16) {
    // Without a network the read fails. That is part of the day, so it becomes a line in the diary
    // and not an error.
    const isRead = await application.readCloud().then(
      () => true,
      () => false,
    );
    return `${name} ${isRead ? "reads the cloud" : "can't read"}`;
  }
  if (what === 16) {
    device.loseNextConfirmation();
    return `${name} won't hear that the next thing it sends has arrived`;
  }
  if (what === 17) {
    await shop.restartDevice(device);
    return `${name} restarts`;
  }
  device.setOnline(!device.isOnline);
  return `${name} is ${device.isOnline ? "online" : "offline"}`;
}

/**
 * Keeps a change that is never settled from holding up the evening for good. The check after the
 * rounds then fails.
 */
const MOST_EVENING_ROUNDS = 8;

/** In the evening everybody has a network, sends what waits, and reads what the cloud has refused. */
async function settle(shop: Shop, notebook: Notebook): Promise<void> {
  for (const device of shop.devices) device.setOnline(true);
  for (let round = 1; round <= MOST_EVENING_ROUNDS && (await shop.countWaiting()) > 0; round++) {
    for (const { name, application } of shop.devices) {
      shop.diary.push(`${name} sends in the evening: ${JSON.stringify(await application.synchronise())}`);
      const refused = (await application.listWaiting()).filter(({ status }) => status === "conflict");
      for (const operation of refused) {
        shop.diary.push(`${name} was refused ${operation.clientMutationId}: ${operation.lastError}`);
        // A payment's id is also that of its change, so this replaces the "taken" written when the
        // customer paid.
        notebook.set(operation.clientMutationId, "refused");
        await application.settleRefused(operation);
      }
    }
  }
  expect(await shop.countWaiting()).toBe(0);
  // A device may have sent before a later one did, so everybody reads once more when all has
  // arrived.
  for (const { application } of shop.devices) await application.readCloud();
}

const sumPaid = ({ layaways }: Pick<StoreLists, "layaways">) =>
  Object.values(layaways).reduce((sum, { paidAmount }) => sum + Number(paidAmount), 0);

/**
 * Checks each debt by its own payments: of 20 000 with payments of 1 000 and 2 500, 3 500 must be
 * paid and 16 500 still owed, and its order must say the same.
 */
function expectDebtsToAddUp({ layaways, orders }: StoreLists, notebook: Notebook): void {
  const found: string[] = [];
  for (const { id, total, remainingBalance, paidAmount, payments, orderId } of Object.values(layaways)) {
    const own = payments as { clientMutationId: string; amount: number }[];
    const paid = own.reduce((sum, { amount }) => sum + amount, 0);
    expect({ remainingBalance, paidAmount }, id).toEqual({ remainingBalance: Number(total) - paid, paidAmount: paid });
    expect(orders[String(orderId)], id).toMatchObject({
      layawayRemainingBalance: remainingBalance,
      layawayPaidAmount: paid,
    });
    found.push(...own.map(({ clientMutationId }) => clientMutationId));
  }
  const taken = [...notebook].filter(([, outcome]) => outcome === "taken").map(([paymentId]) => paymentId);
  // Both sides are sorted because only the set of payments matters, not their order. One that the
  // cloud holds twice still fails, since the notebook has each id once.
  expect(found.sort()).toEqual(taken.sort());
}

/** All that was paid lies in the cash box, and can be taken out. What is still owed is nowhere. */
function expectPaymentsInFinances({ layaways, orders, sales, finances }: StoreLists): void {
  const figures = workAtOnce(
    createFinanceReader().read({
      storeSales: Object.values(sales) as FinanceSale[],
      storeOrders: Object.values(orders) as FinanceSale[],
      storeFinances: Object.values(finances) as FinanceSale[],
      activeInventory: [],
      countryCode: "CO",
      autoDiscount99Envios: true,
      closedAt: "",
    }),
  );
  const paid = sumPaid({ layaways });
  const cash = figures.paymentWallets.find(({ id }) => id === "cash")?.balance;
  // On a day without payments the cash wallet still has to be there, with 0.
  expect({ cash, available: figures.totalAvailable }).toEqual({ cash: paid, available: paid });
  expect(compareAccounts(figures).difference).toBe(0);
}
