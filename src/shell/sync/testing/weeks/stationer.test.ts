import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { PosSaleState } from "../../../../pos/sale/posSaleState";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Person } from "../counter";
import { onCredit } from "../month/stories/wishes";
import { type Deal, type Good, getRest, getTotal } from "./notebook";
import { common, type Deeds, HOUR_MS, MINUTE_MS, Week } from "./week";

/** `SEEDS=4,5 DAYS=14 npx vitest run weeks/stationer` lives other weeks. */
const { SEEDS = "1", DAYS = "3" } = process.env;
const DEEDS_A_DAY = 18;
const LIMIT_MS = 150_000 * Number(DAYS);
/** How many there are of each, which is enough until the last day. */
const EACH = 20_000;

const rulings = ["squared", "ruled"];
const notebooks = [
  { id: "sewn", name: "Cuaderno cosido", price: 4_500, cost: 3_000 },
  { id: "subjects", name: "Cuaderno de 5 materias", price: 18_900, cost: 13_500 },
];
const small = [
  { id: "copy", name: "Fotocopia", price: 100, cost: 40 },
  { id: "glue", name: "Pegante", price: 4_200, cost: 2_700 },
];
/** Both take pencils out of one box. */
const packs = [
  { id: "pencil", name: "Lápiz", price: 1_200, cost: 600, quantity: 1 },
  { id: "dozen", name: "Lápices x 12", price: 12_000, cost: 7_200, quantity: 12 },
];
const box = { groupId: "pencils", componentGroupId: "pencils", componentId: "hb" };
const onShelf: InventoryProduct[] = [
  ...notebooks.map((product) => {
    const variants = rulings.map((id) => ({ id, name: id, stock: EACH }));
    return { ...common, ...product, stock: rulings.length * EACH, variants };
  }),
  ...small.map((product) => ({ ...common, ...product, stock: EACH })),
  ...packs.map(({ quantity, ...product }) => ({
    ...common,
    ...product,
    stock: 0,
    componentStockEnabled: true,
    componentGroupId: "pencils",
    componentGroupIds: ["pencils"],
    componentRequirements: [{ ...box, quantity }],
  })),
  {
    ...common,
    id: "pencils",
    name: "Lápices sueltos",
    inventoryItemType: "component_group",
    componentGroup: true,
    stock: EACH,
    componentItems: [{ id: "hb", name: "HB", stock: EACH }],
  },
];

const goods: Good[] = [
  ...notebooks.flatMap(({ id: productId, price, cost }) =>
    rulings.map((variantId) => {
      return { unit: { productId, variantId }, price, cost, takes: { [`${productId}/${variantId}`]: 1 } };
    }),
  ),
  ...small.map(({ id, price, cost }) => ({ unit: { productId: id }, price, cost, takes: { [id]: 1 } })),
  ...packs.map(({ id, price, cost, quantity }) => {
    return { unit: { productId: id }, price, cost, takes: { "pencils/hb": quantity } };
  }),
];

/** What a family has bought or owes, at so many percent less. */
interface SchoolList extends Deal {
  percent: number;
}

const isDiscount = ({ unit }: Good) => unit.productId === "";
const leaveOutDiscount = (list: readonly Good[]) => list.filter((good) => !isDiscount(good));
const getUnits = (list: readonly Good[]) => leaveOutDiscount(list).map(({ unit }) => unit);

/** The notebook has the discount as a line of its own, which costs less than nothing. */
function takeOff(percent: number, list: readonly Good[]): readonly Good[] {
  const price = -(getTotal(list) * percent) / 100;
  return percent ? [...list, { unit: { productId: "" }, price, cost: 0, takes: {} }] : list;
}

