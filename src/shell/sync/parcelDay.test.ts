/*
 * Plays days of honey sales with parcels on two devices and compares the money each device shows
 * with a separate count. That count uses the cloud's orders and the carriers' own parcel list, so
 * a mistake in the store's notes can't confirm itself. Every step is followed by an exchange, and
 * the comparison relies on it.
 */
import "fake-indexeddb/auto";
import { expect, onTestFailed, onTestFinished, test } from "vitest";
import type { Shipment } from "../../../backend/shipping/played/shipments";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildApplication } from "./testing/buildApplication";
import { eva } from "./testing/customers";
import type { Device } from "./testing/device";
import { Shop } from "./testing/shop";
import type { StoreLists } from "./testing/storeLists";

const LIMIT_MS = 240_000;

/** `SEED=7 STEPS=400 npx vitest run parcelDay` plays another day. */
const { SEED = "1", STEPS = "40" } = process.env;
/**
 * With 40 steps there are eight looks. Steps after the last multiple of five are played but not
 * compared, and fewer than five steps compare nothing.
 */
const STEPS_BETWEEN_LOOKS = 5;

const honey: InventoryProduct = {
  id: "honey",
  storeId: "store",
  name: "Miel",
  price: 70_000,
  cost: 40_000,
  stock: 500,
};
const inCash = { paymentMethod: "Efectivo" };
const atDoor = { paymentMethod: "Contra entrega" };

test.each(SEED.split(",").map(Number))(
  "however parcels are sold, sent, changed and brought back, the store counts what its carriers owe it: seed %i",
  async (seed) => {
    const shop = await Shop.open(await buildApplication(), { onShelf: [honey] });
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));
    const carriers = shop.openToOutsiders();
    await carriers.connectCarriers();
    const [computer, phone] = shop.devices;
    await shop.exchange();
    for (const { application } of [computer, phone]) await application.openAsOwner();

    const choose = new SeededChoice(seed);
    for (let step = 1; step <= Number(STEPS); step++) {
      await shop.clock.jump(choose.number(20) * 60_000);
      const device = choose.of([computer, phone]);
      shop.diary.push(`${step}. ${device.name} ${await happen(device, choose)}`);
      await shop.exchange();
      if (step % STEPS_BETWEEN_LOOKS > 0) continue;
      const expected = countMoney(await shop.readCloud(), await carriers.listParcels());
      for (const { name, application } of [computer, phone]) {
        expect(application.readMoney(), `${name} after ${step} steps`).toMatchObject(expected);
      }
    }
  },
  LIMIT_MS,
);

async function happen({ application }: Device, choose: SeededChoice): Promise<string> {
  // Delivered orders stay in the draw, so steps and changes are also tried on them.
  const open = application.getLists().orders.filter(({ status }) => status !== "canceled");
  const what = choose.number(10);
  // Three draws in ten sell something new, and so does any draw while no order is open, because
  // the steps below need one.
  if (what < 3 || open.length === 0) {
    const payment = choose.of([inCash, atDoor]);
    const chosen = { ...payment, selectedCustomer: eva };
    const { notice } = await application.sellWithOffer([{ productId: "honey" }], chosen, choose.of(["Envia", "TCC"]));
    return `sells honey, ${payment.paymentMethod}: ${notice}`;
  }
  const { id, saleId } = choose.of(open);
  if (what < 5) return `asks for the guide of ${id}: ${await application.askForGuide(id)}`;
  if (what < 9) {
    const step = choose.of(["send", "send", "hand over", "hand over", "cancel"] as const);
    return `wants to ${step} ${id}: ${await application.takeStep(id, step)}`;
  }
  // Drops the shipping, sets its amount, or turns the sale into a cash one.
  const change = choose.of([
    { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null },
    { shippingAmount: "30000" },
    inCash,
  ]);
  return `changes the sale of ${id} to ${JSON.stringify(change)}: ${await application.changeAtTill(String(saleId), change)}`;
}

/** By the buyers' totals and the carriers' own books: these know nothing of what the store has noted. */
function countMoney({ orders }: StoreLists, parcels: readonly Shipment[]) {
  // Suppose a guide costs 12,000. A delivered parcel declared at 70,000 adds 58,000 to collected,
  // a cash sale adds its total to cash and takes 12,000 from collected, and a parcel canceled on
  // its way only takes the 12,000. The difference is expected to stay 0.
  const money = { cash: 0, collected: 0, difference: 0 };
  for (const { status, orderNumber, paymentMethod, total, shippedAt } of Object.values(orders)) {
    const parcel = parcels.find((candidate) => candidate.orderNumber === orderNumber);
    if (status === "canceled") {
      // It has left, so its carrier keeps the price of the guide.
      if (shippedAt) money.collected -= parcel?.price ?? 0;
      continue;
    }
    // Cash counts from the moment of the sale. An order paid at the door counts only once
    // delivered, and until then the price of its guide is left out too.
    if (paymentMethod === inCash.paymentMethod) money.cash += Number(total);
    else if (status !== "delivered") continue;
    else money.collected += parcel?.declaredValue ?? Number(total);
    money.collected -= parcel?.price ?? 0;
  }
  return money;
}
