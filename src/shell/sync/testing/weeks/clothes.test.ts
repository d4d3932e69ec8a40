import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Person } from "../counter";
import { onCredit } from "../month/stories/wishes";
import { type Deal, type Good, getRest, getTotal, isCashOf } from "./notebook";
import { type Account, common, type Deeds, HOUR_MS, MINUTE_MS, switchOn, Week, ways } from "./week";

/**
 * `SEEDS=4,5 DAYS=14 npx vitest run weeks/clothes` lives other weeks. What people do every day always happens. Besides, there
 * is what each shop meets now and then. `DEEDS=paySupplier` plays one of it alone:
 *
 * returnToColleague      a customer brings back what a colleague sold for cash
 * exchangeAtColleague    the same, and takes another size along
 * callOffAtColleague     made-to-order work or a credit is called off, and a colleague had taken the money
 * paySupplier            out of one's own drawer
 * payByTransfer          a supplier: the money leaves a bank, and no drawer
 * takeHome               the owner takes money out of a colleague's drawer
 */
const ALL_DEEDS = "returnToColleague,exchangeAtColleague,callOffAtColleague,paySupplier,payByTransfer,takeHome";
const { SEEDS = "1", DAYS = "6", DEEDS = ALL_DEEDS } = process.env;
const DEEDS_A_DAY = 26;
const LIMIT_MS = 150_000 * Number(DAYS);

/** How many there are of each, which is enough until the last day. */
const EACH = Math.max(400, 5 * Number(DAYS));
const clothes = [
  { id: "shirt", name: "Camisa", price: 60_000, cost: 35_000, sizes: ["s", "m", "l"] },
  { id: "jeans", name: "Jean", price: 120_000, cost: 70_000, sizes: ["28", "30", "32"] },
  { id: "blouse", name: "Blusa", price: 45_000, cost: 20_000, sizes: ["s", "m"] },
];
const accessories = [
  { id: "socks", name: "Medias", price: 8_000, cost: 4_000 },
  { id: "cap", name: "Gorra", price: 25_000, cost: 12_000 },
];
const onShelf: InventoryProduct[] = [
  ...clothes.map(({ sizes, ...product }) => ({
    ...common,
    ...product,
    stock: sizes.length * EACH,
    variants: sizes.map((size) => {
      const barcodes = [{ code: `${product.id}-${size}`, quantity: EACH }];
      return { id: size, name: size.toUpperCase(), stock: EACH, barcodes };
    }),
  })),
  ...accessories.map((product) => ({ ...common, ...product, stock: EACH, barcode: product.id })),
  { ...common, id: "dress", name: "Vestido a la medida", price: 200_000, cost: 90_000, stock: 0, madeToOrder: true },
];

