import { expect, test, vi } from "vitest";
import { createTableService } from "./tableService";

const device = vi.hoisted(() => ({ enqueueOutboxOperation: vi.fn() }));
vi.mock("../../local-first/outbox", () => device);
vi.mock("../../core/backend/backendClients", () => ({}));

test("a ticket that neither the cloud nor the device has was never sent", async () => {
  const { tableService } = createTableService({
    getPlace: () => ({ ownerUid: "ana", storeId: "s1", profileId: "camila", profileName: "Camila" }),
    getVisit: () => "",
    isOnline: () => false,
    showNotification: () => {},
  });
  const soup = { cartKey: "soup", name: "Sopa", productId: "soup", variantId: "", addonIds: [], quantity: 1 };
  const items = [{ ...soup, note: "", seatLabel: "" }];
  const ticket = { idempotencyKey: "k1", tableId: "t7", tableLabel: "Mesa 7", guestCount: 2, orderNote: "", items };
  device.enqueueOutboxOperation.mockRejectedValueOnce(new Error("El dispositivo no tiene espacio."));
  const refused = { kind: "refused", reason: "El dispositivo no tiene espacio." };
  expect(await tableService.sendTicket(ticket)).toEqual(refused);
  expect(await tableService.sendTicket(ticket)).toEqual({ kind: "kept", wasTried: false });
});
