import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { toIsoDateText } from "../../../../ui/controls/calendarDates";
import { buildApplication, type StartApplication } from "../buildApplication";
import { Lab } from "../converge/lab";
import { openForSeed } from "../converge/openForSeed";
import { monthGoods } from "./goods";
import { byTransfer, coffee, lamp, onCredit, sent } from "./stories/wishes";

/** `SEEDS=4,5,6 npx vitest run year.test.ts` plays other seeds. */
const { SEEDS = "13" } = process.env;
const STEPS = 45;
const LIMIT_MS = 240_000;
const DAY_MS = 86_400_000;
const MONTHS = 14;
const BROUGHT = 6_000;
/** The number of steps after which the books are closed: four times in two or three years. */
const CLOSE_EVERY = 11;

/** A sale as somebody writes it into a paper book. */
interface Sale {
  /** The month of the sale, such as "2027-03". */
  month: string;
  revenue: number;
  profit: number;
  forCouriers: number;
  cash: number;
  nequi: number;
}

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "each month shows what was sold and paid in it, whatever is corrected or sent later, and however often the books are closed: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, monthGoods);
    const { application } = lab.a;
    await application.openAsOwner();
    await application.setUpAccount("nequi", 0);
    const book = new Map<string, Sale>();
    const owed = new Map<string, Sale>();
    /** What was paid of each credit, in turn. */
    const payments = new Map<string, { account: "cash" | "nequi"; amount: number }[]>();
    /** Credit that closed books have counted, with what is owed of it again. */
    const countedBefore = new Map<string, number>();
    let carriedOver = 0;
    const toMonth = (time = Date.now()) => toIsoDateText(new Date(time)).slice(0, 7);

    const drawWish = () => {
      const units = choose.of([[coffee], [lamp], [coffee, lamp, coffee]]);
      const [price, cost] = [sum(units, 12_000, 90_000), sum(units, 8_000, 50_000)];
      const discountPercent = choose.of([0, 0, 10]);
      const forCouriers = choose.of([0, BROUGHT]);
      const revenue = price - (price * discountPercent) / 100;
      const isTransfer = choose.number(2) === 0;
      const total = revenue + forCouriers;
      const paid = { cash: isTransfer ? 0 : total, nequi: isTransfer ? total : 0 };
      const way = forCouriers ? sent(String(forCouriers)) : { hasShipping: false, shippingAmount: "" };
      const payment = isTransfer ? byTransfer("nequi") : { paymentMethod: "Efectivo", financeWalletId: "" };
      const sale = { month: toMonth(), revenue, profit: revenue - cost, forCouriers, ...paid };
      return { units, sale, chosen: { discountPercent, ...way, ...payment } };
    };

    const deeds = {
      async sell() {
        const { units, sale, chosen } = drawWish();
        const { sold } = await application.sellAs(units, chosen);
        if (sold) book.set(sold.id, sale);
      },
      async sellForEarlierDay() {
        const { units, sale, chosen } = drawWish();
        const time = Date.now() - choose.number(60) * DAY_MS;
        const { sold } = await application.sellAs(units, chosen, toIsoDateText(new Date(time)));
        if (sold) book.set(sold.id, { ...sale, month: toMonth(time) });
      },
      async correct() {
        const [id, before] = choose.of([...book].filter(([known]) => known.startsWith("sale")));
        const { units, sale, chosen } = drawWish();
        await lab.send(lab.a);
        const answer = await application.editSale(id, units, chosen);
        if (answer === "changed") book.set(id, { ...sale, month: before.month });
      },
      async lend() {
        const { units, sale, chosen } = drawWish();
        const { sold } = await application.sellAs(units, { ...chosen, ...onCredit("") });
        if (sold) owed.set(sold.id, { ...sale, cash: 0, nequi: 0 });
      },
      async collect() {
        const id = choose.of([...owed.keys(), ...listOwedAgain()]);
        const sale = owed.get(id);
        const rest = sale ? sale.revenue + sale.forCouriers - sale.cash - sale.nequi : (countedBefore.get(id) ?? 0);
        const amount = choose.of([rest, Math.round(rest / 2)]);
        const account = choose.of(["cash", "nequi"] as const);
        const payment = { type: "installment", note: "", amount } as const;
        await application.registerPayment(id, payment, account === "cash" ? "" : account);
        payments.set(id, [...(payments.get(id) ?? []), { account, amount }]);
        if (!sale) {
          countedBefore.set(id, rest - amount);
          return;
        }
        const paid = { ...sale, [account]: sale[account] + amount };
        owed.set(id, paid);
        if (amount < rest) return;
        owed.delete(id);
        book.set(id, { ...paid, month: toMonth() });
      },
      /** The last payment of a credit was a mistake. */
      async takeBack() {
        const id = choose.of([...payments.keys()]);
        const known = payments.get(id) ?? [];
        const last = known.at(-1);
        if (!last) return;
        await lab.send(lab.a);
        await application.deletePayment(id, known.length - 1);
        payments.set(id, known.slice(0, -1));
        const before = countedBefore.get(id);
        if (before !== undefined) {
          countedBefore.set(id, before + last.amount);
          return;
        }
        const sale = owed.get(id) ?? book.get(id);
        book.delete(id);
        if (sale) owed.set(id, { ...sale, [last.account]: sale[last.account] - last.amount });
      },
    };
    const listOwedAgain = () => [...countedBefore].filter(([, rest]) => rest > 0).map(([id]) => id);

    const closeBooks = async () => {
      await lab.send(lab.a);
      await application.readStore();
      expect(await application.closeYear()).toBe("Año cerrado y datos reseteados.");
      carriedOver += add([...book.values()], "forCouriers");
      for (const id of payments.keys()) if (book.has(id)) countedBefore.set(id, 0);
      book.clear();
      await lab.clock.jump(3_600_000);
    };

    for (let step = 0; step < STEPS; step++) {
      await lab.clock.jump(choose.number(40) * DAY_MS + choose.number(24) * 3_600_000);
      await application.renewSession();
      const possible = Object.keys(deeds).filter(
        (name) =>
          (name !== "correct" || [...book.keys()].some((id) => id.startsWith("sale"))) &&
          (name !== "collect" || owed.size > 0 || listOwedAgain().length > 0) &&
          (name !== "takeBack" || payments.size > 0),
      );
      const name = choose.of(possible) as keyof typeof deeds;
      diary.push(`${toIsoDateText(new Date())}: ${name}`);
      await deeds[name]();
      if (step % CLOSE_EVERY === CLOSE_EVERY - 1) await closeBooks();

      const sales = [...book.values()];
      const now = new Date();
      const months = Array.from({ length: MONTHS }, (_, place) => {
        const month = toMonth(new Date(now.getFullYear(), now.getMonth() + place + 1 - MONTHS, 1).getTime());
        const own = sales.filter((sale) => sale.month === month);
        return { revenue: add(own, "revenue"), profit: add(own, "profit") };
      });
      expect(application.readMonths(MONTHS)).toEqual(months);
      const inAccounts = [...sales, ...owed.values()];
      expect(application.readMoney()).toMatchObject({
        cash: add(inAccounts, "cash"),
        nequi: add(inAccounts, "nequi"),
        forCouriers: carriedOver + add(sales, "forCouriers"),
        profit: add(sales, "profit"),
        difference: 0,
      });
      const { profit, capital, stock, collected } = application.readMoney();
      expect(await application.readFirstMoney()).toEqual({ profit, capital, stock, collected });
    }
  },
  LIMIT_MS,
);

