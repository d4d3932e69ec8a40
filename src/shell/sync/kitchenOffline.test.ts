/*
 * Checks that what is done without a network, or with an answer that gets lost, ends in the right
 * state on the devices of a kitchen. Each test opens two devices, disturbs the connection of one,
 * acts on it and then synchronises. The last two cover refusals, an order voided meanwhile and a
 * ticket that can't be taken, where a notice has to tell the person.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { SAMPLE_RESTAURANT_ID } from "../../../backend/samples/restaurant/sampleRestaurant";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { openKitchen } from "./testing/openKitchen";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** A table's order: a bandeja, an ajiaco and two lemonades, all of them in the queue. */
const ORDER = "fogon-1";
const COOKED = "preparing: Bandeja paisa ready, Ajiaco santafereño preparing, Limonada de coco queued";

/**
 * Acknowledges the allergies of both dishes while there is a network, so the counts of synced
 * changes hold only what a test cooks itself. Both devices then read the orders, to start from the
 * same state.
 */
async function openTwoDevices(): Promise<[kitchen: Device, till: Device]> {
  const { devices, close } = await openKitchen(startApplication, ["The kitchen's tablet", "The till"]);
  onTestFinished(close);
  const [{ application }] = devices as [Device];
  await application.readOrders();
  for (const dish of ["Bandeja paisa", "Ajiaco santafereño"])
    await application.cook(ORDER, dish, "acknowledge_allergy");
  for (const device of devices) await device.application.readOrders();
  return devices as [Device, Device];
}

async function reload(device: Device): Promise<void> {
  device.restart();
  await device.application.openStore(SAMPLE_RESTAURANT_ID);
  await device.application.readOrders();
}

test("what the kitchen cooks without a network is still cooked after a reload, and the till sees it once the network is back", async () => {
  const [kitchen, till] = await openTwoDevices();
  kitchen.setOnline(false);
  const { cook } = kitchen.application;
  // Two starts at the same moment and one ready after them leave three changes waiting, the 3 that
  // synchronise reports below.
  await Promise.all([cook(ORDER, "Bandeja paisa", "start"), cook(ORDER, "Ajiaco santafereño", "start")]);
  await cook(ORDER, "Bandeja paisa", "ready");
  await kitchen.application.readOrders();
  expect(kitchen.application.describeRestaurantOrder(ORDER)).toBe(COOKED);
  await reload(kitchen);
  expect(kitchen.application.describeRestaurantOrder(ORDER)).toBe(COOKED);

  kitchen.setOnline(true);
  // Read before anything is sent: the cloud doesn't know of the cooking yet, and its answer
  // mustn't undo what the board shows.
  await kitchen.application.readOrders();
  expect(kitchen.application.describeRestaurantOrder(ORDER)).toBe(COOKED);
  expect(await kitchen.application.synchronise()).toMatchObject({ synced: 3, failed: 0, conflicts: 0 });
  for (const { application } of [kitchen, till]) {
    await application.readOrders();
    expect(application.describeRestaurantOrder(ORDER)).toBe(COOKED);
  }
});

test("an answer that is lost has nothing done twice", async () => {
  const [kitchen, till] = await openTwoDevices();
  kitchen.loseNextConfirmation(/"idempotent"/);
  // The cook is told that it worked though the answer was lost, since the change is kept on the
  // device and goes out again later.
  expect(await kitchen.application.cook(ORDER, "Bandeja paisa", "start")).toBe(true);
  expect(kitchen.application.getLastNotice()).toMatch("protegido localmente");
  await kitchen.application.cook(ORDER, "Bandeja paisa", "ready");
  await kitchen.application.cook(ORDER, "Ajiaco santafereño", "start");
  expect(await kitchen.application.synchronise()).toMatchObject({ failed: 0, conflicts: 0 });
  await till.application.readOrders();
  expect(till.application.describeRestaurantOrder(ORDER)).toBe(COOKED);
});

test("an order that was voided meanwhile stays void, and the kitchen's tablet shows it", async () => {
  const [kitchen, till] = await openTwoDevices();
  kitchen.setOnline(false);
  await kitchen.application.cook(ORDER, "Bandeja paisa", "start");
  expect(await till.application.moveOrder(ORDER, "canceled", "La mesa se fue")).toBe(true);
  kitchen.setOnline(true);
  // The void reached the cloud first, so the start that waited on the tablet comes back as a
  // conflict.
  const run = await kitchen.application.synchronise();
  expect(run).toMatchObject({ conflicts: 1 });
  await kitchen.application.tellSyncOutcome(SAMPLE_RESTAURANT_ID, { ...run, isForPerson: false }, () => {});
  expect(kitchen.application.getLastNotice()).toBe(
    "Mesa 3: lo que se hizo sin conexión no se pudo aplicar. Este pedido está anulado.",
  );
  await kitchen.application.readOrders();
  expect(kitchen.application.describeRestaurantOrder(ORDER)).toMatch(/^canceled: Bandeja paisa queued/);
  // Without a network the reload shows what the device has kept, and the voided order is no longer
  // among it.
  kitchen.setOnline(false);
  await reload(kitchen);
  expect(kitchen.application.listRestaurantOrders().map(({ id }) => id)).not.toContain(ORDER);
});

test("a ticket that the kitchen refuses once there is a network can be taken again from the notice, minutes later too", async () => {
  const [, phone] = await openTwoDevices();
  phone.setOnline(false);
  expect(await phone.application.sendTableOrder("late", ["gone"])).toBe("kept");
  phone.setOnline(true);
  const run = await phone.application.synchronise();
  // Faked before the notice opens, so that an interval started by it is under control. Only
  // intervals are replaced; promises and other timers go on as usual while five minutes pass at
  // once.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  await phone.application.tellSyncOutcome(SAMPLE_RESTAURANT_ID, { ...run, isForPerson: false }, () => {});
  vi.advanceTimersByTime(5 * 60_000);
  vi.useRealTimers();
  expect(phone.application.getOpenNotice()).toMatch(
    /^Una mesa: la comanda no llegó a cocina\. .* Pidieron: 1 × gone\.$/,
  );
});
