import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { toFields } from "../../../../core/rules/cloudValues";
import { buildApplication, type StartApplication } from "../buildApplication";
import { onCredit } from "../month/stories/wishes";
import { type Deal, type Good, getPaid, getRest, getTotal } from "./notebook";
import { fillShelf, type Made, toGood } from "./recipes";
import { type Account, type Deeds, HOUR_MS, MINUTE_MS, switchOn, Week, ways } from "./week";

/**
 * `SEEDS=4,5 DAYS=14 npx vitest run weeks/bakery` lives other weeks. What people do every day always happens. Besides, these
 * can be switched on, such as `DEEDS=callOffCake`. All of them are preset:
 *
 * payRestEarly    a cake is paid before it is baked: the baker still has to see it
 * bakePaidCake    it is finished, and waits to be fetched: nobody has handed it over
 * changeCake      a cake with an advance becomes another one
 * callOffCake     nobody has begun with it: flour and eggs are still there
 */
const { SEEDS = "1", DAYS = "6", DEEDS = "payRestEarly,bakePaidCake,changeCake,callOffCake" } = process.env;
const DEEDS_A_DAY = 25;
const LIMIT_MS = 900_000;

/** What the bakery works with, in grams, and eggs one by one. */
const supplies = [
  { id: "flour", name: "Harina", stock: 100_000, cost: 2.6, sack: 50_000 },
  { id: "sugar", name: "Azúcar", stock: 50_000, cost: 4, sack: 25_000 },
  { id: "egg", name: "Huevos", stock: 900, cost: 500, sack: 180 },
  { id: "butter", name: "Mantequilla", stock: 40_000, cost: 30, sack: 5_000 },
  { id: "coffee", name: "Café", stock: 15_000, cost: 40, sack: 2_500 },
];
const bread: Made[] = [
  { id: "roll", name: "Pan aliñado", price: 1_000, cost: 450, recipe: { flour: 60, sugar: 5, butter: 4 } },
  { id: "croissant", name: "Croissant", price: 3_500, cost: 1_500, recipe: { flour: 45, butter: 25, egg: 0.1 } },
  { id: "espresso", name: "Tinto", price: 2_000, cost: 500, recipe: { coffee: 8 } },
];
const cakes: Made[] = [
  {
    id: "chocolate",
    name: "Torta de chocolate",
    price: 85_000,
    cost: 38_000,
    recipe: { flour: 500, sugar: 400, egg: 6 },
  },
  { id: "sponge", name: "Ponqué", price: 50_000, cost: 20_000, recipe: { flour: 250, sugar: 200, egg: 4 } },
  // The plain cake comes from another bakery.
  { id: "plain", name: "Torta lisa", price: 60_000, cost: 25_000 },
];
const onShelf = fillShelf({ id: "supplies", name: "Insumos", parts: supplies }, bread, cakes);
const breadGoods = bread.map((made) => toGood("supplies", made));
const cakeGoods = cakes.map((made) => toGood("supplies", made));

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "in a bakery each cake is paid, baked and fetched, and the flour is right to the gram: seed %i",
  async (seed) => {
    const accounts = ["cash", "card", "nequi", "profit", "capital", "difference"];
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt: new Date(2027, 2, 1, 6) });
    const { choose, notebook, shop } = week;
    for (const { id, stock } of supplies) notebook.moveGoods(`supplies/${id}`, stock);
    await week.at("alma").saveSupplier({ id: "mill", name: "Molinos del Valle" });
    notebook.drawers.bea = 100_000;
    const orders = new CakeOrders(week);
    const deeds = switchOn(listEverydayDeeds(week, orders), listOtherDeeds(week, orders), DEEDS);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      await week.openDrawer("bea");
      for (const cake of orders.list("ordered").filter(({ dueOn }) => dueOn <= week.day + 1)) await orders.bake(cake);
      for (let count = 0; count < DEEDS_A_DAY; count++) {
        await shop.clock.jump((5 + choose.number(25)) * MINUTE_MS);
        await week.doSomething(deeds, "bea");
      }
      for (const cake of orders.list("baked").filter(({ dueOn }) => dueOn <= week.day)) await orders.handOver(cake);
      await week.closeDrawer("bea");
      await week.endDay();
      await shop.clock.jump(10 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

interface Cake {
  deal: Deal;
  dueOn: number;
  state: "ordered" | "baked" | "fetched";
}

/** The slips above the oven. */
class CakeOrders {
  private readonly cakes: Cake[] = [];

  constructor(private readonly week: Week) {}

  list(state: Cake["state"]): Cake[] {
    const { deals } = this.week.notebook;
    return this.cakes.filter((cake) => cake.state === state && deals.includes(cake.deal));
  }

  add(deal: Deal): void {
    this.cakes.push({ deal, dueOn: this.week.day + 1 + this.week.choose.number(4), state: "ordered" });
  }

  /** Reads the order as the baker's tablet has it. */
  read({ deal }: Cake) {
    const order = this.week.places.ciro.application.getLists().orders.find(({ id }) => id === deal.orderId);
    return { status: order?.status, isCompleted: toFields(order?.customOrder).isCompleted === true };
  }

  async bake(cake: Cake): Promise<void> {
    for (const statusId of ["production", "done"])
      await this.week.at("ciro").changeWork(cake.deal.orderId, { statusId });
    cake.state = "baked";
    await this.week.compare(`${cake.deal.orderId} is baked`);
  }

  /**
   * Hands the cake to whoever fetches it and pays the rest. What was paid before is noted as fetched, which moves
   * nothing else.
   */
  async handOver(cake: Cake): Promise<void> {
    cake.state = "fetched";
    if (getRest(cake.deal) > 0) await this.pay(cake.deal, 1, this.week.choose.of(["cash", "nequi"]));
    else await this.week.at("bea").takeStep(cake.deal.orderId, "hand over");
    await this.week.shop.exchange();
    expect(this.read(cake).status, "a cake that was fetched").toBe("delivered");
    await this.week.compare(`${cake.deal.orderId} is fetched`);
  }

  /** Bea takes the money. Every other day the owner notes the cash, which lies in Bea's drawer all the same. */
  async pay(deal: Deal, share: number, account: "cash" | "nequi"): Promise<string> {
    const amount = Math.round(getRest(deal) * share);
    const isNotedByOwner = account === "cash" && this.week.day % 2 === 0;
    const notice = isNotedByOwner
      ? await this.week.at("alma").payForWork(deal.orderId, share, "", "bea")
      : await this.week.at("bea").payForWork(deal.orderId, share, account === "cash" ? "" : account);
    this.week.notebook.pay(deal, { account, amount, by: "bea" });
    return notice;
  }

  /** Changes the order as somebody has asked on the telephone. */
  async change({ deal }: Cake): Promise<string> {
    const { choose, notebook } = this.week;
    const dearer = cakeGoods.filter(({ price }) => price >= getPaid(deal));
    const goods = [choose.of(dearer.length > 0 ? dearer : cakeGoods), choose.of(breadGoods)];
    const isPaid = getRest(deal) === 0;
    const units = goods.map(({ unit }) => unit);
    expect(await this.week.at("alma").editOrderInCart(deal.orderId, units), "a change by telephone").toBe("changed");
    const [first] = deal.payments;
    deal.goods = goods;
    if (isPaid && first) notebook.pay(deal, { ...first, amount: getRest(deal) });
    return `${describe(goods)} instead`;
  }

  async callOff({ deal }: Cake): Promise<string> {
    const notice = await this.week.at("alma").takeStep(deal.orderId, "cancel");
    this.week.notebook.takeBack(deal, "bea");
    return `${describe(deal.goods)}: ${notice}`;
  }
}

const describe = (goods: readonly Good[]) => `${goods.map(({ unit }) => unit.productId)}`;
const isBakedHere = ({ deal }: Cake) => deal.goods.some((good) => cakeGoods.slice(0, 2).includes(good));

function listEverydayDeeds(week: Week, orders: CakeOrders): Deeds {
  const { choose, notebook, shop } = week;
  const drawBread = (most: number) => Array.from({ length: 1 + choose.number(most) }, () => choose.of(breadGoods));
  const isPaidAtOnce = ({ deal }: Cake) => getRest(deal) === 0 && deal.payments.length === 1;

  return {
    sell: [
      40,
      async (by) => {
        const goods = drawBread(6);
        const account = choose.of<Account>(["cash", "cash", "cash", "nequi", "card"]);
        await week.sell(by, goods, { chosen: ways[account], payments: [{ account, amount: getTotal(goods) }] });
        return describe(goods);
      },
    ],
    orderCake: [
      8,
      async (by) => {
        const goods = [choose.of(cakeGoods), ...drawBread(3)];
        const account = choose.of<Account>(["cash", "nequi", "card"]);
        const chosen = { ...ways[account], downPaymentOrderDraft: "20000" };
        orders.add(await week.sell(by, goods, { kind: "work", chosen, payments: [{ account, amount: 20_000 }] }));
        return `${describe(goods)}, with an advance`;
      },
    ],
    buyCake: [
      3,
      async (by) => {
        const goods = [choose.of(cakeGoods)];
        const account = choose.of<Account>(["cash", "nequi"]);
        const payments = [{ account, amount: getTotal(goods) }];
        orders.add(await week.sell(by, goods, { kind: "work", chosen: ways[account], payments }));
        return describe(goods);
      },
    ],
    payPart: [
      3,
      async () => {
        const cake = week.pickOne(orders.list("ordered").filter(({ deal }) => getRest(deal) > 0));
        return cake && orders.pay(cake.deal, 0.5, choose.of(["cash", "nequi"]));
      },
    ],
    changePaidCake: [
      2,
      async () => {
        const cake = week.pickOne(orders.list("ordered").filter(isPaidAtOnce));
        return cake && orders.change(cake);
      },
    ],
    callOffPlainCake: [
      1,
      async () => {
        const cake = week.pickOne(orders.list("ordered").filter((ordered) => !isBakedHere(ordered)));
        return cake && orders.callOff(cake);
      },
    ],
    lendToOffice: [
      1,
      async (by) => {
        const goods = drawBread(8);
        await week.sell(by, goods, { kind: "credit", chosen: onCredit(""), payments: [] });
        return describe(goods);
      },
    ],
    collectFromOffice: [
      2,
      async (by) => {
        const credit = week.pickOne(notebook.deals.filter((deal) => deal.kind === "credit" && getRest(deal) > 0));
        if (!credit) return undefined;
        const amount = getRest(credit);
        const draft = { amount, type: "installment", note: "" } as const;
        const { notice } = await week.at("alma").registerPayment(credit.id, draft, "nequi");
        notebook.pay(credit, { account: "nequi", amount, by });
        return notice;
      },
    ],
    /** The owner pays out of her purse. */
    buySack: [
      2,
      async () => {
        const { id, sack, cost } = choose.of(supplies);
        const items = [{ productId: "supplies", componentId: id, quantity: sack, unitCost: cost }];
        await week.at("alma").createSupplierPurchase({ supplierId: "mill", items });
        notebook.moveGoods(`supplies/${id}`, sack);
        notebook.moveMoney({ cash: -sack * cost, capital: -sack * cost });
        return id;
      },
    ],
    countFlour: [
      1,
      async () => {
        const found = Math.floor(notebook.countShelf()["supplies/flour"] ?? 0) - 60;
        await shop.exchange();
        await shop.clock.jump(MINUTE_MS);
        week.at("alma").countShelf("component:supplies:flour", found);
        await shop.clock.jump(MINUTE_MS);
        await week.at("alma").closeCount();
        notebook.moveGoods("supplies/flour", found - (notebook.countShelf()["supplies/flour"] ?? 0));
        return `${found} g`;
      },
    ],
  };
}

function listOtherDeeds(week: Week, orders: CakeOrders): Deeds {
  const findWithAdvance = () => week.pickOne(orders.list("ordered").filter(({ deal }) => getRest(deal) > 0));
  return {
    payRestEarly: [
      4,
      async () => {
        const cake = findWithAdvance();
        if (!cake) return undefined;
        await orders.pay(cake.deal, 1, "nequi");
        await week.shop.exchange();
        expect(orders.read(cake), "the work on a cake that is paid, and not baked").toMatchObject({
          isCompleted: false,
        });
        return describe(cake.deal.goods);
      },
    ],
    bakePaidCake: [
      4,
      async () => {
        const cake = week.pickOne(orders.list("ordered").filter(({ deal }) => getRest(deal) === 0));
        if (!cake) return undefined;
        await orders.bake(cake);
        expect(orders.read(cake).status, "a cake that waits to be fetched").not.toBe("delivered");
        return describe(cake.deal.goods);
      },
    ],
    changeCake: [
      4,
      async () => {
        const cake = findWithAdvance();
        return cake && orders.change(cake);
      },
    ],
    callOffCake: [
      4,
      async () => {
        const cake = week.pickOne(orders.list("ordered").filter(isBakedHere));
        return cake && orders.callOff(cake);
      },
    ],
  };
}
