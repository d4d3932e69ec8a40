/*
 * Starts a backend, writes buyers' entries straight into its database and checks which pushes
 * reach one device. The steps build on each other: `told` grows with each expected notice, and
 * each check compares the whole list, so an unwanted notice fails it too. Checks poll because the
 * notices follow the writes.
 */
import { afterAll, expect, test } from "vitest";
import { PlainDocuments } from "./plainDocuments";
import { startBackend } from "./startBackend";
import { withStore } from "./testing/storeData";
import { switchesOf } from "./testing/switches";

const backend = await startBackend({ port: 0 });
afterAll(() => backend.close());

const OWNER = "ana";
const ENTRY = { ownerUid: OWNER, storeId: "s1", createdAt: "10:00" };
const readNotices = async () =>
  (await switchesOf(backend).readPushes("till")).map(({ notification, data }) => `${notification.title} ${data.route}`);

test("a store hears once of each order and form, and of a paid one when the money is there", async () => {
  const change = (use: Parameters<typeof withStore>[2]) => withStore(backend, OWNER, use);
  // Merges, so a later call that sends only a status keeps the owner, store and time of `ENTRY`.
  // With the same time, only a change of state can be news.
  const receive = (id: string, fields: object) =>
    backend.database.change((draft) => new PlainDocuments(draft, "").merge("public_catalog_orders", id, { ...fields }));
  await change((store) => {
    store.set("stores", "s1", { name: "La Esquina" });
    store.set("profiles", "ana", { storeId: "s1", role: "master", isOwner: true });
    store.set("notification_tokens", "till", {
      token: "till",
      storeId: "s1",
      enabled: true,
      userId: OWNER,
      profileId: "ana",
    });
  });
  const inbox = "/?open=pos&panel=catalog-inbox";
  const told = [`Nuevo pedido ${inbox}`];
  await receive("order", { ...ENTRY, status: "pending" });
  await expect.poll(readNotices).toEqual(told);

  // Of these four writes only the last is told. "loaded" changes neither the time nor the payment,
  // "awaiting_payment" has no notice, and money that comes after a cancellation still counts.
  await receive("order", { status: "loaded" });
  await receive("unpaid", { ...ENTRY, status: "awaiting_payment" });
  await receive("unpaid", { status: "cancelled" });
  await receive("unpaid", { status: "paid" });
  told.push("Nuevo pedido /?open=orders");
  await expect.poll(readNotices).toEqual(told);

  // A till marking the order is no news. A restaurant's order counts as received once it is in the kitchen.
  await receive("order", { status: "processed" });
  await receive("dinner", { ...ENTRY, status: "awaiting_payment", restaurantMode: true });
  // `restaurantMode` is still set from the write before, so "processed" means that the kitchen has
  // the order.
  await receive("dinner", { status: "processed" });
  told.push("Nuevo pedido /?open=orders");
  await expect.poll(readNotices).toEqual(told);

  // This order was already in the inbox when the store became a restaurant.
  await receive("early", { ...ENTRY, status: "pending" });
  // The first notice has to be there before the next write, because `tellStore` reads the entry as
  // it is by then and would find it in the kitchen already.
  await expect.poll(readNotices).toEqual([...told, `Nuevo pedido ${inbox}`]);
  await receive("early", { status: "processed", restaurantMode: true });
  told.push(`Nuevo pedido ${inbox}`, "Nuevo pedido /?open=orders");
  await expect.poll(readNotices).toEqual(told);

  const formNotice = `Recibiste un nuevo formulario de cliente ${inbox}`;
  await receive("form", { ...ENTRY, status: "form_pending" });
  // The status is the same, so only the new time makes this second sending news.
  await receive("form", { status: "form_pending", createdAt: "11:00" });
  told.push(formNotice, formNotice);
  await expect.poll(readNotices).toEqual(told);

  await change((store) => store.merge("stores", "s1", { notificationOrdersEnabled: false }));
  await receive("unheard", { ...ENTRY, status: "pending" });
  await change((store) => store.merge("stores", "s1", { notificationOrdersEnabled: true }));
  // This order is an old one that came back when its store was restored.
  await receive("returned", { ...ENTRY, status: "pending", createdAt: "2026-03-05T15:00:00.000Z" });
  // Silence can't be waited for. Once this order's notice is there, the list shows that the two
  // entries before it brought none.
  await receive("last", { ...ENTRY, status: "pending" });
  await expect.poll(readNotices).toEqual([...told, `Nuevo pedido ${inbox}`]);
});
