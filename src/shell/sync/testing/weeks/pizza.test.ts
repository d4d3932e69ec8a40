import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { sampleRestaurantSettings } from "../../../../../backend/samples/restaurant/settings";
import { buildRestaurantIncome } from "../../../../finance/panel/restaurantIncome";
import type { RestaurantOrderStatus } from "../../../../restaurant/orders/orderContract";
import { buildApplication, type StartApplication } from "../buildApplication";
import { eva } from "../customers";
import type { Outsiders } from "../outsiders";
import type { Deal, Good } from "./notebook";
import { RestaurantStaff } from "./restaurantStaff";
import { common, type Deeds, HOUR_MS, Week } from "./week";

/** `SEEDS=4,5 DAYS=14 npx vitest run weeks/pizza` lives other weeks. */
const { SEEDS = "1", DAYS = "3" } = process.env;
const DEEDS_A_NIGHT = 30;
/** From six until half past one in Colombia. Where the test runs in universal time, midnight passes as well. */
const HOURS_OPEN = 7.5;
const OPENS_AT = new Date("2026-11-20T18:00:00-05:00");
const LIMIT_MS = 150_000 * Number(DAYS);

/** How many there are of each, which is enough until the last night. */
const EACH = 200 * Number(DAYS);
const pizzas = [
  { id: "small", name: "Pizza personal", price: 18_000, cost: 7_000 },
  { id: "large", name: "Pizza familiar", price: 48_500, cost: 19_000 },
];
const onShelf = pizzas.map((pizza) => ({ ...common, ...pizza, stock: EACH }));
const menu: Good[] = pizzas.map(({ id, price, cost }) => ({
  unit: { productId: id },
  price,
  cost,
  takes: { [id]: 1 },
}));
const restaurant = {
  ...sampleRestaurantSettings,
  location: { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" },
  deliveryPricing: { enabled: true },
};

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "what guests pay for the way is the riders', and is theirs by the end of the night: seed %i",
  async (seed) => {
    const week = await Week.open(startApplication, seed, {
      accounts: ["cash", "transfer_general", "forCouriers", "profit", "capital", "difference"],
      onShelf,
      opensAt: OPENS_AT,
      settings: { businessType: "restaurant", countryCode: "CO", currencyCode: "COP", restaurant },
    });
    const { notebook, shop } = week;
    for (const { id } of pizzas) notebook.moveGoods(id, EACH);
    notebook.drawers.ciro = 200_000;
    const outsiders = shop.openToOutsiders();
    await outsiders.openCatalog();
    const staff = await RestaurantStaff.hire(week, outsiders);
    const pizzeria = new Pizzeria(week, staff, outsiders);
    const deeds = listDeeds(pizzeria);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      await staff.openDrawer();
      for (let count = 0; count < DEEDS_A_NIGHT; count++) {
        await shop.clock.jump((HOURS_OPEN / DEEDS_A_NIGHT) * HOUR_MS);
        await week.doSomething(deeds, "ciro");
      }
      for (const order of pizzeria.listOnTheWay()) await pizzeria.bring(order);
      await pizzeria.payRiders();
      await staff.closeDrawer();
      await week.endDay();
      const { sales } = week.at("alma").getLists();
      expect(buildRestaurantIncome(sales).operationalDayCount, "nights, each of them one day").toBe(week.day);
      await shop.clock.jump((24 - HOURS_OPEN) * HOUR_MS);
    }
  },
  LIMIT_MS,
);

/** A kitchen whose guests are all at home. */
class Pizzeria {
  constructor(
    readonly week: Week,
    readonly staff: RestaurantStaff,
    private readonly outsiders: Outsiders,
  ) {}

  /** Takes an order from the menu, bakes it and sends a rider. */
  async takeOrder(): Promise<string> {
    const { week, staff } = this;
    const goods = Array.from({ length: 1 + week.choose.number(3) }, () => week.choose.of(menu));
    const { orderId, way } = await this.outsiders.orderFromHome(
      goods.map(({ unit }) => unit),
      eva,
    );
    const order = week.note("ciro", { id: orderId, kind: "work", goods, way }, []);
    await staff.cook(order);
    await staff.ask("ciro", "restaurantDeliveryAssignCourier", { orderId, courierName: "Wilmar", courierPhone: "" });
    await this.move(order, "dispatched");
    return `${orderId}, with ${way} for the way`;
  }

  listOnTheWay(): Deal[] {
    return this.staff.listOrders().filter(({ payments }) => payments.length === 0);
  }

  async move({ id: orderId }: Deal, nextStatus: RestaurantOrderStatus, reason = ""): Promise<void> {
    await this.staff.ask("alma", "restaurantOrderUpdateStatus", { orderId, nextStatus, reason });
  }

  /** The rider comes back with what the guest has paid, a part of which may have gone to the bank. */
  async bring(order: Deal): Promise<string> {
    const { choose } = this.week;
    await this.move(order, "delivered");
    await this.staff.takeMoney(order, (balanceDue) => {
      const total = balanceDue + choose.of([0, 0, 2_000]);
      const cash = choose.of([total, Math.round(total / 2), 0]);
      return { cash, transfer: total - cash };
    });
    return order.id;
  }

  async payRiders(): Promise<void> {
    const { notebook } = this.week;
    const amount = notebook.countMoney().forCouriers ?? 0;
    await this.staff.payOut("couriers", amount, "Domicilios de la noche");
    notebook.moveMoney({ cash: -amount, forCouriers: -amount }, "ciro");
    await this.week.compare(`the riders get ${amount}`);
  }
}

function listDeeds(pizzeria: Pizzeria): Deeds {
  const { week, staff } = pizzeria;
  const { notebook } = week;
  const findOnTheWay = () => week.pickOne(pizzeria.listOnTheWay());
  return {
    takeOrder: [6, () => pizzeria.takeOrder()],
    bring: [
      5,
      async () => {
        const order = findOnTheWay();
        return order && pizzeria.bring(order);
      },
    ],
    /** The pizza is baked all the same, and nobody pays for it. */
    findNobody: [
      1,
      async () => {
        const order = findOnTheWay();
        if (!order) return undefined;
        await pizzeria.move(order, "canceled", "No estaba en casa");
        for (const { unit } of order.goods) notebook.moveGoods(unit.productId, -1);
        notebook.takeBack(order, "ciro");
        return order.id;
      },
    ],
    takeChangeAlong: [
      1,
      async (by) => {
        const amount = 40_000;
        await staff.payOut("change", amount, "Base de Wilmar");
        notebook.moveMoney({ cash: -amount, difference: -amount }, by);
        await week.compare("Wilmar takes change along");
        await staff.moveCash({ movementType: "pay_in", amount, reason: "Base de Wilmar" });
        notebook.moveMoney({ cash: amount, difference: amount }, by);
        return "and brings it back";
      },
    ],
  };
}
