/*
 * Exercises the synchronized debt book with several simulated devices that share one test cloud. A
 * device is a storage of its own plus a runner, which installs that storage and the network state,
 * does some work on a fresh book, synchronizes and returns the records. Small helpers pay, take
 * back, edit or raise a debt, and the tests interleave them online and offline before comparing
 * what the devices show. Since storage and network state are globals, device runs have to be
 * awaited one after another. The last test does the same with seeded random steps and wrong
 * clocks.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { listStoredKeys, readStored } from "../../../core/runtime/deviceStorage";
import { SeededChoice } from "../../../core/runtime/testing/seededChoice";
import { markRestored } from "../../../local-first/recordStamps";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import type { FinanceRecord } from "../../records/financeRecord";
import { type DebtPanel, type DebtShell, NO_DEBT_WINDOWS } from "../debtPanel";
import { createRevision } from "../operations/bookedDebts";
import { saveDebtPaymentEdit } from "../operations/saveDebtPaymentEdit";
import { applyBalanceAdjustments, applyDebtPayment, replayDebtPayments } from "../records/debtPayments";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import type { SyncedDebtBook } from "./createDebtBook";
import { readUnkeptMoney } from "./unkeptMoney";
import { listOutdatedFinances, listWithdrawnFinances } from "./withdrawnPayments";

const { session, cloud } = await openTestShop();
const { createDebtBook } = await import("./createDebtBook");

/**
 * Tests write to this key directly to play a backup, or make just this write fail, so it has to
 * equal the key under which the book stores its list.
 */
const STORAGE_KEY = "quorvi-finance-debts:s1";
const told: string[] = [];
vi.spyOn(console, "warn").mockImplementation(() => {});

/** A device with a storage of its own. */
function createDevice() {
  // The constructor is taken from the environment's own localStorage, which gives a second, empty
  // store of the same class instead of a view on the shared one.
  const storage = new (Object.getPrototypeOf(localStorage).constructor)() as Storage;
  /** Does the work on that device and waits until the cloud has answered. */
  return async (work: (book: SyncedDebtBook) => unknown, { isOnline = true } = {}) => {
    // The storage stays installed after the run. Work that is still going on when another device
    // starts would read and write that device's data.
    Object.assign(globalThis, { localStorage: storage });
    Object.assign(navigator, { onLine: isOnline });
    const showNotification = (message: string) => told.push(message);
    // A new book for each run, as after a restart: only what was stored carries over from one run
    // to the next.
    const book = createDebtBook({ storeId: "s1", ownerUid: session.ownerUid, showNotification });
    await work(book);
    // An offline device can't synchronize. The failure is swallowed so that the run still returns
    // what the device itself holds.
    await book.synchronize().catch(() => {});
    return book.getRecords();
  };
}

const createDebt = (change: Partial<FinanceDebtRecord> = {}) =>
  normalizeFinanceDebt(
    { id: "rent", name: "Arriendo", principal: 500_000, installmentsEnabled: false, ...change },
    "s1",
  );

/**
 * Falls back to a fresh debt when the id isn't in the list; put then changes nothing, because it
 * only replaces records that are present.
 */
const find = (book: SyncedDebtBook, id = "rent") =>
  book.getRecords().find((record) => record.id === id) ?? createDebt();
const put = (book: SyncedDebtBook, changed: FinanceDebtRecord) =>
  book.commit(book.getRecords().map((record) => (record.id === changed.id ? changed : record)));
/**
 * The fixed payment id lets a test name the same payment on several devices. Paying 100 000 off
 * the new debt leaves 400 000.
 */
const pay = (amount: number, paymentId: string) => (book: SyncedDebtBook) =>
  put(book, applyDebtPayment(find(book), { amount, paymentId }, "s1"));
/**
 * The remaining payments are replayed, so the balance is worked out anew: with 100 000 and 50 000
 * paid, taking back the first leaves 500 000 - 50 000 = 450 000.
 */
const unpay = (paymentId: string) => (book: SyncedDebtBook) => {
  const record = find(book);
  const payments = record.payments.filter(({ id }) => id !== paymentId);
  put(book, replayDebtPayments(record, payments, "s1"));
};
/**
 * Goes through the real edit operation with a panel that has just the parts filled in here. The
 * amount is text, as typed into a form, and an unknown payment id leaves no edit open.
 */
