import { afterAll, expect, test } from "vitest";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantTableFunctions as functions } from "../functions/restaurantTables";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { TABLE_COLLECTION } from "./tables";

const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
const waiter = {
  storeId: "s1",
  role: "seller",
  permissions: ["restaurant_orders_create", "restaurant_tables_view", "restaurant_tables_transfer"],
};

await database.change((draft) => {
  const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
  account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true } });
  account.set("inventory", "soup", { storeId: "s1", name: "Sopa", price: 10_000, stock: 20 });
  for (const name of ["Camila", "Iván"]) account.set("profiles", name, { ...waiter, name });
  account.set("profiles", "Luz", { ...waiter, name: "Luz", permissions: ["restaurant_orders_create"] });
  for (const tableCode of ["1", "2", "3", "4"]) root.set(TABLE_COLLECTION, `t${tableCode}`, { ...place, tableCode });
});

const ask = (profileId: string, name: string, request: object): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
    ...place,
    profileId,
    ...request,
  });
const order = (tableId: string, idempotencyKey: string, item: object = {}) =>
  ask("Camila", "restaurantStaffCreateOrder", {
    tableId,
    guestCount: 2,
    idempotencyKey,
    items: [{ productId: "soup", ...item }],
  });
const relocate = (sourceTableId: string, targetTableId: string, action: string, profileId = "Camila") =>
  ask(profileId, "restaurantStaffRelocateTable", { sourceTableId, targetTableId, action });
const listOrders = () =>
  database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).find("orders", { storeId: "s1" }).map(([, found]) => found),
  );
const listStates = async (profileId = "Camila") =>
  readRecords(await ask(profileId, "restaurantStaffListTables", {}), "tables").map(
    ({ tableCode, operationalStatus, assignedProfileName }) =>
      [tableCode, operationalStatus, assignedProfileName].join(" "),
  );

test("guests who sit down elsewhere, or take a second table, go on with one account", async () => {
  await order("t1", "first", { note: "Sin cebolla", seatLabel: "2" });
  await relocate("t1", "t2", "move");
  await relocate("t2", "t3", "merge");
  expect(await listStates()).toEqual(["1 free ", "2 occupied Camila", "3 occupied Camila", "4 free "]);

  await order("t3", "second");
  await order("t1", "others");
  const orders = await listOrders();
  const accounts = new Map(orders.map(({ tableLabel, restaurantAccountId }) => [tableLabel, restaurantAccountId]));
  expect(accounts.get("Mesa 3")).toBe(accounts.get("Mesa 2"));
  expect(accounts.get("Mesa 1")).not.toBe(accounts.get("Mesa 2"));
  const [dish] = readRecords(orders.find(({ tableLabel }) => tableLabel === "Mesa 2") ?? {}, "items");
  expect(dish?.kitchen).toMatchObject({ note: "Sin cebolla", seatLabel: "2", status: "queued" });
  await expect(relocate("t1", "t2", "move")).rejects.toThrow("Mesa 2 ya está ocupada.");
  await expect(relocate("t4", "t1", "move")).rejects.toThrow("Mesa 4 ya no tiene una cuenta abierta.");
});

test("a table goes to another waiter, by whoever serves it and may hand it on", async () => {
  const transfer = (profileId: string, targetProfileId: string) =>
    ask(profileId, "restaurantStaffTransferTable", { tableId: "t1", targetProfileId });
  await expect(transfer("Luz", "Iván")).rejects.toThrow("permiso");
  await expect(transfer("Iván", "Iván")).rejects.toThrow("permiso");
  await expect(transfer("Camila", "nobody")).rejects.toThrow("Este mesero ya no atiende mesas.");
  expect(await transfer("Camila", "Iván")).toEqual({ assignedProfileId: "Iván", assignedProfileName: "Iván" });
  expect(await listStates("Iván")).toEqual(["1 occupied Iván", "4 free "]);
});

test("guests who have two tables can all move to either, and others sit down at the one that they leave", async () => {
  await relocate("t3", "t2", "move");
  expect(await listStates()).toEqual(["2 occupied Camila", "3 free ", "4 free "]);
  await relocate("t2", "t3", "merge");
  await expect(relocate("t2", "t3", "merge")).rejects.toThrow("Mesa 3 ya comparte esta cuenta.");
  await relocate("t2", "t3", "move");
  expect(await listStates()).toEqual(["2 free ", "3 occupied Camila", "4 free "]);
  await order("t2", "newcomers");
  const orders = await listOrders();
  const listAccounts = (label: string) =>
    orders.filter(({ tableLabel }) => tableLabel === label).map(({ restaurantAccountId }) => restaurantAccountId);
  expect(listAccounts("Mesa 3")).toHaveLength(2);
  expect(listAccounts("Mesa 3")).not.toContain(listAccounts("Mesa 2")[0]);
});

test("guests who have paid a first round and move take it along, so that nobody else gets their bill", async () => {
  const { orderId } = await order("t4", "round 1");
  const next = await order("t4", "round 2");
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    const createdAt = new Date(Date.now() - 30 * 60_000).toISOString();
    account.update("orders", String(orderId), { paid: true, createdAt });
    account.update("orders", String(next.orderId), { paid: true });
    new PlainDocuments(draft, "").set(TABLE_COLLECTION, "t5", { ...place, tableCode: "5" });
  });
  await relocate("t4", "t5", "move");
  const orders = await listOrders();
  const theirs = orders.filter(({ restaurantAccountId }) => restaurantAccountId === orderId);
  expect(theirs.map(({ tableLabel }) => tableLabel)).toEqual(["Mesa 5", "Mesa 5"]);
});
