import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { ServiceError } from "../../../../../backend/errors";
import { TABLE_COLLECTION } from "../../../../../backend/restaurant/tables";
import { sampleRestaurantSettings } from "../../../../../backend/samples/restaurant/settings";
import { findDrawerFor, listPaidDrawers } from "../../../../finance/drawer/reachableDrawers";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { buildApplication, type StartApplication } from "../buildApplication";
import { type Deal, type Good, getTotal } from "./notebook";
import { RestaurantStaff } from "./restaurantStaff";
import { common, type Deeds, HOUR_MS, MINUTE_MS, switchOn, Week, ways } from "./week";

/**
 * `SEEDS=4,5 DAYS=14 npx vitest run weeks/restaurant` lives other weeks. What people do every evening always happens. Besides,
 * these can be chosen, such as `DEEDS=payCourier`:
 *
 * payCourier      out of the drawer: it is an expense, and the cashier's turn knows of it
 * shareTips       out of the drawer, among the staff
 * paySupplier     out of the drawer, and the owner enters the purchase later: it is paid once
 * giveBack        the cashier gives back what a wrong dish has cost, and the owner ends that bill
 * sellEarly       wine is served out of a box that the owner enters later, and is told to count it
 */
const { SEEDS = "21", DAYS = "3", DEEDS = "payCourier,shareTips,paySupplier,giveBack,sellEarly" } = process.env;
const DEEDS_AN_EVENING = 45;
const LIMIT_MS = 900_000;

const tables = ["1", "2", "3", "4"];