const edit = (amount: string, paymentId: string) => (book: SyncedDebtBook) => {
  const payment = find(book).payments.find(({ id }) => id === paymentId);
  const panel: DebtPanel = {
    shell: {
      activeStoreId: "s1",
      storeFinances: [],
      showNotification: () => {},
      async onKeepDebtMoney() {},
    } as Partial<DebtShell> as DebtShell,
    book,
    records: book.getRecords(),
    section: "debts",
    show: () => {},
    windows: { ...NO_DEBT_WINDOWS, paymentEdit: payment ? { debtId: "rent", payment } : null },
  };
  return saveDebtPaymentEdit(panel, { amount, overpayTarget: "", overpayReduction: "capital_term" });
};
/**
 * The id is made of the amount, so two raises of one debt need different amounts to count as two.
 * The zero balances are placeholders that go in with the new adjustment before the list is applied
 * to the record.
 */
const raise = (amount: number) => (book: SyncedDebtBook) => {
  const record = find(book);
  const date = new Date().toISOString();
  const increase = { id: `more-${amount}`, amount, note: "", date, appliedAt: date, balanceBefore: 0, balanceAfter: 0 };
  put(book, applyBalanceAdjustments(record, [increase, ...record.balanceAdjustments], "s1"));
};
/**
 * Keeps the order of the payments, so expectations on the id lists also check their order unless
 * they use arrayContaining.
 */
const describe = (records: readonly FinanceDebtRecord[]) =>
  records.map(({ id, currentBalance, payments }) => [id, currentBalance, payments.map((payment) => payment.id)]);

// Devices are created within each test, but the cloud is shared by all of them, so both
// collections are emptied; otherwise debts and change notes of one test would reach the next.
beforeEach(async () => {
  told.length = 0;
  await cloud((documents) => {
    for (const name of ["finance_debts", "taken_changes"]) {
      for (const [id] of documents.list(name)) documents.delete(name, id);
    }
  });
});

test("payments that two devices took without a network both count, on both of them and in the cloud", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt()]));
  await phone(() => {});
  const offline = { isOnline: false };
  expect(describe(await till(pay(100_000, "p1"), offline))).toEqual([["rent", 400_000, ["p1"]]]);
  await phone(pay(50_000, "p2"), offline);

  // An empty run only synchronizes. The till sends p1 first, the phone then adds p2 and reads p1,
  // and the till needs another run to see p2: 500 000 - 100 000 - 50 000 = 350 000.
  await till(() => {});
  const joined = [["rent", 350_000, expect.arrayContaining(["p1", "p2"])]];
  expect(describe(await phone(() => {}))).toEqual(joined);
  expect(describe(await till(() => {}))).toEqual(joined);
  expect(await cloud((documents) => documents.get("finance_debts", "rent"))).toMatchObject({ currentBalance: 350_000 });
});

test("a payment that one device deletes stays deleted, also while another device has something to send", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt()]));
  await till(pay(100_000, "p1"));
  await phone(() => {});
  await phone(pay(50_000, "p2"));
  await till(() => {});
  await till(unpay("p1"));
  // The phone still holds p1 when it takes p3 offline, so sending p3 must not bring p1 along: 500
  // 000 - 50 000 - 25 000 = 425 000.
  await phone(pay(25_000, "p3"), { isOnline: false });
  expect(describe(await phone(() => {}))).toEqual([["rent", 425_000, ["p3", "p2"]]]);
  expect(describe(await till(() => {}))).toEqual([["rent", 425_000, ["p3", "p2"]]]);
});

