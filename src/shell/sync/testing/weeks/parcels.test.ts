import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { CustomerRecord } from "../../../../customers/customerRecord";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { StoredRecord } from "../../../state/collections";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Outsiders } from "../outsiders";
import { type Deal, type Good, getTotal } from "./notebook";
import { common, type Deeds, HOUR_MS, MINUTE_MS, switchOn, Week, ways } from "./week";

/**
 * `SEEDS=4,5 DAYS=14 npx vitest run weeks/parcels` lives other weeks. What people do every day always happens. Besides, these
 * can be switched on, such as `DEEDS=correctStreet`. All of them are preset:
 *
 * correctStreet         a buyer who pays at the door names another street, once the order is charged
 * correctStreetEarly    the same, before it is charged
 * chatAtDoor            what is sold in a chat, and paid at the door, is off the shelf for buyers of the catalog too
 * sellWithoutEmail      to a buyer in a chat who has none
 * changeSentSize        another size for the same price, once the parcel is on its way
 * refuseAtDoor          a parcel comes back, and the carrier keeps the price of its guide
 */
const {
  SEEDS = "1",
  DAYS = "6",
  DEEDS = "correctStreet,correctStreetEarly,chatAtDoor,changeSentSize,refuseAtDoor,sellWithoutEmail",
} = process.env;
const ORDERS_A_DAY = 12;
const LIMIT_MS = 900_000;

const box = {
  shippingPackageEnabled: true,
  shippingWeightKg: 1,
  shippingLengthCm: 30,
  shippingWidthCm: 20,
  shippingHeightCm: 8,
};
const EACH = 90;
const clothes = [
  { id: "blouse", name: "Blusa", price: 79_000, cost: 38_000, sizes: ["s", "m", "l"] },
  { id: "jeans", name: "Jean", price: 129_000, cost: 70_000, sizes: ["8", "10", "12"] },
];
const onShelf: InventoryProduct[] = [
  ...clothes.map(({ sizes, ...product }) => {
    const variants = sizes.map((size) => ({ id: size, name: size.toUpperCase(), stock: EACH }));
    return { ...common, ...box, ...product, published: true, stock: sizes.length * EACH, variants };
  }),
];
const goods: Good[] = clothes.flatMap(({ id, price, cost, sizes }) =>
  sizes.map((size) => ({ unit: { productId: id, variantId: size }, price, cost, takes: { [`${id}/${size}`]: 1 } })),
);

const towns = [
  { city: "CALI", department: "VALLE DEL CAUCA", localityCode: "76001000", cityCode: "76001000" },
  { city: "MEDELLIN", department: "ANTIOQUIA", localityCode: "05001000", cityCode: "05001000" },
];
const bogota = {
  countryCode: "CO",
  shippingOriginCity: "BOGOTA D.C.",
  shippingOriginCode: "11001000",
  shippingOriginAddress: "Calle 45 # 13-20",
  shippingOriginDepartment: "BOGOTA D.C.",
  envios99Enabled: true,
};

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "what is sold online comes to the right door, at the price that was agreed on: seed %i",
  async (seed) => {
    const accounts = ["transfer_general", "nequi", "collected", "forGuides", "profit", "capital", "difference"];
    const opensAt = new Date(2027, 0, 11, 8);
    const week = await Week.open(startApplication, seed, { accounts, onShelf, opensAt, settings: bogota });
    const { choose, notebook, shop } = week;
    for (const { takes } of goods) for (const place of Object.keys(takes)) notebook.moveGoods(place, EACH);
    const outsiders = shop.openToOutsiders();
    await outsiders.connectCarriers();
    await outsiders.openCatalog();
    for (const { application } of shop.devices) await application.readStore();
    const seller = new Seller(week, outsiders);
    const deeds = switchOn(listEverydayDeeds(seller), listOtherDeeds(seller), DEEDS);

    for (week.day = 1; week.day <= Number(DAYS); week.day++) {
      for (let count = 0; count < ORDERS_A_DAY; count++) {
        await shop.clock.jump((10 + choose.number(50)) * MINUTE_MS);
        await week.doSomething(deeds, "alma");
      }
      await seller.sendAll();
      await seller.hearOfDeliveries();
      if (week.day % 3 === 0) await seller.receivePayout();
      await week.endDay();
      await shop.clock.jump(8 * HOUR_MS);
    }
  },
  LIMIT_MS,
);