/** What lies in the pantry, in kilos. */
const pantry = [
  { id: "chicken", name: "Pollo", stock: 60, cost: 14_000 },
  { id: "potato", name: "Papa", stock: 90, cost: 2_800 },
  { id: "beef", name: "Carne", stock: 60, cost: 26_000 },
];
const dishes = [
  { id: "ajiaco", name: "Ajiaco", price: 28_000, uses: { chicken: 0.18, potato: 0.35 } },
  { id: "brisket", name: "Sobrebarriga", price: 35_900, uses: { beef: 0.3, potato: 0.25 } },
];
const beer: Good = { unit: { productId: "beer" }, price: 7_000, cost: 2_600, takes: { beer: 1 } };
const BEERS = 400;
/** The wine, which hardly anybody orders. */
const wine: Good = { unit: { productId: "wine" }, price: 90_000, cost: 50_000, takes: { wine: 1 } };
const WINES = 6;
/** A bottle that nobody had entered. The stock never had it, and never gets it back. */
const earlyWine: Good = { ...wine, takes: {} };
const menu: Good[] = [
  ...dishes.map(({ id, price, uses }) => {
    const takes = Object.entries(uses).map(([part, quantity]) => [`kitchen/${part}`, quantity]);
    return { unit: { productId: id }, price, cost: 0, takes: Object.fromEntries(takes) };
  }),
  beer,
];
const onShelf: InventoryProduct[] = [
  ...dishes.map(({ id, name, price }) => ({ ...common, id, name, price, cost: 0, stock: 0 })),
  { ...common, id: "beer", name: "Cerveza", price: beer.price, cost: beer.cost, stock: BEERS },
  { ...common, id: "wine", name: "Vino", price: wine.price, cost: wine.cost, stock: WINES },
  {
    ...common,
    id: "kitchen",
    name: "Alacena",
    price: 0,
    inventoryItemType: "component_group",
    componentItems: pantry.map(({ id, name, stock }) => ({ id, name, stock })),
  },
];
const restaurant = {
  ...sampleRestaurantSettings,
  productKitchenRoutes: [...menu, wine].map(({ unit: { productId } }) => {
    return { productId, stationId: "cocina", courseId: "main", prepMinutes: 10, holdByDefault: false };
  }),
  productGastronomyProfiles: dishes.map(({ id, uses }) => ({
    productId: id,
    enabled: true,
    prepMinutes: 10,
    modifierMaximum: 0,
    recipe: {
      enabled: true,
      yieldQuantity: 1,
      yieldUnit: "porciones",
      ingredients: Object.entries(uses).map(([componentId, quantity]) => {
        const grams = { quantity: quantity * 1000, conversionFactor: 0.001, unit: "g", unitCost: 0 };
        return { id: componentId, groupId: "kitchen", componentId, ...grams };
      }),
    },
  })),
};

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "in a restaurant drawer, accounts and pantry are right when the last guests have left: seed %i",
  async (seed) => {
    const week = await Week.open(startApplication, seed, {
      accounts: ["cash", "card", "transfer_general", "difference"],
      onShelf,
      opensAt: new Date(2026, 10, 20, 16),
      settings: { businessType: "restaurant", countryCode: "CO", currencyCode: "COP", restaurant },
    });
    const { choose, notebook, shop } = week;
    for (const { id, stock } of pantry) notebook.moveGoods(`kitchen/${id}`, stock);
    notebook.moveGoods("beer", BEERS);
    notebook.moveGoods("wine", WINES);
    // Enough for what is paid out of it on an evening with few guests.
    notebook.drawers.ciro = 500_000;
    const room = await DiningRoom.open(week);
    await week.at("alma").saveSupplier({ id: "market", name: "La Plaza" });
    const opening = await room.readOpeningStock();
    const deeds = switchOn(listEverydayDeeds(room), listOtherDeeds(room), DEEDS);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      await room.staff.openDrawer();
      for (let count = 0; count < DEEDS_AN_EVENING; count++) {
        await shop.clock.jump((2 + choose.number(10)) * MINUTE_MS);
        await week.doSomething(deeds, "ciro");
      }
      await room.finishEvening();
      await room.staff.closeDrawer();
      await week.endDay();
      const began = await room.readOpeningStock();
      if (began !== opening)
        expect.fail(`Day ${week.day}: by the report of movements there were ${began} at first, and not ${opening}`);
      await shop.clock.jump(16 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

/** The tables, and who sits there. */
class DiningRoom {
  private constructor(
    readonly week: Week,
    readonly staff: RestaurantStaff,
  ) {}

  static async open(week: Week): Promise<DiningRoom> {
    const outsiders = week.shop.openToOutsiders();
    await outsiders.change((_, root) => {
      for (const id of tables) {
        const table = { tableCode: id, label: `Mesa ${id}`, active: true, capacity: 4, diningRoomId: "salon" };
        root.set(TABLE_COLLECTION, id, { ...outsiders.place, ...table });
      }
    });
    return new DiningRoom(week, await RestaurantStaff.hire(week, outsiders));
  }

  /** Reads what lay there before all that the report of movements tells. */
  async readOpeningStock(): Promise<string> {
    const stock = await this.week.at("alma").countOpeningStock();
    const places = Object.keys(this.week.notebook.countShelf());
    return places.map((place) => `${stock[place]?.toFixed(3)} of ${place}`).join(", ");
  }

  async order(chosen: readonly Good[]): Promise<string> {
    const { choose } = this.week;
    const tableId = choose.of(tables);
    const { tables: known } = await this.staff.ask("bea", "restaurantStaffListTables", {});
    const table = (known as { id: string; accountId?: string }[]).find(({ id }) => id === tableId);
    const ids = chosen.map(({ unit }) => unit.productId);
    const items = [...new Set(ids)].map((productId) => {
      return { productId, quantity: ids.filter((id) => id === productId).length };
    });
    const { orderId } = await this.staff.ask("bea", "restaurantStaffCreateOrder", {
      tableId,
      guestCount: 2,
      items,
      accountId: table?.accountId ?? "",
      takenAt: new Date().toISOString(),
    });
    this.week.note("ciro", { id: String(orderId), kind: "work", goods: chosen }, []);
    return `table ${tableId}: ${describe(chosen)}`;
  }

  /** Takes the money of everybody at the table, with a tip now and then, and some of it by card. */
  takeMoney(order: Deal): Promise<string[]> {
    const { choose } = this.week;
    return this.staff.takeMoney(order, (balanceDue) => {
      const total = balanceDue + choose.of([0, 2_000]);
      const cash = choose.of([total, 0, Math.min(5_000, total)]);
      return { cash, card: total - cash };
    });
  }

  /** Cooks, serves and charges what was ordered. */
  async finishEvening(): Promise<void> {
    for (const order of this.staff.listOrders()) {
      const { restaurantOpen, restaurantStatus } = await this.staff.readOrder(order.id);
      if (restaurantOpen !== true) continue;
      if (restaurantStatus !== "served") await this.serve(order);
      await this.takeMoney(order);
    }
    await this.week.compare("the last guests have paid");
  }

  private async serve(order: Deal): Promise<void> {
    await this.staff.cook(order);
    await this.staff.ask("bea", "restaurantOrderUpdateStatus", { orderId: order.id, nextStatus: "served" });
  }
}

const describe = (goods: readonly Good[]) => `${goods.map(({ unit }) => unit.productId)}`;

function listEverydayDeeds(room: DiningRoom): Deeds {
  const { week, staff } = room;
  const { choose, notebook } = week;
  const drawDishes = () => Array.from({ length: 1 + choose.number(3) }, () => choose.of(menu));
  const findUnpaid = () => week.pickOne(staff.listOrders().filter(({ payments }) => payments.length === 0));

  return {
    order: [8, () => room.order(drawDishes())],
    takeOff: [
      2,
      async () => {
        const order = findUnpaid();
        if (!order || order.goods.length < 2) return undefined;
        const { items } = await staff.readOrder(order.id);
        const [line] = items as { lineId: string; productId: string; quantity: number }[];
        const correction = { orderId: order.id, lineId: line?.lineId, quantity: 0, reason: "Cambio del cliente" };
        try {
          await staff.ask("alma", "restaurantStaffCorrectOrder", correction);
        } catch (error) {
          // The line is the order's last, or on the table already.
          if (error instanceof ServiceError) return undefined;
          throw error;
        }
        order.goods = order.goods.filter(({ unit }) => unit.productId !== line?.productId);
        return `${line?.quantity} ${line?.productId}`;
      },
    ],
    takeMoney: [
      5,
      async () => {
        const order = findUnpaid();
        return order && `${await room.takeMoney(order)}`;
      },
    ],
    sellTakeaway: [
      4,
      async (by) => {
        const goods = drawDishes();
        const account = choose.of(["cash", "card"] as const);
        const payments = [{ account, amount: getTotal(goods) }];
        const sale = await week.sell(by, goods, { chosen: ways[account], payments });
        if (choose.number(4) > 0) return describe(goods);
        await week.at(by).synchronise();
        expect(await week.at(by).voidSale(sale.id), `${by} voids ${sale.id} at once`).toBe("void");
        notebook.takeBack(sale, by);
        return `${describe(goods)}, and voids it`;
      },
    ],
    buyOnCredit: [
      1,
      async () => {
        const { id, cost } = choose.of(pantry);
        const items = [{ productId: "kitchen", componentId: id, quantity: 7.35, unitCost: cost }];
        await week.at("alma").createSupplierPurchase({ supplierId: "market", items, paymentStatus: "credit" });
        notebook.moveGoods(`kitchen/${id}`, 7.35);
        return id;
      },
    ],
    throwAway: [
      1,
      async () => {
        const { id: componentId } = choose.of(pantry);
        const waste = { groupId: "kitchen", componentId, quantity: 0.25, reason: "preparacion", note: "" };
        await staff.ask("alma", "restaurantGastronomyRecordWaste", waste);
        notebook.moveGoods(`kitchen/${componentId}`, -0.25);
        return componentId;
      },
    ],
  };
}

function listOtherDeeds(room: DiningRoom): Deeds {
  const { week, staff } = room;
  const { choose, notebook } = week;
  return {
    payCourier: [
      3,
      async (by) => {
        await staff.payOut("expense", 12_000, "Domiciliario");
        notebook.moveMoney({ cash: -12_000 }, by);
        return "12000";
      },
    ],
    shareTips: [
      2,
      async (by) => {
        await staff.payOut("tips", 9_000, "Propinas");
        notebook.moveMoney({ cash: -9_000 }, by);
        return "9000";
      },
    ],
    paySupplier: [
      3,
      async (by) => {
        const change = choose.of([0, 2_000]);
        await staff.payOut("purchase", 28_000 + change, "Pollo");
        notebook.moveMoney({ cash: -28_000 - change }, by);
        await week.compare("the chicken is paid");
        if (change > 0) {
          await staff.moveCash({ movementType: "pay_in", purpose: "purchase", amount: change, reason: "Vuelto" });
          notebook.moveMoney({ cash: change }, by);
          await week.compare("its change is back");
        }
        const items = [{ productId: "kitchen", componentId: "chicken", quantity: 2, unitCost: 14_000 }];
        const shiftId = findDrawerFor(listPaidDrawers(week.at("alma").getLists().finances), { amount: 28_000 });
        await week.at("alma").createSupplierPurchase({ supplierId: "market", items, shiftId });
        notebook.moveGoods("kitchen/chicken", 2);
        return "28000";
      },
    ],
    giveBack: [
      3,
      async (by) => {
        const order = week.pickOne(staff.listOrders().filter(({ payments }) => payments.length === 0));
        const [paymentId] = order ? await room.takeMoney(order) : [];
        if (!order || !paymentId) return undefined;
        const [amount, reason] = [5_000, "Plato equivocado"];
        const inCash = choose.of([true, false]);
        const reversal = { orderId: order.id, paymentId, amount, reversalType: "refund", inCash, reason };
        await staff.ask("ciro", "restaurantAccountReversePayment", reversal);
        // No card gets back more than was paid with it: the rest is cash, as it came.
        const last = order.payments.at(-1);
        const toCard = !inCash && last?.account === "card" ? Math.min(amount, last.amount) : 0;
        notebook.pay(order, { account: "card", amount: -toCard, by });
        notebook.pay(order, { account: "cash", amount: toCard - amount, by });
        const { account } = await staff.readOrder(order.id);
        const checkId = account.checks.find(({ balanceDue }) => balanceDue)?.id;
        const waiver = { orderId: order.id, checkId, amount, reason };
        await staff.ask("alma", "restaurantAccountWaiveRest", waiver);
        return `${amount}`;
      },
    ],
    sellEarly: [
      3,
      async () => {
        const entered = Array<Good>(notebook.countShelf().wine ?? 0).fill(wine);
        const told = await room.order([...entered, earlyWine, earlyWine]);
        await week.shop.exchange();
        await week.at("alma").loadLists();
        const items = [{ productId: "wine", quantity: WINES, unitCost: wine.cost }];
        await week.at("alma").createSupplierPurchase({ supplierId: "market", items, paymentStatus: "credit" });
        notebook.moveGoods("wine", WINES);
        const readNotice = () => week.at("alma").getLastNotice();
        await expect.poll(readNotice).toContain("Se vendieron 2 que no estaban en el inventario");
        return `${told}, and ${WINES} come in`;
      },
    ],
  };
}
