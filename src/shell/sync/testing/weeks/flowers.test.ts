import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { PosSaleState } from "../../../../pos/sale/posSaleState";
import { readOrderAgreement } from "../../../../sales/records/orderAgreement";
import { toIsoDateText } from "../../../../ui/controls/calendarDates";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Person, Unit } from "../counter";
import { eva } from "../customers";
import { byTransfer, sent } from "../month/stories/wishes";
import { type Deal, type Good, getRest, getTotal } from "./notebook";
import { fillShelf, type Made, toGood } from "./recipes";
import { type Account, type Deeds, HOUR_MS, Week, ways } from "./week";

/** `SEEDS=4,5 DAYS=14 npx vitest run weeks/flowers` lives other weeks. */
const { SEEDS = "1", DAYS = "4" } = process.env;
const DEEDS_A_DAY = 20;
const HOURS_OPEN = 10;
const LIMIT_MS = 150_000 * Number(DAYS);
/** What the shop's own courier gets for each bouquet. */
const WAY = 8_000;

/** What stands in the buckets, by the stem. */
const stems = [
  { id: "rose", name: "Rosa", stock: 150 * Number(DAYS) },
  { id: "lily", name: "Lirio", stock: 60 * Number(DAYS) },
];
const single: Made[] = [
  { id: "one-rose", name: "Rosa por tallo", price: 3_000, cost: 750, recipe: { rose: 1 } },
  { id: "one-lily", name: "Lirio por tallo", price: 6_000, cost: 2_500, recipe: { lily: 1 } },
];
const bouquets: Made[] = [
  { id: "dozen", name: "Ramo de 12 rosas", price: 60_000, cost: 9_000, recipe: { rose: 12 } },
  { id: "mixed", name: "Ramo mixto", price: 95_000, cost: 12_000, recipe: { rose: 6, lily: 3 } },
];
const onShelf = fillShelf({ id: "buckets", name: "Flores", parts: stems }, single, bouquets);
const stemGoods = single.map((made) => toGood("buckets", made));
const bouquetGoods = bouquets.map((made) => toGood("buckets", made));

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "before Mother's Day each bouquet is at the right door on its day, and no rose is sold twice: seed %i",
  async (seed) => {
    const accounts = ["cash", "nequi", "collected", "forCouriers", "profit", "capital", "difference"];
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt: new Date(2027, 4, 5, 7) });
    const { notebook, shop } = week;
    for (const { id, stock } of stems) notebook.moveGoods(`buckets/${id}`, stock);
    notebook.drawers.bea = 100_000;
    const orders = new BouquetOrders(week);
    const deeds = listDeeds(week, orders);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      await week.openDrawer("bea");
      for (let count = 0; count < DEEDS_A_DAY; count++) {
        await shop.clock.jump((HOURS_OPEN / DEEDS_A_DAY) * HOUR_MS);
        await week.doSomething(deeds, "bea");
      }
      for (const order of orders.listDue()) await orders.finish(order);
      await week.closeDrawer("bea");
      await week.endDay();
      await shop.clock.jump((24 - HOURS_OPEN) * HOUR_MS);
    }
  },
  LIMIT_MS,
);

interface BouquetOrder {
  deal: Deal;
  dueOn: string;
  isPaidAtDoor: boolean;
}

const getDay = (daysFromNow: number) => toIsoDateText(Date.now() + daysFromNow * 24 * HOUR_MS);
const describe = (goods: readonly Good[]) => `${goods.map(({ unit }) => unit.productId)}`;

/** The slips on the florist's wall. */
class BouquetOrders {
  private readonly slips: BouquetOrder[] = [];

  constructor(private readonly week: Week) {}

  /** Takes an order, and half of its price in advance. */
  async take(by: Person, way = 0, isPaidAtDoor = false): Promise<string> {
    const { week } = this;
    const goods = [week.choose.of(bouquetGoods)];
    const half = getTotal(goods) / 2;
    const chosen = {
      ...(way > 0 ? sent(String(way)) : { selectedCustomer: eva }),
      ...byTransfer("nequi"),
      ...(isPaidAtDoor && { paymentMethod: "Contra entrega", downPaymentMethod: "Transferencia" }),
      downPaymentOrderDraft: String(half),
    };
    const payments = [{ account: "nequi", amount: half }];
    const deal = await week.sell(by, goods, { kind: "work", chosen, payments });
    deal.way = way;
    const slip = { deal, isPaidAtDoor, dueOn: "" };
    this.slips.push(slip);
    return `${describe(goods)}, ${await this.promise(slip)}`;
  }