interface Parcel {
  deal: Deal;
  buyer: CustomerRecord;
  number: string;
  /** The amount that the buyer has agreed to, with the shipping. */
  total: number;
  isPaidAtDoor: boolean;
  state: "open" | "sent" | "delivered";
}

/** Somebody who sells on a phone, and has carriers bring all of it. */
class Seller {
  readonly parcels: Parcel[] = [];
  private buyerCount = 0;

  constructor(
    readonly week: Week,
    readonly outsiders: Outsiders,
  ) {}

  private get application() {
    return this.week.at("alma");
  }

  list(state: Parcel["state"]): Parcel[] {
    const { deals } = this.week.notebook;
    return this.parcels.filter((parcel) => parcel.state === state && deals.includes(parcel.deal));
  }

  meetBuyer(): CustomerRecord {
    const number = ++this.buyerCount;
    const [name, phone] = [`Inés ${number}`, `30${10_000_000 + number}`];
    const [document, email] = [`${50_000_000 + number}`, `buyer${number}@quorvi.test`];
    const address = `Calle ${number} # 3-21`;
    return { id: `buyer-${number}`, name, phone, document, email, address, ...this.week.choose.of(towns) };
  }

  drawGoods(): Good[] {
    const { choose } = this.week;
    return choose.number(4) === 0 ? [choose.of(goods), choose.of(goods)] : [choose.of(goods)];
  }

  /**
   * Takes an order from the catalog. The seller charges it at once, after a correction of the street where there is
   * one.
   */
  async takeFromCatalog(isPaidAtDoor: boolean, newStreet = ""): Promise<Parcel> {
    const [buyer, chosen] = [this.meetBuyer(), this.drawGoods()];
    const units = chosen.map(({ unit }) => unit);
    const { orderId, total } = await this.outsiders.orderParcel(units, buyer, isPaidAtDoor);
    await this.application.readCloud();
    const charge = () =>
      isPaidAtDoor ? this.application.chargeFromInbox(orderId, newStreet) : this.application.confirmTransfer(orderId);
    const order = await this.findOrder(charge);
    expect(order.total, `the total of ${order.orderNumber}`).toBe(total);
    const account = isPaidAtDoor ? "" : "transfer_general";
    return this.note(order, { ...buyer, address: newStreet || buyer.address }, chosen, account);
  }

  /** Takes an order that is typed in from a chat. */
  async takeFromChat(isPaidAtDoor: boolean, buyer = this.meetBuyer()): Promise<Parcel> {
    const way = isPaidAtDoor ? { paymentMethod: "Contra entrega" } : ways.nequi;
    const chosen = this.drawGoods();
    const units = chosen.map(({ unit }) => unit);
    const charge = async () =>
      (await this.application.sellWithOffer(units, { selectedCustomer: buyer, ...way }, "Envia")).notice;
    return this.note(await this.findOrder(charge), buyer, chosen, isPaidAtDoor ? "" : "nequi");
  }

  /** Charges something, and returns the order that comes of it. */
  private async findOrder(charge: () => Promise<string>): Promise<StoredRecord> {
    const notice = await charge();
    await this.week.shop.exchange();
    const order = this.application
      .getLists()
      .orders.find(({ id }) => !this.parcels.some(({ deal }) => deal.orderId === id));
    return order ?? expect.fail(`what somebody ordered can't be charged. ${notice}`);
  }

  private note(order: StoredRecord, buyer: CustomerRecord, chosen: readonly Good[], account: string): Parcel {
    const { week } = this;
    const payments = account ? [{ account, amount: getTotal(chosen) }] : [];
    const deal = week.note("alma", { id: order.id, orderId: order.id, kind: "work", goods: chosen }, payments);
    const total = Number(order.total);
    const shipping = total - getTotal(chosen);
    if (account) week.notebook.moveMoney({ [account]: shipping, forGuides: shipping });
    const number = String(order.orderNumber);
    const parcel: Parcel = { deal, buyer, number, total, isPaidAtDoor: !account, state: "open" };
    this.parcels.push(parcel);
    return parcel;
  }

