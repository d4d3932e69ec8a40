/*
 * Sells coffee on a till without a network, voids the sale or order before or while the cloud
 * hears of it, and then compares the cloud with the devices. The first two tests let a colleague
 * sell the same goods meanwhile, so the five on the till no longer fit in what is left. After some
 * rounds of exchange nothing may wait, no stock note may remain, and stock, orders and drawers
 * must look as if the void had never cost anything. The last test does the same with a cashier's
 * phone whose turn is closed before it synchronises.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { sent } from "./testing/month/stories/wishes";
import { goods } from "./testing/shelf";
import { Shop } from "./testing/shop";

const LIMIT_MS = 120_000;
const [coffee] = goods;
/**
 * What remains once the colleague's seven are gone. The five on the till must not show in it: the
 * tests expect exactly this number in the cloud after the void.
 */
const LEFT_BY_COLLEAGUE = 2;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each([
  { when: "now", chosen: sent("7000") },
  { when: "at the door", chosen: { ...sent("7000"), paymentMethod: "Contra entrega" } },
])(
  "an order paid $when is called off before the cloud has heard of it, and its goods are there again",
  async ({ chosen }) => {
    const shop = await Shop.open(startApplication);
    // Registered right after opening, so the shop is closed even where an expectation below fails.
    onTestFinished(() => shop.close());
    const [till, otherTill] = shop.devices;
    // Each call sells five coffees and gives the id of the order that came of it. An empty id
    // stands for "no order", and the later steps would then fail on it.
    const order = async () => (await till.application.sellAs(Array(5).fill(coffee.unit), chosen)).ordered?.id ?? "";
    till.setOnline(false);
    const early = await order();
    expect(await till.application.takeStep(early, "cancel")).toBe(
      "Pedido anulado localmente. Pendiente de sincronizar.",
    );
    // This one is left standing while the colleague sells, and is cancelled only after the till is
    // online again. The early one was made and cancelled wholly offline.
    const late = await order();
    await otherTill.application.sellAs(Array(7).fill(coffee.unit), {});
    await otherTill.application.synchronise();
    till.setOnline(true);
    // The network is back, but no exchange has run yet, so the answer is still the one for a local
    // cancellation.
    expect(await till.application.takeStep(late, "cancel")).toBe(
      "Pedido anulado localmente. Pendiente de sincronizar.",
    );
    // One round need not be enough, since devices also have to fetch what others sent. The next
    // line checks that three leave nothing waiting.
    for (let round = 0; round < 3; round++) await shop.exchange();
    expect(await shop.countWaiting()).toBe(0);
    expect(await till.application.listStockNotes("store")).toEqual([]);
    const { sales, orders, inventory } = await shop.readCloud();
    expect(inventory.coffee).toMatchObject({ stock: LEFT_BY_COLLEAGUE });
    for (const id of [early, late]) expect(orders[id]).toMatchObject({ status: "canceled" });
    // Both devices must show what the cloud holds, not only the one that cancelled.
    for (const device of shop.devices) expect(device.describeLists()).toMatchObject({ sales, orders, inventory });
  },
  LIMIT_MS,
);

interface Moment {
  moment: string;
  /** What happens to the till between the sale and its void. */
  pass: (till: Device, shop: Shop) => Promise<unknown>;
}

test.each<Moment>([
  { moment: "in a morning without a network, after a restart", pass: (till, shop) => shop.restartDevice(till) },
  {
    moment: "as soon as there is a network",
    // Only the connection returns here; the test itself starts no synchronisation before the void.
    pass: async (till) => till.setOnline(true),
  },
  {
    moment: "while it is on its way",
    // The synchronisation is started but not awaited, so that the void comes while it is still
    // running.
    async pass(till) {
      till.setOnline(true);
      void till.application.synchronise();
    },
  },
  {
    moment: "once the cloud has refused it",
    async pass(till) {
      till.setOnline(true);
      // The colleague's seven reached the cloud first and left two, so the five of this sale are
      // refused as one conflict.
      expect(await till.application.synchronise()).toMatchObject({ conflicts: 1 });
    },
  },
])(
  "a sale of what a colleague had sold first is voided $moment, and all devices show the same",
  async ({ pass }) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    const [till, otherTill] = shop.devices;
    // The turn begins with 50000 in the drawer, which is the sum the drawers must show again after
    // the void.
    await till.application.changeTurn("alma", "50000");
    till.setOnline(false);
    const wrong = await till.application.sellAs(Array(5).fill(coffee.unit), {});
    // Paid by card, so this sale is not expected to change the 50000 in the drawers counted below.
    await otherTill.application.sellAs(Array(7).fill(coffee.unit), { paymentMethod: "Tarjeta" });
    await otherTill.application.synchronise();

    // Runs only after the colleague's sale is in the cloud; otherwise there would be nothing for
    // the till's sale to collide with.
    await pass(till, shop);
    expect(await till.application.voidSale(wrong.sold?.id ?? "")).toBe("void");
    expect(Object.values(till.application.countDrawers())).toEqual([50_000]);
    // Needed for the case that passes the time offline; in the others the till is online already.
    till.setOnline(true);
    for (let round = 0; round < 3; round++) await shop.exchange();
    expect(await shop.countWaiting()).toBe(0);
    expect(await till.application.listStockNotes("store")).toEqual([]);
    const { sales, inventory } = await shop.readCloud();
    expect(inventory.coffee).toMatchObject({ stock: LEFT_BY_COLLEAGUE });
    expect(sales[wrong.sold?.id ?? ""]).toMatchObject({ status: "canceled" });
    for (const device of shop.devices) {
      expect(device.describeLists()).toMatchObject({ sales, inventory });
      expect(Object.values(device.application.countDrawers())).toEqual([50_000]);
    }
  },
  LIMIT_MS,
);

test(
  "a cashier's void counts, too, where their drawer was counted before the phone had sent the sale",
  async () => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    const [till] = shop.devices;
    await till.application.changeTurn("alma", "50000");
    const phone = await shop.hireCashier();
    onTestFinished(() => phone.close());
    // Offline before the sale, so both the sale and its void wait on the phone.
    phone.setOnline(false);
    const wrong = await phone.application.sellAs([coffee.unit], {});
    expect(await phone.application.voidSale(wrong.sold?.id ?? "")).toBe("void");
    phone.setOnline(true);
    // The second change of turn closes the drawer that the first one opened on the till. It has to
    // come before the synchronising below, or the sale would no longer arrive after the count.
    expect(await phone.application.changeTurn("alma", "50000")).toBe("Caja cerrada exitosamente");
    for (let round = 0; round < 3; round++) await phone.application.synchronise();
    expect(await phone.application.listWaiting()).toEqual([]);
    const { sales } = await shop.readCloud();
    expect(sales[wrong.sold?.id ?? ""]).toMatchObject({ status: "canceled" });
  },
  LIMIT_MS,
);