test("what others have done to a debt stays when a device sends its changes again, whose answer it has missed", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt(), createDebt({ id: "loan" })]));
  const rename = (name: string) => (book: SyncedDebtBook) => put(book, { ...find(book), name, ...createRevision() });
  const change = (book: SyncedDebtBook) => {
    pay(100_000, "p1")(book);
    rename("Local")(book);
    put(book, applyDebtPayment(find(book, "loan"), { amount: 10_000, paymentId: "p2" }, "s1"));
  };
  await till(change, { isOnline: false });
  // Keeps hold of the till's storage, as the global points to the phone's by the time the copy is
  // put back.
  const storage = localStorage;
  const unsent = Array.from({ length: storage.length }, (_, place) => storage.key(place) ?? "").map(
    (key) => [key, storage.getItem(key) ?? ""] as const,
  );
  // The changes reach the cloud here. The copy made just before still lists them as unsent.
  await till(() => {});
  await phone(() => {});
  await phone((book) => {
    unpay("p1")(book);
    rename("Bodega")(book);
    book.commit(book.getRecords().filter(({ id }) => id !== "loan"));
  });
  // Putting the old entries back makes the till look as if the cloud's answer had never arrived,
  // so it sends p1, the name and the loan's payment a second time.
  for (const [key, text] of unsent) storage.setItem(key, text);
  await till(pay(50_000, "p3"));
  for (const device of [till, phone]) {
    const debts = await device(() => {});
    // Of the repeated changes none may undo the phone's later ones. Only p3 is new: 500 000 - 50
    // 000 = 450 000.
    expect(describe(debts)).toEqual([["rent", 450_000, ["p3"]]]);
    expect(debts).toMatchObject([{ name: "Bodega" }]);
  }

  // A backup brings a deleted debt back all the same.
  const restored = { ...createDebt({ id: "loan" }), cloudSyncPending: true };
  // The list is written past the book, so no change is noted for the loan; the pending flag in the
  // record is what marks it as something to send.
  await till((book) => localStorage.setItem(STORAGE_KEY, JSON.stringify([...book.getRecords(), restored])));
  expect((await phone(() => {})).map(({ id }) => id)).toContain("loan");
});

test.each([true, false])(
  "a deleted debt that a backup brings back stays, also where a payment is taken off it at once; deleted with a network: %s",
  async (isOnline) => {
    const [till, phone] = [createDevice(), createDevice()];
    await till((book) => book.commit([createDebt()]));
    await till(pay(100_000, "p1"));
    const [debt] = await till(pay(50_000, "p2"));
    await till((book) => book.commit([]), { isOnline });
    // The record looks as if the cloud had never confirmed it, though it still carries both
    // payments.
    const restored = { ...debt, cloudUpdatedAt: "", cloudSyncPending: true };
    await till(() => localStorage.setItem(STORAGE_KEY, JSON.stringify([restored])), { isOnline: false });
    // The restored debt is changed before the cloud has seen it again. With p1 gone only p2
    // counts: 500 000 - 50 000 = 450 000.
    await till(unpay("p1"), { isOnline: false });
    for (const device of [till, phone]) expect(describe(await device(() => {}))).toEqual([["rent", 450_000, ["p2"]]]);
  },
);

test("two people who correct the same contact keep what each wrote, also where the debt began anew meanwhile", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  const correct = (fields: Partial<FinanceDebtRecord>) => (book: SyncedDebtBook) =>
    put(book, { ...find(book), ...fields, ...createRevision() });
  const offline = { isOnline: false };
  await till((book) => book.commit([createDebt({ contactId: "rosa", contactName: "Rosa", contactPhone: "300" })]));
  await phone(() => {});
  await till(correct({ contactEmail: "rosa@quorvi.test" }), offline);
  await phone(correct({ contactPhone: "311" }));
  await till(() => {});
  for (const device of [till, phone]) {
    expect(await device(() => {})).toMatchObject([{ contactPhone: "311", contactEmail: "rosa@quorvi.test" }]);
  }

  await phone(correct({ contactDocument: "1020" }), offline);
  // The reset is made while the phone still holds an unsent document number. The phone's next run
  // has to send that number without bringing back the old principal.
  await till((book) => book.reset({ ...find(book), principal: 900_000, resetCount: 1, ...createRevision() }, []));
  for (const device of [phone, till, phone]) {
    expect(await device(() => {})).toMatchObject([{ principal: 900_000, contactDocument: "1020" }]);
  }

  // Somebody else altogether isn't mixed with whom it was before.
  await till(correct({ contactPhone: "322" }), offline);
  // With another contactId the contact is replaced as a whole: the number 322 that the till wrote
  // for Rosa must not end up with Luis, whose empty fields stay empty.
  await phone(correct({ contactId: "luis", contactName: "Luis", contactPhone: "", contactEmail: "" }));
  for (const device of [till, phone]) {
    expect(await device(() => {})).toMatchObject([{ contactName: "Luis", contactPhone: "", contactEmail: "" }]);
  }
});

