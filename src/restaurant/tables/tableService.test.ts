/*
 * Drives the table service against a mocked cloud client and outbox, with fake-indexeddb in place
 * of the browser's database. Both tests share one service and one network flag: the first goes
 * online to fill the device's copy and then switches the flag off, which is the state the second
 * runs in.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { createTableService } from "./tableService";

/**
 * Vitest lifts vi.mock calls above the other code, so the mocks that their factories use have to
 * be lifted with them.
 */
const device = vi.hoisted(() => ({
  enqueueOutboxOperation: vi.fn(),
  createOrder: vi.fn(async (_request: object) => ({ orderNumber: "R-1", accountId: "a1" })),
}));
vi.mock("../../local-first/outbox", () => device);
vi.mock("../../core/backend/backendClients", () => ({
  restaurantClient: {
    restaurantStaffListTables: async () => ({ tables: [{ id: "t7", tableCode: "7", operationalStatus: "free" }] }),
    restaurantStaffCreateOrder: device.createOrder,
  },
}));

const network = { isOnline: false };
const { tableService } = createTableService({
  getPlace: () => ({ ownerUid: "ana", storeId: "s1", profileId: "camila", profileName: "Camila" }),
  getVisit: () => "",
  isOnline: () => network.isOnline,
  showNotification: () => {},
});
const soup = { cartKey: "soup", name: "Sopa", productId: "soup", variantId: "", addonIds: [], quantity: 1 };
const items = [{ ...soup, note: "", seatLabel: "" }];
const seen = { takenAt: "2026-03-05T23:58:00.000Z", accountId: "a1" };
const table = { tableId: "t7", tableLabel: "Mesa 7", guestCount: 2 };
const ticket = { ...table, ...seen, idempotencyKey: "k1", orderNote: "", items };

test("a table that has just ordered isn't free for its waiter when the network goes, and its account is known", async () => {
  network.isOnline = true;
  await tableService.listTables();
  expect(await tableService.sendTicket(ticket)).toMatchObject({ kind: "sent", orderNumber: "R-1" });
  expect(device.createOrder).toHaveBeenCalledWith(expect.objectContaining(seen));
  network.isOnline = false;
  // The cloud listed the table as free, so the state and the account come from what sendTicket
  // wrote to the copy.
  expect((await tableService.listTables()).tables).toMatchObject([
    { id: "t7", operationalStatus: "occupied", accountId: "a1" },
  ]);
});

test("a ticket that neither the cloud nor the device has was never sent", async () => {
  device.enqueueOutboxOperation.mockRejectedValueOnce(new Error("El dispositivo no tiene espacio."));
  const refused = { kind: "refused", reason: "El dispositivo no tiene espacio." };
  expect(await tableService.sendTicket(ticket)).toEqual(refused);
  // The rejection was set for one call, so the same ticket now reaches the outbox.
  expect(await tableService.sendTicket(ticket)).toEqual({ kind: "kept", wasTried: false });
});