const sized: Good[] = clothes.flatMap(({ id, price, cost, sizes }) =>
  sizes.map((size) => {
    const unit = { productId: id, variantId: size, code: `${id}-${size}` };
    return { unit, price, cost, takes: { [`${id}/${size}`]: 1 } };
  }),
);
const small: Good[] = accessories.map(({ id, price, cost }) => {
  return { unit: { productId: id, code: id }, price, cost, takes: { [id]: 1 } };
});
const dress: Good = { unit: { productId: "dress" }, price: 200_000, cost: 90_000, takes: {} };

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "in a clothing shop each drawer holds what its cashier was given: seed %i",
  async (seed) => {
    const accounts = ["cash", "card", "nequi", "bancolombia", "profit", "capital", "stock", "difference"];
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt: new Date(2027, 2, 1, 8) });
    const { choose, notebook } = week;
    for (const { takes, cost } of [...sized, ...small])
      for (const place of Object.keys(takes)) notebook.moveGoods(place, EACH, cost);
    await week.at("alma").saveSupplier({ id: "supplier", name: "Telas del Norte" });
    const deeds = switchOn(listEverydayDeeds(week), listOtherDeeds(week), DEEDS);
    Object.assign(notebook.drawers, { alma: 300_000, bea: 300_000, ciro: 300_000 });

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      const team = choose.of<Person[]>([
        ["bea", "ciro"],
        ["ciro", "bea"],
        ["bea"],
        ["bea", "ciro", "alma"],
        ["alma", "ciro"],
      ]);
      for (const person of team) await week.openDrawer(person);
      if (team.includes("bea")) await giveBackAfterNight(week);
      for (let count = 0; count < DEEDS_A_DAY; count++) {
        await week.shop.clock.jump((5 + choose.number(25)) * MINUTE_MS);
        await week.doSomething(deeds, choose.of(team));
      }
      for (const person of team) await week.closeDrawer(person);
      await week.endDay();
      await week.shop.clock.jump(10 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

const list = ({ notebook }: Week, kind: Deal["kind"]) => notebook.deals.filter((deal) => deal.kind === kind);
const findSale = (week: Week, isMeant: (sale: Deal) => boolean) =>
  week.pickOne(list(week, "sale").filter((sale) => sale.day > week.day - 5 && isMeant(sale)));
const describe = (goods: readonly Good[]) => `${goods.map(({ unit }) => unit.code ?? unit.productId)}`;

/** The open turn of this person, as it is called on Alma's device. */
const findTurnOf = (week: Week, by: Person) =>
  week
    .at("alma")
    .getLists()
    .shifts.find(({ status, profileId }) => status === "open" && profileId === by)?.id;

/** Returns the same goods, one of them in another size. */
function changeSize({ choose }: Week, goods: readonly Good[]): readonly Good[] {
  const place = goods.findIndex((good) => sized.includes(good));
  const others = sized.filter(({ unit }) => unit.productId === goods[place]?.unit.productId);
  return place < 0 ? goods : goods.with(place, choose.of(others));
}

/** Voids a sale. Bea asks the owner before she does. */
async function voidSale(week: Week, by: Person, { id }: Deal): Promise<void> {
  if (by !== "bea") {
    expect(await week.at(by).voidSale(id), `${by} voids ${id}`).toBe("void");
    return;
  }
  const requestId = `deletion-of-${id}`;
  expect(await week.at(by).askToDelete(id, requestId, by)).toBe(true);
  await week.shop.exchange();
  expect(await week.at("alma").answerRequest(requestId, "approved", "Alma")).toContain("aprobada");
}

/** Lets Bea ask in the evening. The customer comes again once the owner has agreed. */
async function askBeforeNight(week: Week, by: Person): Promise<string | undefined> {
  const sale = by === "bea" ? findSale(week, (sold) => isCashOf(by, sold)) : undefined;
  if (!sale) return undefined;
  expect(await week.at(by).askToDelete(sale.id, `${LATE_REQUEST}${sale.id}`, by)).toBe(true);
  // Nobody else deals with it until then.
  sale.day = Number.NEGATIVE_INFINITY;
  return describe(sale.goods);
}
const LATE_REQUEST = "late-deletion-of-";

async function giveBackAfterNight(week: Week): Promise<void> {
  for (const sale of list(week, "sale").filter(({ day }) => day === Number.NEGATIVE_INFINITY)) {
    expect(await week.at("alma").answerRequest(`${LATE_REQUEST}${sale.id}`, "approved", "Alma")).toContain("aprobada");
    week.notebook.takeBack(sale, "bea");
    await week.compare(`bea gives back ${describe(sale.goods)} after a night`);
  }
}

/** Changes a sale. Whoever isn't the owner asks her first. */
async function askToEdit(week: Week, by: Person, { id }: Deal): Promise<void> {
  const requestId = `edit-${week.shop.diary.length}-of-${id}`;
  expect(await week.at(by).askToEdit(id, requestId, by)).toBe(true);
  await week.shop.exchange();
  expect(await week.at("alma").answerRequest(requestId, "approved", "Alma")).toContain("aprobada");
  await week.shop.exchange();
}

async function takeBack(week: Week, by: Person, sale: Deal | undefined): Promise<string | undefined> {
  if (!sale) return undefined;
  await voidSale(week, by, sale);
  week.notebook.takeBack(sale, by);
  return describe(sale.goods);
}

/** The sale is deleted, and made anew with another size: no money moves. */
async function exchange(week: Week, by: Person, sale: Deal | undefined): Promise<string | undefined> {
  const [payment, second] = sale?.payments ?? [];
  if (!sale || !payment || second) return undefined;
  await voidSale(week, by, sale);
  await week.shop.exchange();
  const goods = changeSize(week, sale.goods);
  const units = goods.map(({ unit }) => unit);
  const { sold } = await week.at(by).sellAs(units, ways[payment.account as Account]);
  // From now on it is a sale of whoever made it anew.
  Object.assign(sale, { id: sold?.id, goods, payments: [{ ...payment, by }] });
  return `${describe(goods)} for what ${payment.by} had sold`;
}

/** Calls a deal off. Whoever wants no dress, or brings back what they took on credit, gets back what they have paid. */
async function callOff(week: Week, by: Person, deal: Deal | undefined): Promise<string | undefined> {
  if (!deal || by === "bea") return undefined;
  const notice = await week.at(by).takeStep(deal.orderId, "cancel");
  week.notebook.takeBack(deal, by);
  return notice;
}

function listEverydayDeeds(week: Week): Deeds {
  const { choose, notebook, shop } = week;
  const drawGoods = () => Array.from({ length: 1 + choose.number(3) }, () => choose.of([...sized, ...small]));
  const findUnpaid = (kind: Deal["kind"]) => week.pickOne(list(week, kind).filter((deal) => getRest(deal) > 0));

  return {
    sell: [
      35,
      async (by) => {
        const goods = drawGoods();
        const account = choose.of<Account>(["cash", "cash", "cash", "card", "nequi", "bancolombia"]);
        await week.sell(by, goods, { chosen: ways[account], payments: [{ account, amount: getTotal(goods) }] });
        return `${describe(goods)}, ${account}`;
      },
    ],
    sellMixed: [
      5,
      async (by) => {
        const goods = drawGoods();
        const [cash, rest] = [5_000, getTotal(goods) - 5_000];
        const paymentBreakdown = [
          { method: "Efectivo", baseAmount: String(cash) },
          { method: "Transferencia", baseAmount: String(rest) },
        ];
        await week.sell(by, goods, {
          chosen: { paymentMethod: "Mixto", paymentBreakdown, financeWalletId: "nequi" },
          payments: [
            { account: "cash", amount: cash },
            { account: "nequi", amount: rest },
          ],
        });
        return describe(goods);
      },
    ],
    sellByMistake: [
      3,
      async (by) => {
        const goods = drawGoods();
        const sale = await week.sell(by, goods, { payments: [{ account: "cash", amount: getTotal(goods) }] });
        // Often the cloud has yet to hear of it.
        if (choose.of([true, false])) await week.at(by).synchronise();
        await shop.clock.jump(MINUTE_MS);
        expect(await week.at(by).voidSale(sale.id), `${by} voids ${sale.id} at once`).toBe("void");
        notebook.takeBack(sale, by);
        return describe(goods);
      },
    ],
    correctColleague: [
      2,
      async (by) => {
        const goods = drawGoods();
        const units = goods.map(({ unit }) => unit);
        const tooMany = [...units, choose.of(small).unit];
        const { sold } = await week.at(by).sellAs(tooMany, {});
        await shop.exchange();
        expect(await week.at("alma").editSale(sold?.id ?? "", units), `alma corrects what ${by} sold`).toBe("changed");
        week.note(by, { id: sold?.id ?? "", goods }, [{ account: "cash", amount: getTotal(goods) }]);
        return `${describe(goods)}, and not ${tooMany.length}`;
      },
    ],
    askBeforeNight: [1, (by) => askBeforeNight(week, by)],
    sellSavedCart: [
      3,
      async (by) => {
        const good = choose.of(sized);
        expect(await week.at(by).putAside([good.unit])).toBe(true);
        await shop.exchange();
        await shop.clock.jump(20 * MINUTE_MS);
        const { application } = week.places[by];
        const known = application.getLists().sales;
        const notice = await application.chargeSavedCart();
        const sale = application.getLists().sales.find(({ id }) => !known.some((other) => other.id === id));
        week.note(by, { id: sale?.id ?? "", goods: [good] }, [{ account: "cash", amount: good.price }]);
        return notice;
      },
    ],
    takeBack: [
      3,
      (by) =>
        takeBack(
          week,
          by,
          findSale(week, (sale) => isCashOf(by, sale)),
        ),
    ],
    exchange: [
      3,
      (by) =>
        exchange(
          week,
          by,
          findSale(week, (sale) => isCashOf(by, sale)),
        ),
    ],
    changeSize: [
      3,
      async (by) => {
        const sale = findSale(week, () => true);
        if (!sale) return undefined;
        const goods = changeSize(week, sale.goods);
        const units = goods.map(({ unit }) => unit);
        if (by !== "alma") await askToEdit(week, by, sale);
        expect(await week.at(by).editSale(sale.id, units), `another size in ${sale.id}`).toBe("changed");
        sale.goods = goods;
        return describe(goods);
      },
    ],
    lend: [
      3,
      async (by) => {
        const goods = [choose.of(sized), ...drawGoods()];
        const amount = choose.of([10_000, 20_000]);
        const account = choose.of(["cash", "card"]);
        const chosen = onCredit(String(amount), account === "card" ? "Tarjeta" : "Efectivo");
        await week.sell(by, goods, { kind: "credit", chosen, payments: [{ account, amount }] });
        return describe(goods);
      },
    ],
    collect: [
      5,
      async (by) => {
        const credit = findUnpaid("credit");
        if (!credit) return undefined;
        const account = choose.of(["cash", "nequi", "card"]);
        const amount = Math.min(getRest(credit), choose.of([10_000, 30_000, getRest(credit)]));
        const draft = { amount, type: "installment", note: "" } as const;
        // Alma may note what her cashier took.
        const [writer, taken] =
          account === "cash" && choose.of([true, false])
            ? (["alma", { ...draft, shiftId: findTurnOf(week, by) }] as const)
            : [by, draft];
        const { notice } = await week.at(writer).registerPayment(credit.id, taken, account === "cash" ? "" : account);
        notebook.pay(credit, { account, amount, by });
        return notice;
      },
    ],
    collectByMistake: [
      1,
      async (by) => {
        const credit = findUnpaid("credit");
        if (!credit) return undefined;
        const draft = { amount: 5_000, type: "installment", note: "" } as const;
        await week.at(by).registerPayment(credit.id, draft);
        return (await week.at(by).undoLastPayment()).notice;
      },
    ],
    orderDress: [
      2,
      async (by) => {
        const account = choose.of(["cash", "nequi"] as const);
        const chosen = { ...ways[account], downPaymentOrderDraft: "50000" };
        await week.sell(by, [dress], { kind: "work", chosen, payments: [{ account, amount: 50_000 }] });
        return account;
      },
    ],
    handOverDress: [
      2,
      async (by) => {
        const work = findUnpaid("work");
        if (!work) return undefined;
        const account = choose.of(["cash", "nequi", "card"]);
        const notice = await week.at(by).payForWork(work.orderId, 1, account === "cash" ? "" : account);
        notebook.pay(work, { account, amount: getRest(work), by });
        return notice;
      },
    ],
    receiveGoods: [
      2,
      async () => {
        const { unit, price, cost } = choose.of(small);
        const notice = await week.at("alma").receiveGoods(unit, 5, price, cost);
        notebook.moveGoods(unit.productId, 5, cost);
        return notice;
      },
    ],
  };
}

function listOtherDeeds(week: Week): Deeds {
  const { choose, notebook } = week;
  return {
    returnToColleague: [
      4,
      (by) =>
        takeBack(
          week,
          by,
          findSale(week, (sale) => !isCashOf(by, sale)),
        ),
    ],
    exchangeAtColleague: [
      4,
      (by) =>
        exchange(
          week,
          by,
          findSale(week, (sale) => !isCashOf(by, sale)),
        ),
    ],
    callOffAtColleague: [
      4,
      (by) => {
        const open = [...list(week, "credit"), ...list(week, "work")].filter((deal) => getRest(deal) > 0);
        return callOff(week, by, week.pickOne(open.filter((deal) => !isCashOf(by, deal))));
      },
    ],
    paySupplier: [
      2,
      async (by) => {
        const { unit, cost } = choose.of(small);
        const amount = 5 * cost;
        if ((notebook.drawers[by] ?? 0) < amount) return undefined;
        const items = [{ productId: unit.productId, quantity: 5, unitCost: cost }];
        const shiftId = week.at(by).proposeDrawer(amount);
        await week.at(by).createSupplierPurchase({ supplierId: "supplier", items, shiftId });
        notebook.moveGoods(unit.productId, 5, cost);
        notebook.moveMoney({ cash: -amount, capital: -amount }, by);
        return `${amount}`;
      },
    ],
    payByTransfer: [
      2,
      async () => {
        const { unit, cost } = choose.of(small);
        const items = [{ productId: unit.productId, quantity: 200, unitCost: cost }];
        const amount = 200 * cost;
        await week.at("alma").createSupplierPurchase({ supplierId: "supplier", items, walletId: "bancolombia" });
        notebook.moveGoods(unit.productId, 200, cost);
        notebook.moveMoney({ bancolombia: -amount, capital: -amount });
        return `${amount}`;
      },
    ],
    takeHome: [
      2,
      async (by) => {
        if ((notebook.countMoney().profit ?? 0) < 20_000) return undefined;
        if ((notebook.drawers[by] ?? 0) < 20_000) return undefined;
        const notice = await week.at("alma").withdraw("profit", 20_000, "cash", findTurnOf(week, by));
        notebook.moveMoney({ cash: -20_000, profit: -20_000 }, by);
        return notice;
      },
    ],
  };
}