test("a payment that is undone while it is on its way doesn't come back", async () => {
  const till = createDevice();
  await till((book) => book.commit([createDebt()]));
  const records = await till((book) => {
    // Both commits run without a pause, so no answer to the first can arrive before the second is
    // made.
    pay(100_000, "p1")(book);
    unpay("p1")(book);
  });
  expect(describe(records)).toEqual([["rent", 500_000, []]]);
});

test("a deleted debt stays deleted: on this device until the cloud has heard of it, and then on the others", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt(), createDebt({ id: "loan" })]));
  await phone(() => {});
  const without = (id: string) => (book: SyncedDebtBook) =>
    book.commit(book.getRecords().filter((record) => record.id !== id));
  expect(await till(without("rent"), { isOnline: false })).toMatchObject([{ id: "loan" }]);
  // The phone still sees both debts, because the till deleted one offline and the cloud hasn't
  // heard of it.
  expect(await phone(() => {})).toHaveLength(2);
  // The cloud still has the debt when this run begins; the waiting deletion has to win over what
  // is read from there.
  expect(await till(() => {})).toMatchObject([{ id: "loan" }]);
  expect(await phone(() => {})).toMatchObject([{ id: "loan" }]);
  expect(await cloud((documents) => documents.list("finance_debts"))).toHaveLength(1);
});

test("a debt that somebody brings back stays, though the device that deleted it has missed the cloud's answer", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  const [debt] = await till((book) => book.commit([createDebt()]));
  const deleteAll = (book: SyncedDebtBook) => book.commit([]);
  await till(deleteAll, { isOnline: false });
  // Copied while the deletion is still waiting, to be put back later as if the cloud's answer had
  // been lost.
  const unsent = listStoredKeys().map((key) => [key, readStored(key) ?? ""] as const);
  await till(() => {});
  const restored = { ...debt, cloudUpdatedAt: "", cloudSyncPending: true };
  await phone(() => localStorage.setItem(STORAGE_KEY, JSON.stringify([restored])));
  // The till now holds its old deletion again, while the phone has brought the debt back. The
  // repeated deletion must not count against the restored debt.
  await till(() => {
    for (const [key, text] of unsent) localStorage.setItem(key, text);
  });
  for (const device of [till, phone]) expect(await device(() => {})).toMatchObject([{ id: "rent" }]);

  // Deleted once more, it is gone.
  await till(deleteAll);
  for (const device of [till, phone]) expect(await device(() => {})).toEqual([]);
});

test("new conditions hold everywhere, with what was paid elsewhere before anybody there knew of them", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt()]));
  await till(pay(100_000, "old"));
  await phone(() => {});
  await phone(pay(50_000, "new"), { isOnline: false });
  const conditions = { principal: 900_000, resetCount: 1, updatedAt: "2026-03-05T15:00:00.000Z" };
  await till((book) => book.reset(createDebt(conditions), []));
  // The till knew of "old" when it set the new conditions, so that payment is dropped. It hadn't
  // heard of "new", which is taken off the new principal: 900 000 - 50 000 = 850 000.
  const expected = [["rent", 850_000, ["new"]]];
  expect(describe(await phone(() => {}))).toEqual(expected);
  expect(describe(await till(() => {}))).toEqual(expected);
});

test("of two edits of a payment the second holds, also after one from a clock that is ahead", async () => {
  const [till, phone, other] = [createDevice(), createDevice(), createDevice()];
  await till((book) => book.commit([createDebt()]));
  await till(pay(100_000, "p1"));
  await phone(() => {});
  // The phone's clock runs ten minutes ahead, so its edit carries a later time than the one the
  // till makes after it.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 600_000 });
  await phone(edit("60000", "p1"));
  vi.useRealTimers();
  // The till has to read the phone's edit first; that makes its own edit the second one, whatever
  // the times say.
  await till(() => {});
  await other(() => {});
  await other(pay(10_000, "p2"));
  await till(edit("70000", "p1"), { isOnline: false });
  // The till's 70 000 holds, not the phone's 60 000, and the other device's payment is kept: 500
  // 000 - 70 000 - 10 000 = 420 000.
  expect(describe(await till(() => {}))).toMatchObject([["rent", 420_000, ["p2", "p1"]]]);
});

