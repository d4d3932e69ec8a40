/*
 * Runs createTicketPrinting against a real queue store and an in-memory IndexedDB, with the cloud
 * call and the printer mocked, to check that a station's first ticket comes out on paper once. The
 * tests press print, then compare what reached the printer, what the cloud was asked and which
 * stations the board shows as printed. Some then feed in a reading of the orders that disagrees
 * with the paper, and the change laid over that reading has to win.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { listOutboxOperations } from "../../local-first/outbox";
import { emptyOperationsQueue, type OperationsQueue, showOrders } from "../operations/operationsQueue";
import { type RestaurantOrder, readRestaurantOrder } from "../orders/restaurantOrder";
import { createTicketPrinting } from "./printKitchenTicket";
import { normalizeKitchenStations } from "./stations";

/**
 * Vitest moves vi.mock above the imports, so its factories can use these two functions only
 * because vi.hoisted makes them earlier still.
 */
const { restaurantOrderRegisterPrint, printReceipt } = vi.hoisted(() => ({
  restaurantOrderRegisterPrint: vi.fn(),
  printReceipt: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: { restaurantOrderRegisterPrint } }));
vi.mock("../../sales/receipts/paper/printReceipt", () => ({ printReceipt }));

const stations = normalizeKitchenStations([{ id: "kitchen" }, { id: "bar" }, { id: "silent", printEnabled: false }]);
const items = ["kitchen", "bar", "silent"].map((stationId) => ({ name: stationId, kitchen: { stationId } }));
/**
 * With no station printed yet, a first press makes an initial ticket and not a reprint.
 */
const order = readRestaurantOrder({ id: "o1", restaurantSource: "table", printedStations: [], items }, stations);

/**
 * The services read these through closures at the moment of a press, so a test can change them
 * before or after it opens its board.
 */
let isOnline = true;
let notices: string[] = [];
let storeId = "";

function openBoard() {
  const operations = { ...emptyOperationsQueue.operations, stations };
  const queue = createStore<OperationsQueue>(() => ({
    ...emptyOperationsQueue,
    operations,
    orders: [order],
    readOrders: [order],
  }));
  const print = createTicketPrinting(queue, {
    getPlace: () => ({ ownerUid: "owner", storeId, profileId: "cook", profileName: "Rosa" }),
    getVisit: () => storeId,
    isOnline: () => isOnline,
    showNotification: (text) => void notices.push(text),
    readStoreHeader: () => ({ storeName: "El Fogón", storeAddress: "", storeLogo: "", settings: {} }),
  });
  // Plays a fresh reading from the cloud: it replaces the read orders, while showOrders lays the
  // changes that the store still holds over them.
  const read = (known: RestaurantOrder) => queue.setState((held) => showOrders(held, { readOrders: [known] }));
  return { print, read, getOrder: () => queue.getState().orders[0] };
}

const listTitles = () => printReceipt.mock.calls.map(([{ sections }]) => sections[0].title);

// The in-memory database outlives a single test, so a random store id keeps earlier outbox entries
// out of the list. The reset also drops mocked answers, which is why the cloud's answer is set
// after it.
beforeEach(() => {
  [isOnline, notices, storeId] = [true, [], `store-${Math.random()}`.replace(".", "")];
  vi.resetAllMocks();
  restaurantOrderRegisterPrint.mockResolvedValue({ printedAt: "2026-03-05T20:00:00.000Z" });
});

test("a second press while the printer takes its time prints nothing more", async () => {
  const { print } = openBoard();
  let endPrinting = () => {};
  printReceipt.mockReturnValueOnce(
    new Promise<void>((resolve) => {
      endPrinting = resolve;
    }),
  );
  const first = print(order, "kitchen");
  const second = print(order, "kitchen");
  // The printer is reached only after the cloud has answered. Waiting for it puts the third press
  // in the middle of printing, whereas the second came before.
  await vi.waitFor(() => expect(printReceipt).toHaveBeenCalled());
  const third = print(order, "kitchen");
  endPrinting();
  expect(await Promise.all([first, second, third])).toEqual([true, true, true]);
  expect(printReceipt).toHaveBeenCalledOnce();
  expect(restaurantOrderRegisterPrint).toHaveBeenCalledOnce();
});

// The mocked answer holds just printedAt, so the printed stations come from notePrint. The second
// kitchen press finds its station there and turns into a reprint.
test("each station has a first ticket of its own, and the next one looks like what it is", async () => {
  const { print, getOrder } = openBoard();
  for (const stationId of ["kitchen", "bar", "kitchen"]) await print(getOrder() ?? order, stationId, "Se mojó");
  expect(listTitles()).toEqual(["Comanda · Estación 1", "Comanda · Estación 2", "REIMPRESIÓN · Estación 1"]);
});

