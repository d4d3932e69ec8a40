import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { CustomerRecord } from "../../../../customers/customerRecord";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { buildApplication, type StartApplication } from "../buildApplication";
import { onCredit } from "../month/stories/wishes";
import { type Good, getRest, getTotal } from "./notebook";
import { common, type Deeds, HOUR_MS, MINUTE_MS, switchOn, Week, ways } from "./week";

/**
 * `SEEDS=4,5 DAYS=14 npx vitest run weeks/cornerShop` lives other weeks. Goods are sold, delivered and thrown away every day.
 * Besides, these can be switched on one by one, such as `DEEDS=lend,collect`, or all off with `DEEDS=`. All of them are preset:
 *
 * lend            a neighbour pays later
 * collect         and brings a part of it
 * sellByMistake   a sale is voided at once, with a network or without
 * takeHome        the owner takes money out
 */
const { SEEDS = "1", DAYS = "6", DEEDS = "lend,collect,sellByMistake,takeHome" } = process.env;
const DEEDS_A_DAY = 40;
const LIMIT_MS = 900_000;

const EACH = 60;
const perKilo = { weightPricingEnabled: true, weightPricingUnit: "kg" } as const;
const products = [
  { id: "tomato", name: "Tomate", price: 4_800, cost: 3_000, supplier: "market", ...perKilo },
  { id: "potato", name: "Papa", price: 2_600, cost: 1_700, supplier: "market", ...perKilo },
  { id: "cheese", name: "Queso", price: 22_000, cost: 16_000, supplier: "dairy", ...perKilo },
  { id: "milk", name: "Leche", price: 4_200, cost: 3_500, supplier: "dairy" },
  { id: "egg", name: "Huevo", price: 600, cost: 450, supplier: "dairy" },
  { id: "panela", name: "Panela", price: 3_000, cost: 2_333, supplier: "wholesaler" },
  { id: "bread", name: "Pan", price: 500, cost: 300, supplier: "wholesaler" },
];
type Product = (typeof products)[number];
const suppliers = ["market", "dairy", "wholesaler"];
const onShelf: InventoryProduct[] = products.map(({ supplier, ...product }) => ({
  ...common,
  ...product,
  stock: EACH,
}));
const neighbours: CustomerRecord[] = ["Marta Rico", "Jairo Luna", "Tulia Gil", "Pedro Cano"].map((name, place) => {
  return { id: `neighbour-${place}`, name, phone: `300000000${place}` };
});

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "in a corner shop that sells by weight and on credit, every debt is right: seed %i",
  async (seed) => {
    const accounts = ["cash", "nequi", "profit", "capital", "difference"];
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt: new Date(2027, 0, 4, 7) });
    const { choose, shop } = week;
    const [computer, , phone] = shop.devices;
    const stockroom = new Stockroom(week);
    for (const id of suppliers) await week.at("alma").saveSupplier({ id, name: id });
    const { sell, ...others } = listDeeds(week, stockroom);
    const deeds = switchOn({ sell }, others, DEEDS);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      const outageAt = 4 + choose.number(25);
      const visits = suppliers.filter((_, place) => (week.day + place) % 2 === 0);
      for (let count = 0; count < DEEDS_A_DAY; count++) {
        await shop.clock.jump((4 + choose.number(15)) * MINUTE_MS);
        // In the afternoon her son serves too, at the old computer.
        if (phone.isOnline) week.places.alma = count > 20 ? choose.of([phone, computer]) : phone;
        if (count === outageAt) for (const device of shop.devices) device.setOnline(false);
        if (count === outageAt + 4) for (const device of shop.devices) device.setOnline(true);
        if (count % 10 === 9 && phone.isOnline) await stockroom.receive(visits.pop());
        await week.doSomething(deeds, "alma");
      }
      for (const device of shop.devices) device.setOnline(true);
      for (const id of ["tomato", "bread"]) await stockroom.throwAway(id);
      await week.endDay();
      await shop.clock.jump(7 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

interface Lot {
  quantity: number;
  cost: number;
}

/** The units that came in, and what each has cost. The oldest are sold first. */
class Stockroom {
  private readonly lots = new Map<string, Lot[]>();

  constructor(private readonly week: Week) {
    for (const { id, cost } of products) this.add(id, EACH, cost);
  }

  private add(id: string, quantity: number, cost: number): void {
    this.lots.set(id, [...(this.lots.get(id) ?? []), { quantity, cost }]);
    this.week.notebook.moveGoods(id, quantity);
  }

  count(id: string): number {
    return this.week.notebook.countShelf()[id] ?? 0;
  }

  /** Takes units out, and returns what they have cost. */
  takeOut(id: string, quantity: number): number {
    let [left, cost] = [quantity, 0];
    for (const lot of this.lots.get(id) ?? []) {
      const taken = Math.min(left, lot.quantity);
      lot.quantity -= taken;
      left -= taken;
      cost += taken * lot.cost;
    }
    return cost;
  }

  /** A unit comes back to the oldest ones, for what the goods cost by then: the last of a lot has begun the next one. */
  takeBack(id: string): void {
    const [oldest, next] = (this.lots.get(id) ?? []).filter(({ quantity }) => quantity > 0);
    if (oldest?.quantity === 1 && next) oldest.cost = next.cost;
  }

  /**
   * A supplier brings what has run low, on credit, and gets some of what is owed: the oldest debt first. Now and then a credit note
   * lowers one.
   */
  async receive(supplierId: string | undefined): Promise<void> {
    const { choose, notebook } = this.week;
    const low = products.filter(({ id, supplier }) => supplier === supplierId && this.count(id) < 45);
    if (!supplierId || low.length === 0) return;
    const items = low.map(({ id, cost }) => {
      return { productId: id, quantity: 24, unitCost: Math.round((cost * (90 + choose.number(21))) / 5_000) * 50 };
    });
    const application = this.week.at("alma");
    const { payable } = await application.createSupplierPurchase({ supplierId, items, paymentStatus: "credit" });
    for (const { productId, quantity, unitCost } of items) this.add(productId, quantity, unitCost);
    notebook.payables[payable?.id ?? ""] = items.reduce((total, item) => total + item.quantity * item.unitCost, 0);

    const money = notebook.countMoney();
    for (const [payableId, owed] of Object.entries(notebook.payables)) {
      const walletId = choose.of(["cash", "cash", "nequi", "none"]);
      const isCreditNote = walletId === "none";
      const amount = Math.min(owed, isCreditNote ? 2_000 : Math.floor((money[walletId] ?? 0) / 10_000) * 1_000);
      if (amount <= 0) continue;
      await application.paySupplierPayable(payableId, isCreditNote ? { amount, isCreditNote } : { amount, walletId });
      notebook.payables[payableId] = owed - amount;
      if (!isCreditNote) notebook.moveMoney({ [walletId]: -amount, capital: -amount });
    }
    await this.week.compare(`the ${supplierId}'s goods come in`);
  }

  /** Throws away what has gone bad. It is missing at the next count. */
  async throwAway(id: string): Promise<void> {
    const { notebook, shop } = this.week;
    const left = Math.floor(this.count(id));
    this.takeOut(id, this.count(id) - left);
    notebook.moveGoods(id, left - this.count(id));
    await shop.exchange();
    await shop.clock.jump(MINUTE_MS);
    this.week.at("alma").countShelf(id, left);
    await shop.clock.jump(MINUTE_MS);
    await this.week.at("alma").closeCount();
    await this.week.compare(`${left} of ${id} are still good`);
  }
}

function listDeeds(week: Week, stockroom: Stockroom) {
  const { choose, notebook, shop } = week;

  const draw = ({ id, price, weightPricingEnabled }: Product & Partial<typeof perKilo>): Good[] => {
    // The scales show steps of 20 grams.
    const quantity = weightPricingEnabled ? (1 + choose.number(125)) / 50 : 1 + choose.number(4);
    if (quantity > stockroom.count(id)) return [];
    const [units, weight] = weightPricingEnabled ? [1, quantity] : [quantity, undefined];
    const usual = Math.round(price * (weight ?? 1));
    // Now and then a friend gets it cheaper.
    const agreed = choose.number(6) === 0 ? Math.ceil(usual * 0.95) : undefined;
    return Array.from({ length: units }, () => ({
      unit: { productId: id, weight, price: agreed },
      price: agreed ?? usual,
      cost: stockroom.takeOut(id, weight ?? 1),
      takes: { [id]: weight ?? 1 },
    }));
  };
  const drawGoods = () => {
    const first = choose.number(products.length);
    return [...draw(products[first] as Product), ...draw(products[(first + 1) % products.length] as Product)];
  };
  const describe = (goods: readonly Good[]) => goods.map(({ takes }) => JSON.stringify(takes)).join(" ");

  return {
    sell: [
      20,
      async (by) => {
        const goods = drawGoods();
        if (goods.length === 0) return undefined;
        const account = choose.of(["cash", "cash", "cash", "nequi"] as const);
        await week.sell(by, goods, { chosen: ways[account], payments: [{ account, amount: getTotal(goods) }] });
        return describe(goods);
      },
    ],
    lend: [
      20,
      async (by) => {
        const goods = drawGoods();
        if (goods.length === 0) return undefined;
        const chosen = { ...onCredit(""), selectedCustomer: choose.of(neighbours) };
        await week.sell(by, goods, { kind: "credit", chosen, payments: [] });
        return describe(goods);
      },
    ],
    collect: [
      14,
      async (by) => {
        const credit = week.pickOne(notebook.deals.filter((deal) => deal.kind === "credit" && getRest(deal) > 1));
        if (!credit) return undefined;
        const account = choose.of(["cash", "cash", "nequi"]);
        const amount = Math.min(getRest(credit), choose.of([2_000, 5_000, 20_000]));
        const draft = { amount, type: "installment", note: "" } as const;
        const { notice } = await week.at(by).registerPayment(credit.id, draft, account === "cash" ? "" : account);
        notebook.pay(credit, { account, amount, by });
        return `${amount}: ${notice}`;
      },
    ],
    sellByMistake: [
      2,
      async (by) => {
        if (stockroom.count("panela") < 1) return undefined;
        const account = choose.of(["cash", "card", "nequi"] as const);
        const { sold } = await week.at(by).sellAs([{ productId: "panela" }], ways[account]);
        // Often the cloud has yet to hear of it.
        if (week.places[by].isOnline && choose.of([true, false])) await week.at(by).synchronise();
        await shop.clock.jump(MINUTE_MS);
        expect(await week.at(by).voidSale(sold?.id ?? ""), "a panela is voided at once").toBe("void");
        stockroom.takeBack("panela");
        return "a panela";
      },
    ],
    takeHome: [
      1,
      async (by) => {
        const { cash = 0, profit = 0 } = notebook.countMoney();
        if (Math.min(cash, profit) < 10_000) return undefined;
        const notice = await week.at(by).withdraw("profit", 10_000, "cash");
        notebook.moveMoney({ cash: -10_000, profit: -10_000 });
        return notice;
      },
    ],
  } satisfies Deeds;
}