test("a debt that begins anew keeps what others, or another window, were paid without its knowing", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt()]));
  await till(pay(100_000, "old"));
  await phone(() => {});
  await phone(pay(50_000, "elsewhere"));
  const conditions = createDebt({ principal: 900_000, resetCount: 1, updatedAt: "2026-03-05T15:00:00.000Z" });
  const records = await till(async (book) => {
    // Not awaited yet: the payment on the next line has to fall between the start of the reset and
    // the cloud's answer.
    const beginning = book.reset(conditions, []);
    pay(25_000, "meanwhile")(book);
    await beginning;
  });
  // Only "old" was known when the reset began, so both others are carried over: 900 000 - 50 000 -
  // 25 000 = 825 000.
  const expected = [["rent", 825_000, ["meanwhile", "elsewhere"]]];
  expect(describe(records)).toEqual(expected);
  expect(describe(await phone(() => {}))).toEqual(expected);
});

test("what a payment moved in the finances goes with it, when another device takes it back that doesn't know of that money", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt(), createDebt({ id: "gone" })]));
  await till(pay(100_000, "p1"));
  await till(pay(50_000, "p2"));
  await phone(() => {});
  await phone(unpay("p1"));
  await phone((book) => book.commit(book.getRecords().filter(({ id }) => id !== "gone")));
  const finances = ["rent/p1", "rent/p2", "copy/p1", "gone/p3"].map((id) => {
    const [debtId, debtPaymentId] = id.split("/");
    return { id, debtId, debtPaymentId };
  });
  await till(() => {});
  // Only rent/p1 is withdrawn. Payment p2 still stands, and the debts "copy" and "gone" aren't in
  // the book, so their money isn't reported as that of a withdrawn payment.
  await till((book) => expect(listWithdrawnFinances("s1", book.getRecords(), finances)).toEqual(finances.slice(0, 1)));
});

test("money of a debt that another device has deleted can be deleted by itself, until the debt is back", async () => {
  const [till, phone] = [createDevice(), createDevice()];
  await till((book) => book.commit([createDebt(), createDebt({ id: "gone" })]));
  await phone(() => {});
  await phone((book) => book.commit(book.getRecords().filter(({ id }) => id !== "gone")));
  const debts = await till(() => {});
  const listChanges = (finances: FinanceRecord[], known = debts, isListWhole = true) =>
    listOutdatedFinances(known, finances, { isListWhole });
  const left = { id: "f1", debtId: "gone" };
  const freed = { ...left, isDebtGone: true };
  // Money from a backup and money that exists only on this device are left as they are, even
  // though their debt is missing.
  const kept = [markRestored(left), { ...left, localOnly: true }];
  expect(listChanges([left, { id: "f2", debtId: "rent" }, { id: "f3" }, ...kept])).toEqual([freed]);
  // An entry that is already marked isn't listed again, so repeating the check causes no further
  // changes.
  expect(listChanges([freed])).toEqual([]);
  expect(listChanges([freed], [createDebt({ id: "gone" })])).toEqual([{ ...left, isDebtGone: false }]);
  // Others may have opened it since this device asked the cloud.
  expect(listChanges([left], debts, false)).toEqual([]);
});

test("a full device keeps the list from before, and says so", async () => {
  const till = createDevice();
  await till((book) => {
    book.commit([createDebt()]);
    // Bound before the spy is set, so the second mock can still pass other keys to the real
    // storage.
    const write = localStorage.setItem.bind(localStorage);
    const full = vi.spyOn(localStorage, "setItem").mockImplementation(() => {
      throw new DOMException("No room", "QuotaExceededError");
    });
    expect(pay(100_000, "p1")(book)).toBe(false);
    full.mockRestore();
    expect(told).toEqual([expect.stringContaining("no tiene espacio")]);
    // Here only the debt list fails to be written, while anything else the commit stores succeeds.
    // Afterwards no unkept money may be left, or it would belong to a payment that was never
    // saved.
    const noRoomForList = vi.spyOn(localStorage, "setItem").mockImplementation((key, value) => {
      if (key === STORAGE_KEY) throw new DOMException("No room", "QuotaExceededError");
      write(key, value);
    });
    const money = { saved: [{ id: "f1", debtId: "rent", debtPaymentId: "p1" }], removed: [] };
    expect(book.commit([applyDebtPayment(find(book), { amount: 100_000, paymentId: "p1" }, "s1")], { money })).toBe(
      false,
    );
    noRoomForList.mockRestore();
    expect(readUnkeptMoney("s1")).toEqual([]);
    expect(describe(book.state.getState().records)).toEqual([["rent", 500_000, []]]);
  });
});