// The print job is built before the cloud is asked, so a station with printing turned off fails
// while nothing is registered yet.
test("where nothing can be printed, the cloud hears of no ticket", async () => {
  const { print } = openBoard();
  expect(await print(order, "silent")).toBe(false);
  expect(notices).toEqual(["La impresión está desactivada para esta estación."]);
  expect(restaurantOrderRegisterPrint).not.toHaveBeenCalled();
});

// The action id is dropped once paper is out. After a printer failure the key is still that of an
// initial ticket, so the next press finds the same id.
test("a ticket for which no paper came is asked for again under the same name", async () => {
  const { print } = openBoard();
  printReceipt.mockRejectedValueOnce(new Error("Sin papel"));
  expect(await print(order, "kitchen")).toBe(false);
  expect(await print(order, "kitchen")).toBe(true);
  const [first, second] = restaurantOrderRegisterPrint.mock.calls.map(([{ actionId }]) => actionId);
  expect(second).toBe(first);
});

test("without a network the first ticket prints, and is kept for the cloud; another one has to wait", async () => {
  isOnline = false;
  const { print, getOrder } = openBoard();
  expect(await print(order, "kitchen")).toBe(true);
  expect(getOrder()).toMatchObject({ printCount: 1, restaurantOfflinePending: true });
  // Kitchen now counts as printed, so this press is a reprint and is refused offline. The bar's
  // first ticket below still goes through.
  expect(await print(order, "kitchen")).toBe(false);
  expect(notices.at(-1)).toMatch("requieren conexión");
  expect(await print(order, "bar")).toBe(true);
  const kept = await listOutboxOperations({ storeId });
  expect(kept.map(({ payload }) => payload.summary)).toMatchObject([{ stationId: "kitchen" }, { stationId: "bar" }]);
  expect(restaurantOrderRegisterPrint).not.toHaveBeenCalled();
});

test("a ticket that is on paper isn't offered again, also where the device couldn't keep it for the cloud", async () => {
  [isOnline, storeId] = [false, ""];
  const { print, getOrder, read } = openBoard();
  // False here doesn't mean that there is no paper: printing succeeded, and keeping the record
  // failed afterwards.
  expect(await print(order, "kitchen")).toBe(false);
  expect(notices).toEqual([
    "La comanda se imprimió, pero no se pudo guardar su registro local. Reconcilia manualmente al volver la conexión.",
  ]);
  // This reading lists no printed station. The change laid over before the outbox was tried has to
  // survive the failure and keep kitchen marked.
  read(order);
  expect(getOrder()?.printedStations).toEqual(["kitchen"]);
});

test("where the answer is lost, the ticket is asked for again, and offered until paper comes out", async () => {
  const { print, getOrder, read } = openBoard();
  const lost = Object.assign(new Error(), { code: "functions/unavailable" });
  restaurantOrderRegisterPrint.mockRejectedValueOnce(lost);
  expect(await print(order, "kitchen")).toBe(true);

  // Two lost answers use up both tries of one press, so it ends without paper. The single loss
  // above was made good by the second try.
  restaurantOrderRegisterPrint.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost);
  expect(await print(order, "bar")).toBe(false);
  expect(notices.at(-1)).toMatch("Pulsa otra vez");
  // The cloud had noted it all the same.
  read({ ...order, printCount: 2, printedStations: ["kitchen", "bar"] });
  // The reading says 2 tickets, but the bar's is still owed. The board takes it off again, which
  // leaves a count of 1 and keeps the next press an initial ticket under the same id.
  expect(getOrder()).toMatchObject({ printCount: 1, printedStations: ["kitchen"] });
  expect(await print(order, "bar")).toBe(true);
  expect(listTitles()).toEqual(["Comanda · Estación 1", "Comanda · Estación 2"]);
  // Five calls were made, two for kitchen and three for bar, yet they carry two ids, one for each
  // ticket.
  const ids = restaurantOrderRegisterPrint.mock.calls.map(([{ actionId }]) => actionId);
  expect(new Set(ids).size).toBe(2);
  expect(getOrder()?.printedStations).toEqual(["kitchen", "bar"]);
});

test("a reading that began before the ticket came out doesn't offer it again", async () => {
  const { print, getOrder, read } = openBoard();
  await print(order, "kitchen");
  // The order as it was before printing comes in late. The settled change that stays in the store
  // after an online print keeps it from clearing the station.
  read(order);
  expect(getOrder()?.printedStations).toEqual(["kitchen"]);
});