  async promise(slip: BouquetOrder): Promise<string> {
    slip.dueOn = getDay(this.week.choose.number(3));
    await this.week.at("bea").changeWork(slip.deal.orderId, { dueDate: slip.dueOn });
    return `for ${slip.dueOn}`;
  }

  pick(isMeant: (slip: BouquetOrder) => boolean = () => true): BouquetOrder | undefined {
    return this.week.pickOne(this.slips.filter(isMeant));
  }

  /** Changes the order as somebody has asked on the telephone. */
  async change({ deal }: BouquetOrder, goods: readonly Good[], chosen: Partial<PosSaleState> = {}): Promise<string> {
    const units = goods.map(({ unit }) => unit);
    expect(await this.week.at("alma").editOrderInCart(deal.orderId, units, () => chosen), "a change").toBe("changed");
    deal.goods = goods;
    return `${deal.orderId}: ${describe(goods)}`;
  }

  private read({ deal }: BouquetOrder) {
    const { orders } = this.week.places.ciro.application.getLists();
    return orders.find(({ id }) => id === deal.orderId) ?? expect.fail(`the florist doesn't know of ${deal.orderId}`);
  }

  /** Returns what has to be made today. The florist's tablet shows every order as it was agreed on last. */
  listDue(): BouquetOrder[] {
    for (const slip of this.slips)
      expect(readOrderAgreement(this.read(slip)), `what is agreed on for ${slip.deal.orderId}`).toMatchObject({
        dueDate: slip.dueOn,
        deliveryAddress: slip.deal.way ? eva.address : "",
        balanceDue: getRest(slip.deal),
      });
    return this.slips.filter(({ dueOn }) => dueOn === getDay(0));
  }

  /** Makes the bouquet, has it fetched or brings it, and takes the rest of the money. */
  async finish(slip: BouquetOrder): Promise<void> {
    const { week } = this;
    const { deal, isPaidAtDoor } = slip;
    const { orderId } = deal;
    this.slips.splice(this.slips.indexOf(slip), 1);
    for (const statusId of ["production", "done"]) await week.at("ciro").changeWork(orderId, { statusId });
    await week.compare(`${orderId} is made`);
    const account = isPaidAtDoor ? "collected" : week.choose.of(["cash", "nequi"]);
    if (!isPaidAtDoor) await week.at("bea").payForWork(orderId, 1, account === "cash" ? "" : account);
    if (deal.way) for (const step of ["send", "hand over"] as const) await week.at("bea").takeStep(orderId, step);
    week.notebook.pay(deal, { account, amount: getRest(deal), by: "bea" });
    await week.compare(`${orderId} is delivered and paid: ${account}`);
    expect(this.read(slip).status, `${orderId} in the evening`).toBe("delivered");
  }
}

function listDeeds(week: Week, orders: BouquetOrders): Deeds {
  const { choose, notebook } = week;
  return {
    sellStems: [
      8,
      async (by) => {
        const goods = Array.from({ length: 1 + choose.number(5) }, () => choose.of(stemGoods));
        const account = choose.of<Account>(["cash", "nequi"]);
        await week.sell(by, goods, { chosen: ways[account], payments: [{ account, amount: getTotal(goods) }] });
        return describe(goods);
      },
    ],
    /** What bouquets need isn't there for others, though it still stands in the bucket. */
    askForTooMany: [
      1,
      async (by) => {
        const left = notebook.countShelf()["buckets/rose"] ?? 0;
        const { sold } = await week.at(by).sellAs(Array<Unit>(left + 1).fill({ productId: "one-rose" }), {});
        expect(sold, `${left + 1} roses, where ${left} are free`).toBeUndefined();
        return `${left + 1} roses, in vain`;
      },
    ],
    orderToFetch: [3, (by) => orders.take(by)],
    orderToDoor: [3, (by) => orders.take(by, WAY)],
    orderAndPayAtDoor: [3, (by) => orders.take(by, WAY, true)],
    addStem: [
      3,
      async () => {
        const slip = orders.pick();
        return slip && orders.change(slip, [...slip.deal.goods, choose.of(stemGoods)]);
      },
    ],
    changeDay: [
      3,
      async () => {
        const slip = orders.pick();
        return slip && orders.promise(slip);
      },
    ],
    bringInstead: [
      3,
      async () => {
        const slip = orders.pick(({ deal }) => !deal.way);
        if (!slip) return undefined;
        slip.deal.way = WAY;
        return orders.change(slip, slip.deal.goods, sent(String(WAY)));
      },
    ],
  };
}
