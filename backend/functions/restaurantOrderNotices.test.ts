import { afterAll, expect, test } from "vitest";
import { localFunctionsPath } from "../../src/core/settings/localProject";
import { placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { hashTrackingToken } from "../catalogCheckout/checkoutSessions";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { startBackend } from "../startBackend";
import { withStore } from "../testing/storeData";
import { switchesOf } from "../testing/switches";

const backend = await startBackend({ port: 0 });
afterAll(() => backend.close());

const accessToken = "5e".repeat(32);

async function call(name: string, request: object): Promise<string> {
  const data = { catalogId: "fonda", sessionId: "s1", accessToken, deviceId: "phone", token: "push-token", ...request };
  const answer = await fetch(`${backend.url}${localFunctionsPath}/restaurantOrder${name}Notifications`, {
    method: "POST",
    body: JSON.stringify({ data }),
  });
  return (await answer.json()).error?.status ?? "";
}

const readNotices = async (token = "push-token") =>
  (await switchesOf(backend).readPushes(token)).map(({ notification }) => Object.values(notification).join(": "));

/** Sets up a restaurant where Eva has ordered a soup. */
async function orderSoup(order: { orderId: string; sessionId: string; orderNumber: string; provider: string }) {
  await backend.database.change((draft) => {
    const [root, account] = [new PlainDocuments(draft, ""), new PlainDocuments(draft, accountDataPath("ana"))];
    root.set("public_catalogs", "fonda", { ownerUid: "ana", storeId: "s1" });
    root.set("public_catalogs", "otra", { ownerUid: "eva", storeId: "s1" });
    account.set("inventory", "soup", { storeId: "s1", name: "Sancocho", price: 18_000, stock: 9 });
    const soup = { id: "soup", productId: "soup", name: "Sancocho", price: 18_000, quantity: 1 };
    const purchase = { ...order, ownerUid: "ana", storeId: "s1", customer: { name: "Eva" }, items: [soup] };
    const terms = { paymentMethod: "Transferencia", deliveryMode: "shipping" as const };
    const trackingTokenHash = hashTrackingToken(accessToken);
    placeCatalogOrder({ root, account }, { ...purchase, ...terms, trackingTokenHash }, "2026-03-05T15:00:00.000Z");
  });
}

test("a guest hears of each step of their own order, on the devices where they want to", async () => {
  await orderSoup({ orderId: "o1", sessionId: "s1", orderNumber: "CAT-1", provider: "transfer" });
  const setStatus = (status: string) => withStore(backend, "ana", (store) => store.update("orders", "o1", { status }));

  const refused = await Promise.all([
    call("Subscribe", { accessToken: "00".repeat(32) }),
    call("Subscribe", { catalogId: "otra" }),
    call("Unsubscribe", { accessToken: "" }),
  ]);
  expect(refused).toEqual(["NOT_FOUND", "NOT_FOUND", "NOT_FOUND"]);

  expect(await call("Subscribe", {})).toBe("");
  await setStatus("pending_shipping");
  await expect.poll(() => readNotices()).toEqual(["Pedido CAT-1: En preparación"]);

  expect(await call("Subscribe", { deviceId: "tablet", token: "other-token" })).toBe("");
  expect(await call("Unsubscribe", {})).toBe("");
  await withStore(backend, "ana", (store) => store.update("orders", "o1", { note: "Sin cilantro" }));
  await setStatus("delivered");
  await expect.poll(() => readNotices("other-token")).toEqual(["Pedido CAT-1: Entregado"]);
  expect(await readNotices()).toHaveLength(1);
});

test("a guest also hears of the order that a till has made of theirs", async () => {
  await orderSoup({ orderId: "o2", sessionId: "s2", orderNumber: "CAT-2", provider: "cashondelivery" });
  const token = "guest-token";
  expect(await call("Subscribe", { sessionId: "s2", token })).toBe("");
  await withStore(backend, "ana", (store) =>
    store.set("orders", "till-7", { storeId: "s1", status: "pending_shipping", catalogOrderId: "o2" }),
  );
  await backend.database.change((draft) =>
    new PlainDocuments(draft, "").update("public_catalog_orders", "o2", {
      status: "processed",
      quorviOrderId: "till-7",
    }),
  );
  await expect.poll(() => readNotices(token)).toEqual(["Pedido CAT-2: En preparación"]);
  await withStore(backend, "ana", (store) => store.update("orders", "till-7", { status: "delivered" }));
  await expect.poll(() => readNotices(token)).toContain("Pedido CAT-2: Entregado");
});