test(
  "what a laptop took before it slept over the year's close counts in the new year, on every device",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [till, laptop] = [lab.a.application, lab.b.application];
    await till.setUpAccount("nequi", 0);
    await till.changeTurn("alma", "50000");
    const credit = await till.sellAs([lamp], onCredit("20000"));
    const atDoor = await till.sellAs([lamp], { ...sent(String(BROUGHT)), paymentMethod: "Contra entrega" });
    await lab.meet();
    await till.takeStep(atDoor.ordered?.id ?? "", "send");
    await lab.meet();

    lab.b.setOnline(false);
    await laptop.sellAs([coffee], {});
    await laptop.sellAs([lamp], onCredit("15000"));
    const rest = { type: "installment", note: "", amount: 70_000 } as const;
    await laptop.registerPayment(credit.sold?.id ?? "", rest, "nequi");
    await laptop.takeStep(atDoor.ordered?.id ?? "", "hand over");
    await laptop.withdraw("profit", 31_000, "nequi");
    await lab.clock.jump(2 * DAY_MS);
    await till.renewSession();
    await till.readStore();
    expect(await till.closeYear()).toBe("Año cerrado y datos reseteados.");

    await lab.clock.jump(DAY_MS);
    lab.b.setOnline(true);
    for (const { renewSession, readStore } of [till, laptop]) {
      await renewSession();
      await readStore();
    }
    await lab.meet();
    await lab.readAll();
    for (const { readMoney, listWaiting } of [till, laptop]) {
      expect(await listWaiting()).toEqual([]);
      expect(readMoney()).toMatchObject({
        cash: 12_000 + 15_000 + 20_000,
        nequi: 70_000 - 31_000,
        collected: 90_000 + BROUGHT,
        forCouriers: BROUGHT,
        profit: 4_000 + 40_000 + 40_000 - 31_000,
        capital: 8_000 + 15_000 + 50_000 + 50_000,
        drawer: 50_000 + 20_000 + 12_000 + 15_000,
        difference: 0,
      });
    }
  },
  LIMIT_MS,
);

const sum = (units: readonly (typeof coffee)[], ofCoffee: number, ofLamp: number): number =>
  units.reduce((total, unit) => total + (unit === coffee ? ofCoffee : ofLamp), 0);

const add = (sales: readonly Sale[], name: Exclude<keyof Sale, "month">): number =>
  sales.reduce((total, sale) => total + sale[name], 0);