const split = (cash: number, nequi: number): Partial<PosSaleState> => ({
  paymentMethod: "Mixto",
  financeWalletId: "nequi",
  paymentBreakdown: [
    { method: "Efectivo", baseAmount: String(cash) },
    { method: "Transferencia", baseAmount: String(nequi) },
  ],
});

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "before school begins, each list is paid, changed and brought back to the peso: seed %i",
  async (seed) => {
    const accounts = ["cash", "card", "nequi", "profit", "capital"];
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt: new Date(2027, 0, 18, 8) });
    const { choose, notebook } = week;
    const places = new Set(goods.flatMap(({ takes }) => Object.keys(takes)));
    for (const place of places) notebook.moveGoods(place, EACH);
    Object.assign(notebook.drawers, { bea: 200_000, ciro: 200_000 });
    const deeds = listDeeds(week);
    const team: Person[] = ["bea", "ciro"];
    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      for (const person of team) await week.openDrawer(person);
      for (let count = 0; count < DEEDS_A_DAY; count++) {
        await week.shop.clock.jump((5 + choose.number(25)) * MINUTE_MS);
        await week.doSomething(deeds, choose.of(team));
      }
      for (const person of team) await week.closeDrawer(person);
      await week.endDay();
      await week.shop.clock.jump(12 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

function listDeeds(week: Week): Deeds {
  const { choose, notebook, shop } = week;
  const list = (kind: Deal["kind"]) => notebook.deals.filter((deal) => deal.kind === kind) as SchoolList[];
  const findUnpaid = () => week.pickOne(list("credit").filter((deal) => getRest(deal) > 0));

  function drawList(most: number): readonly Good[] {
    const drawn = Array.from({ length: 2 + choose.number(most) }, () => choose.of(goods));
    // The till lists equal ones together, and gives them back so.
    return drawn.sort((one, other) => goods.indexOf(one) - goods.indexOf(other));
  }

  /** Makes the sale another list. What it costs more or less is settled in cash, where that is done. */
  async function change(by: Person, wish: (sold: readonly Good[]) => readonly Good[]): Promise<string | undefined> {
    const sale = week.pickOne(list("sale"));
    if (!sale) return undefined;
    const changed = takeOff(sale.percent, wish(leaveOutDiscount(sale.goods)));
    const difference = getTotal(changed) - getTotal(sale.goods);
    const sumUp = (name: string) =>
      sale.payments.reduce((sum, { account, amount }) => sum + (account === name ? amount : 0), 0);
    const [cash, nequi] = [sumUp("cash") + difference, sumUp("nequi")];
    if (cash <= 0 || changed.length === 0) return undefined;
    const requestId = `edit-${shop.diary.length}-of-${sale.id}`;
    expect(await week.at(by).askToEdit(sale.id, requestId, by)).toBe(true);
    await shop.exchange();
    expect(await week.at("alma").answerRequest(requestId, "approved", "Alma")).toContain("aprobada");
    await shop.exchange();
    const chosen = nequi > 0 ? split(cash, nequi) : {};
    expect(await week.at(by).editSale(sale.id, getUnits(changed), chosen), `${by} changes ${sale.id}`).toBe("changed");
    sale.goods = changed;
    notebook.pay(sale, { account: "cash", amount: difference, by });
    return `${sale.id}, which costs ${difference} more`;
  }

  return {
    sell: [
      8,
      async (by) => {
        const percent = choose.of([0, 0, 5, 10]);
        const wanted = takeOff(percent, drawList(30));
        const nequi = choose.of([0, Math.floor(getTotal(wanted) / 2_000) * 1_000]);
        const cash = getTotal(wanted) - nequi;
        const chosen = { discountPercent: percent, ...(nequi > 0 && split(cash, nequi)) };
        const { sold, notice } = await week.at(by).sellAs(getUnits(wanted), chosen);
        const payments = [
          { account: "cash", amount: cash },
          { account: "nequi", amount: nequi },
        ];
        const id = sold?.id ?? expect.fail(notice);
        Object.assign(week.note(by, { id, goods: wanted }, payments), { percent });
        return `${id}: ${getTotal(wanted)}, ${percent} % less, ${nequi} by Nequi`;
      },
    ],
    sellQuoted: [
      4,
      async (by) => {
        const [quoted, more] = [drawList(10), drawList(3)];
        expect(await week.at(by).putAside(getUnits(quoted))).toBe(true);
        await shop.exchange();
        await shop.clock.jump(3 * HOUR_MS);
        const seller = choose.of<Person>(["bea", "ciro"]);
        const application = week.at(seller);
        expect(await application.addToSavedCart(getUnits(more))).toBe(true);
        await shop.exchange();
        const known = new Set(application.getLists().sales.map(({ id }) => id));
        const notice = await application.chargeSavedCart();
        const id = application.getLists().sales.find((sale) => !known.has(sale.id))?.id ?? expect.fail(notice);
        const wanted = [...quoted, ...more];
        const payments = [{ account: "cash", amount: getTotal(wanted) }];
        Object.assign(week.note(seller, { id, goods: wanted }, payments), { percent: 0 });
        return `${seller} charges ${id}`;
      },
    ],
    exchange: [4, (by) => change(by, (sold) => sold.with(choose.number(sold.length), choose.of(goods)))],
    bringBack: [3, (by) => change(by, (sold) => sold.slice(choose.number(3)))],
    takeBack: [
      3,
      async (by) => {
        const sale = by === "ciro" && week.pickOne(list("sale"));
        if (!sale) return undefined;
        expect(await week.at(by).voidSale(sale.id), `${by} voids ${sale.id}`).toBe("void");
        notebook.takeBack(sale, by);
        return sale.id;
      },
    ],
    lend: [
      3,
      async (by) => {
        const percent = choose.of([0, 5]);
        const wanted = drawList(30);
        const chosen = { ...onCredit("1000"), discountPercent: percent };
        const payments = [{ account: "cash", amount: 1_000 }];
        const credit = await week.sell(by, wanted, { kind: "credit", chosen, payments });
        Object.assign(credit, { percent, goods: takeOff(percent, wanted) });
        return `${credit.id}: ${getTotal(credit.goods)}`;
      },
    ],
    addToCredit: [
      3,
      async () => {
        const credit = findUnpaid();
        if (!credit) return undefined;
        const changed = takeOff(credit.percent, [...leaveOutDiscount(credit.goods), choose.of(goods)]);
        expect(await week.at("alma").editOrderInCart(credit.orderId, getUnits(changed))).toBe("changed");
        credit.goods = changed;
        return credit.id;
      },
    ],
    collect: [
      5,
      async (by) => {
        const credit = findUnpaid();
        if (!credit) return undefined;
        const account = choose.of(["cash", "nequi", "card"]);
        const amount = choose.of([Math.min(getRest(credit), 10_000), getRest(credit)]);
        const draft = { amount, type: "installment", note: "" } as const;
        const { notice } = await week.at(by).registerPayment(credit.id, draft, account === "cash" ? "" : account);
        notebook.pay(credit, { account, amount, by });
        return `${amount} for ${credit.id}: ${notice}`;
      },
    ],
    callOff: [
      1,
      async (by) => {
        const credit = by === "ciro" && findUnpaid();
        if (!credit) return undefined;
        const notice = await week.at(by).takeStep(credit.orderId, "cancel");
        notebook.takeBack(credit, by);
        return notice;
      },
    ],
  };
}