test("two windows of a device write one list, and each shows what the other did", async () => {
  await createDevice()((book) => {
    const other = createDebtBook({ storeId: "s1", ownerUid: "", showNotification: () => {} });
    const stop = other.followOtherWindows();
    book.commit([createDebt()]);
    // The list from getRecords has to include the debt that the first book has just committed, or
    // this commit would delete it.
    other.commit([createDebt({ id: "loan" }), ...other.getRecords()]);
    pay(100_000, "p1")(book);
    // Browsers fire the storage event only in other windows. Both books live in one window here,
    // so the event is sent by hand.
    dispatchEvent(Object.assign(new Event("storage"), { key: STORAGE_KEY }));
    expect(other.state.getState().records).toMatchObject([{ id: "loan" }, { id: "rent", currentBalance: 400_000 }]);
    stop();
  });
});

/**
 * Ten minutes behind, right, and six minutes and forty seconds ahead.
 */
const CLOCKS_MS = [-600_000, 0, 400_000];

test.each([1, 2, 3, 4, 5, 6])(
  "day %i: devices with wrong clocks and bad lines agree, and all that was paid counts once",
  async (seed) => {
    const choice = new SeededChoice(seed);
    const devices = CLOCKS_MS.map((aheadMs) => {
      const device = createDevice();
      return (work: (book: SyncedDebtBook) => unknown, isOnline = true) => {
        // Goes back to the real clock first, as Date.now() below would otherwise include the
        // previous device's offset and the errors would add up.
        vi.useRealTimers();
        vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + aheadMs });
        return device(work, { isOnline });
      };
    });
    const loan = { mode: "credit", principal: 10_000_000, totalInstallments: 12, annualRate: 2 } as const;
    await devices[0]?.((book) => book.commit([createDebt(choice.number(2) ? loan : { principal: 10_000_000 })]));
    for (const device of devices) await device(() => {});

    const paid = new Map<string, number>();
    let raised = 0;
    const live = (step: number) => (book: SyncedDebtBook) => {
      const record = find(book);
      // With no payments, or an index past the last one, this is undefined. A "delete" then falls
      // through to the last branch and becomes a payment.
      const payment = record.payments[choice.number(record.payments.length + 1)];
      const what = choice.of(["pay", "pay", "delete", "edit", "raise"]);
      if (payment && what === "delete") {
        paid.delete(payment.id);
        unpay(payment.id)(book);
      } else if (what === "raise") {
        // Adding the step keeps the amounts, and with them the ids that raise makes, different:
        // step 3 raises by 100 003.
        raised += 100_000 + step;
        raise(100_000 + step)(book);
      } else if (what === "edit") {
        put(book, {
          ...record,
          contactName: `Rosa ${step}`,
          revisionId: `r${step}`,
          updatedAt: new Date().toISOString(),
        });
      } else {
        // The map mirrors what should survive in the end: payments are entered here and removed
        // when some device deletes them.
        paid.set(`p${step}`, 50_000 + step);
        pay(50_000 + step, `p${step}`)(book);
      }
    };
    for (let step = 0; step < 20; step++) await choice.of(devices)(live(step), choice.number(2) === 0);

    // The first round sends what each device still holds. The second lets the earlier devices read
    // what the later ones sent.
    for (const device of devices) await device(() => {});
    const views = [];
    for (const device of devices) views.push(...(await device(() => {})));
    vi.useRealTimers();
    const [record = createDebt()] = views;
    // Compares whole records, so the devices have to agree on stamps and names as well as on
    // money.
    expect(views).toEqual([record, record, record]);
    expect(new Map(record.payments.map(({ id, amount }) => [id, amount]))).toEqual(paid);
    // In credit mode part of a payment may go to interest, so the balance is checked against the
    // capital parts and not the amounts. One raise of 100 003 and 50 000 of capital give 10 050
    // 003.
    const capital = record.payments.reduce((sum, { capitalApplied = 0 }) => sum + capitalApplied, 0);
    expect(record.currentBalance).toBe(10_000_000 + raised - capital);
  },
);
