import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { createTableService } from "./tableService";

const device = vi.hoisted(() => ({ enqueueOutboxOperation: vi.fn() }));
vi.mock("../../local-first/outbox", () => device);
vi.mock("../../core/backend/backendClients", () => ({
  restaurantClient: {
    restaurantStaffListTables: async () => ({ tables: [{ id: "t7", tableCode: "7", operationalStatus: "free" }] }),
    restaurantStaffCreateOrder: async () => ({ orderNumber: "R-1" }),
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
const ticket = { idempotencyKey: "k1", tableId: "t7", tableLabel: "Mesa 7", guestCount: 2, orderNote: "", items };

test("a table that has just ordered isn't free for its waiter when the network goes", async () => {
  network.isOnline = true;
  await tableService.listTables();
  expect(await tableService.sendTicket(ticket)).toMatchObject({ kind: "sent", orderNumber: "R-1" });
  network.isOnline = false;
  expect((await tableService.listTables()).tables).toMatchObject([{ id: "t7", operationalStatus: "occupied" }]);
});

test("a ticket that neither the cloud nor the device has was never sent", async () => {
  device.enqueueOutboxOperation.mockRejectedValueOnce(new Error("El dispositivo no tiene espacio."));
  const refused = { kind: "refused", reason: "El dispositivo no tiene espacio." };
  expect(await tableService.sendTicket(ticket)).toEqual(refused);
  expect(await tableService.sendTicket(ticket)).toEqual({ kind: "kept", wasTried: false });
});