  /** Sends all parcels. In the evening their guides are made in one go. */
  async sendAll(): Promise<void> {
    const { notebook, day } = this.week;
    expect(await this.application.makeMissingGuides(), `guides of day ${day} that fail`).toBe("");
    const labels = await this.outsiders.listParcels();
    for (const parcel of this.list("open")) {
      const { number, buyer, total, isPaidAtDoor, deal } = parcel;
      const [label, second] = labels.filter(({ orderNumber }) => orderNumber === number);
      if (!label || second) expect.fail(`Day ${day}: ${number} has ${label ? "two guides" : "no guide"}`);
      expect(label.recipient.address, `the street on the label of ${number}`).toBe(buyer.address);
      if (isPaidAtDoor) expect(label.declaredValue, `what is collected for ${number}`).toBe(total);
      else notebook.moveMoney({ forGuides: getTotal(deal.goods) - total, collected: getTotal(deal.goods) - total });
      expect(await this.application.takeStep(deal.orderId, "send"), `${number} leaves`).toMatch(/enviado/i);
      parcel.state = "sent";
    }
    await this.week.compare("all parcels leave");
  }

  /** Notes that the parcels of two days ago have arrived. */
  async hearOfDeliveries(): Promise<void> {
    const { notebook, day } = this.week;
    for (const parcel of this.list("sent").filter(({ deal }) => deal.day <= day - 2)) {
      parcel.state = "delivered";
      if (!parcel.isPaidAtDoor) continue;
      const notice = await this.application.takeStep(parcel.deal.orderId, "hand over");
      notebook.pay(parcel.deal, { account: "collected", amount: getTotal(parcel.deal.goods), by: "alma" });
      await this.week.compare(`${parcel.number} is delivered: ${notice}`);
    }
  }

  /** Receives what the carriers have collected. */
  async receivePayout(): Promise<void> {
    const { notebook } = this.week;
    const amount = notebook.countMoney().collected ?? 0;
    if (amount <= 0) return;
    const notice = await this.application.receiveCollected(amount, "nequi");
    notebook.moveMoney({ collected: -amount, nequi: amount });
    await this.week.compare(`the carriers pay ${amount}: ${notice}`);
  }
}

const describe = ({ number, total }: Parcel) => `${number} for ${total}`;

function listEverydayDeeds(seller: Seller): Deeds {
  return {
    orderByTransfer: [4, async () => describe(await seller.takeFromCatalog(false))],
    orderAtDoor: [4, async () => describe(await seller.takeFromCatalog(true))],
    chatByTransfer: [3, async () => describe(await seller.takeFromChat(false))],
  };
}

function listOtherDeeds(seller: Seller): Deeds {
  const { week } = seller;
  const { notebook } = week;
  return {
    correctStreet: [
      2,
      async (by) => {
        const parcel = await seller.takeFromCatalog(true);
        const units = parcel.deal.goods.map(({ unit }) => unit);
        const address = `${parcel.buyer.address}0`;
        const answer = await week.at(by).editOrderInCart(parcel.deal.orderId, units, ({ selectedCustomer }) => ({
          selectedCustomer: selectedCustomer && { ...selectedCustomer, address },
        }));
        expect(answer, `another street for ${parcel.number}`).toBe("changed");
        parcel.buyer = { ...parcel.buyer, address };
        return describe(parcel);
      },
    ],
    correctStreetEarly: [2, async () => describe(await seller.takeFromCatalog(true, "Calle Nueva # 1-2"))],
    chatAtDoor: [2, async () => describe(await seller.takeFromChat(true))],
    sellWithoutEmail: [2, async () => describe(await seller.takeFromChat(false, { ...seller.meetBuyer(), email: "" }))],
    changeSentSize: [
      2,
      async (by) => {
        const parcel = week.pickOne(seller.list("sent"));
        if (!parcel) return undefined;
        const [first, ...others] = parcel.deal.goods;
        const sizes = goods.filter(({ unit }) => unit.productId === first?.unit.productId);
        const changed = [week.choose.of(sizes), ...others];
        const units = changed.map(({ unit }) => unit);
        expect(await week.at(by).editOrderInCart(parcel.deal.orderId, units), "another size").toBe("changed");
        parcel.deal.goods = changed;
        return describe(parcel);
      },
    ],
    refuseAtDoor: [
      2,
      async (by) => {
        const parcel = week.pickOne(seller.list("sent").filter(({ isPaidAtDoor }) => isPaidAtDoor));
        if (!parcel) return undefined;
        const notice = await week.at(by).takeStep(parcel.deal.orderId, "cancel");
        notebook.takeBack(parcel.deal, by);
        const guide = parcel.total - getTotal(parcel.deal.goods);
        notebook.moveMoney({ collected: -guide, profit: -guide });
        return `${describe(parcel)}: ${notice}`;
      },
    ],
  };
}
