/*
 * Checks the kitchen's boards and tickets across several devices, first with random evenings that
 * a seed makes repeatable, then with fixed cases on a sample restaurant. In the random part happen
 * draws an event, work carries out what falls to a device, and both return words for the diary.
 * The fixed tests start from openBoards, where the cook and the manager each have a device, and
 * switch the person with workAs where another role is needed.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFailed, onTestFinished, test } from "vitest";
import { SAMPLE_RESTAURANT_ID } from "../../../backend/samples/restaurant/sampleRestaurant";
import { restaurantStaff } from "../../../backend/samples/restaurant/staff";
import { toSampleId } from "../../../backend/samples/sampleId";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { type Application, buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { Evening, onBadLine } from "./testing/evening";
import { openKitchen } from "./testing/openKitchen";

/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

/** `SEED=7 STEPS=400 npx vitest run kitchenEvening` plays another evening. */
const { SEED = "4", STEPS = "100" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

// SEED may hold several numbers with commas between: SEED=4,7 makes two tests, each with an
// evening of its own.
test.each(SEED.split(",").map(Number))(
  "whatever happens in an evening, each dish is cooked once and all boards show the same: seed %i",
  async (seed) => {
    const evening = await Evening.open(startApplication);
    onTestFinished(() => evening.close());
    // A failure prints the diary together with the values that play the same evening again.
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${evening.diary.join("\n")}`));
    const choose = new SeededChoice(seed);
    for (let step = 1; step <= Number(STEPS); step++) {
      await evening.passMinutes(choose.number(3));
      evening.diary.push(`${step}. ${await happen(evening, choose)}`);
      // Looked at after each step, so a fault is found at the step that caused it and not only at
      // the end.
      expect(await evening.findReturned(), `step ${step}`).toEqual([]);
    }
    // Boards may differ while a device has no network or still has something to send, so they are
    // compared only after this.
    await evening.settle(choose);

    const [board, ...others] = evening.devices.map((device) => evening.describeBoard(device));
    for (const other of others) expect(other).toEqual(board);
    // Both lists are sorted because their sequence doesn't matter here; an order that is lost or
    // stands there twice still fails.
    expect((await evening.listOrders()).sort()).toEqual(evening.ordered.sort());
    // Also of what was voided.
    expect([...evening.cooked, ...evening.tickets].filter(([, times]) => times > 1)).toEqual([]);
    // The check before this one only refuses doubles. Here a zero fails too, so nothing may be
    // left undone.
    const { dishes, tickets } = evening.countWork();
    expect(Object.entries(dishes).filter(([, times]) => times !== 1)).toEqual([]);
    expect(Object.entries(tickets).filter(([, papers]) => papers !== 1)).toEqual([]);
  },
  LIMIT_MS,
);

/**
 * Of the numbers 0 to 24, 0 to 2 make an order, 22 to 24 are a correction at the till, and the 19
 * between go to a device. Chance has to come from choose, in a fixed sequence of draws, or a seed
 * would no longer play the same evening.
 */
async function happen(evening: Evening, choose: SeededChoice): Promise<string> {
  const what = choose.number(25);
  if (what < 3) return evening.order(choose);
  if (what > 21) return `The till: ${await evening.correct(choose)}`;
  // Cooking falls to one of the first two devices; the other events may hit any of them.
  const position = what < 14 ? choose.number(2) : choose.number(evening.devices.length);
  const device = evening.devices[position] as Device;
  return `${device.name}: ${await work(evening, position, what, choose)}`;
}

/**
 * Goes by the number that happen drew: 3 to 13 cooks, 14 to 16 synchronises, 17 and 18 read the
 * orders, 19 restarts, 20 and 21 switch the network. Cooking is so the most frequent event, with
 * 11 numbers of 25.
 */
async function work(evening: Evening, position: number, what: number, choose: SeededChoice): Promise<string> {
  const device = evening.devices[position] as Device;
  if (what < 14) return onBadLine(device, choose, () => evening.cook(position, choose));
  if (what < 17) return evening.synchronise(device);
  if (what < 19) {
    await device.application.readOrders();
    return "reads the orders";
  }
  if (what === 19) {
    await evening.restart(device);
    return "restarts";
  }
  device.setOnline(!device.isOnline);
  return device.isOnline ? "has a network again" : "has no network";
}

/**
 * Taken by position, so the sequence of restaurantStaff decides who is who.
 */
const [waiter, cook] = restaurantStaff;
const manager = { id: "fogon-owner", name: "Rosa" };

/** A table's order: a bandeja, an ajiaco and two lemonades, all of them in the queue. */
const ORDER = "fogon-1";
/**
 * The lemonades aren't on it: a ticket holds just the dishes of its own station.
 */
const FIRST_TICKET = ["Comanda · Cocina", "1 × Bandeja paisa", "1 × Ajiaco santafereño"];

/**
 * The first application runs on the tablet, which comes along for tests that cut its network or
 * restart it. Both applications have their person set and the orders read before a test begins.
 */
async function openBoards(): Promise<[kitchen: Application, other: Application, tablet: Device]> {
  const { devices, close } = await openKitchen(startApplication, ["The kitchen's tablet", "Another device"]);
  onTestFinished(close);
  const [kitchen, other] = devices.map(({ application }) => application) as [Application, Application];
  kitchen.workAs(cook);
  other.workAs(manager);
  for (const application of [kitchen, other]) await application.readOrders();
  return [kitchen, other, devices[0] as Device];
}

/** A ticket's title, and its dishes. */
const readTickets = (tickets: readonly string[]) =>
  tickets.map((ticket) => ticket.split("\n").filter((line) => /^(Comanda|REIMPRESIÓN|CAMBIO) |^\d+ × /.test(line)));

test("what a table orders later has a ticket of its own, without the dishes before", async () => {
  const [kitchen, other] = await openBoards();
  expect(readTickets(await kitchen.printTicket(ORDER, { stationId: "cocina" }))).toEqual([FIRST_TICKET]);
  other.workAs(waiter);
  await other.readOrders();
  expect(await other.sendTableOrder("more", [toSampleId("Flan de café")])).toBe("sent");
  await kitchen.readOrders();
  const [added] = kitchen.listRestaurantOrders().filter(({ orderNote }) => orderNote === "more");
  // The addition is an order with an id of its own, so its ticket has the flan and nothing of the
  // first order.
  expect(readTickets(await kitchen.printTicket(added?.id ?? "", { stationId: "postres" }))).toEqual([
    ["Comanda · Postres", "1 × Flan de café"],
  ]);
});

test("who presses again and again, on two devices, has one ticket; a reprint takes a right, and looks like one", async () => {
  const [kitchen, other] = await openBoards();
  const ticket = { stationId: "cocina", printType: "initial" } as const;
  // Five presses from two devices at once give one ticket between them. Which device gets it is
  // left open, hence the flat list.
  const tickets = await Promise.all([
    kitchen.printTicket(ORDER, { ...ticket, presses: 3 }),
    other.printTicket(ORDER, { ...ticket, presses: 2 }),
  ]);
  expect(readTickets(tickets.flat())).toEqual([FIRST_TICKET]);

  const reprint = { stationId: "cocina", printType: "reprint", reason: "Se mojó" } as const;
  // The same request yields nothing for the cook and a copy for the manager.
  expect(await kitchen.printTicket(ORDER, reprint)).toEqual([]);
  const [copy = ""] = await other.printTicket(ORDER, reprint);
  expect(copy).toMatch(/^REIMPRESIÓN · Cocina\n/);
  expect(copy).toContain("Motivo: Se mojó");
});

test("an order's note is on each station's ticket, also after a start without a network", async () => {
  const [kitchen, , tablet] = await openBoards();
  const note = "Nota: Traer todo al tiempo, por favor.";
  expect(await kitchen.printTicket(ORDER, { stationId: "cocina" })).toEqual([expect.stringContaining(note)]);
  // The network goes before the restart, so the orders and their notes can come only from what the
  // device has kept.
  tablet.setOnline(false);
  tablet.restart();
  await tablet.application.openStore(SAMPLE_RESTAURANT_ID);
  tablet.application.workAs(cook);
  await tablet.application.readOrders();
  expect(await tablet.application.printTicket("fogon-7", { stationId: "cocina" })).toEqual([
    expect.stringContaining("Nota: El timbre no suena: llamar al llegar."),
  ]);
});

test("whoever serves a table reads long afterwards which of its dishes are ready, and which won't come", async () => {
  const [kitchen, phone] = await openBoards();
  phone.workAs(waiter);
  for (const action of ["acknowledge_allergy", "start", "ready"] as const)
    await kitchen.cook(ORDER, "Ajiaco santafereño", action);
  await kitchen.cook(ORDER, "Bandeja paisa", "missing", { missingReason: "Sin frijoles" });
  // Pieces are counted, not lines: one bandeja, one ajiaco and two lemonades make 4, of which the
  // ajiaco is ready and the bandeja is missing.
  expect(await phone.describeTable("Mesa 3")).toBe(
    "Listos 1/4 · Faltan 1: Bandeja paisa Faltante (Sin frijoles), Ajiaco santafereño Lista, Limonada de coco En cola",
  );
  // Nobody waits for them any more.
  expect(await phone.describeTable("Mesa 2")).toBe(": Churrasco 350 g, Cerveza de la casa 330 ml");
});

test("all that was changed after its ticket reaches the kitchen", async () => {
  const [kitchen, other] = await openBoards();
  await kitchen.printTicket(ORDER, { stationId: "cocina" });
  // A quantity of 0 takes the dish off the order; the 2 below raises the other from 1.
  await other.correctDish(ORDER, "Bandeja paisa", 0, "Ya no la quieren");
  await other.correctDish(ORDER, "Ajiaco santafereño", 2, "Llegó otra persona");
  for (const application of [kitchen, other]) await application.readOrders();
  const [changed] = kitchen.listRestaurantOrders().filter(({ id }) => id === ORDER);
  expect(changed).toMatchObject({ lastCorrection: { stationId: "cocina", previousQuantity: 1, nextQuantity: 2 } });
  const change = { stationId: "cocina", printType: "change", reason: "Llegó otra persona" } as const;
  // lastCorrection holds just the ajiaco's change from 1 to 2, yet the ticket must also name the
  // bandeja that was taken off before it.
  const [ticket = ""] = await other.printTicket(ORDER, change);
  expect(ticket).toMatch(/^CAMBIO · Cocina\n/);
  expect(ticket).toContain("Ya no va: 1 × Bandeja paisa · Ya no la quieren");
  expect(ticket).toMatch(/2 × Ajiaco santafereño\nCAMBIO: eran 1 /);
});

test("after a void or a reopening the till shows what the table owes, before it reads the orders again", async () => {
  const [, till] = await openBoards();
  await till.sendTableOrder("more", [toSampleId("Flan de café")]);
  await till.readOrders();
  const added = till.listRestaurantOrders().find(({ orderNote }) => orderNote === "more");
  // Lists what the flan's table has open, without canceled orders. Id and balance share one
  // string, so a difference in either fails the comparison.
  const listBills = () =>
    till
      .listRestaurantOrders()
      .filter(({ tableId, restaurantStatus }) => tableId === added?.tableId && restaurantStatus !== "canceled")
      .map(({ id, account }) => `${id} ${account?.balanceDue}`);
  const before = listBills();
  expect(before).toHaveLength(2);
  // Canceling leaves one bill, and receiving the order again brings back the second. Each time the
  // list from before reading the orders must equal the one after it.
  for (const status of ["canceled", "received"] as const) {
    await till.moveOrder(added?.id ?? "", status, "Se equivocaron");
    const shown = listBills();
    expect(shown).toHaveLength(status === "canceled" ? 1 : 2);
    await till.readOrders();
    expect(listBills()).toEqual(shown);
  }
  expect(listBills()).toEqual(before);
});

test("what is on the stove already isn't cooked again because somebody changed it where the kitchen had no network", async () => {
  const [kitchen, other, tablet] = await openBoards();
  const dish = "Ajiaco santafereño";
  tablet.setOnline(false);
  for (const action of ["acknowledge_allergy", "start"] as const) await kitchen.cook(ORDER, dish, action);
  await other.correctDish(ORDER, dish, 2, "Llegó otra persona");
  tablet.setOnline(true);
  // Orders are read before the tablet's own changes are sent, so what waits on it has to prevail
  // over the cloud's state of the dish.
  await kitchen.readOrders();
  expect(kitchen.describeRestaurantOrder(ORDER)).toContain(`${dish} preparing`);
  // The two are the acknowledged allergy and the start; the new quantity mustn't turn either into
  // a conflict.
  expect(await kitchen.synchronise()).toMatchObject({ synced: 2, conflicts: 0 });
  for (const application of [kitchen, other]) {
    await application.readOrders();
    expect(application.describeRestaurantOrder(ORDER)).toContain(`${dish} preparing`);
  }
});
