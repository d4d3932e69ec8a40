import { expect, test } from "vitest";
import { encodeFields, type Fields, type PlainRecord } from "../../backend/firestore/values";
import { accountDataPath } from "../../backend/plainDocuments";
import { collectionPath, documentId } from "../../cloud/database/places";
import { decodeFields } from "../../src/core/backend/documentValues";
import { ONE_STEP } from "../browserTest";
import { callCloud, openSession } from "../cloudSession";
import { openOwnerCloud } from "../ownerCloud";

const DOCUMENTS = "projects/quorvi-local/databases/(default)/documents";
/** With this token the emulator treats a request like one from a function, to which no rules apply. */
const FUNCTIONS = "owner";

const commit = (write: object, token: string) => callCloud(`v1/${DOCUMENTS}:commit`, { writes: [write] }, token);

const write = (path: string, record: PlainRecord) =>
  commit({ update: { name: `${DOCUMENTS}/${path}`, fields: encodeFields(record) } }, FUNCTIONS);

const placeOf = (table: string, key: string) => `${collectionPath(table)}/${documentId(table, key)}`;

async function list(collection: string): Promise<Map<string, PlainRecord>> {
  const end = collection.lastIndexOf("/");
  const structuredQuery = { from: [{ collectionId: collection.slice(end + 1) }] };
  const query = `v1/${DOCUMENTS}/${collection.slice(0, end)}:runQuery`;
  const found = await callCloud<{ document?: { name: string; fields: Fields } }[]>(
    query,
    { structuredQuery },
    FUNCTIONS,
  );
  return new Map(
    found.flatMap(({ document }) =>
      document ? [[document.name.slice(DOCUMENTS.length + 1), decodeFields(document.fields)]] : [],
    ),
  );
}

/** Reads a record that functions have stored as JSON text. */
const readRow = async (table: string, key: string): Promise<PlainRecord | undefined> => {
  const { json } = (await list(collectionPath(table))).get(placeOf(table, key)) ?? {};
  return json ? JSON.parse(String(json)) : undefined;
};

const listPushes = async () =>
  [...(await list(collectionPath("pushes"))).values()].map(({ json }) => JSON.parse(String(json)).message);

test("what hangs on devices' writes follows them by the triggers of a project", async () => {
  // This owner has no sample store: the emulator runs one trigger after the other, and its hundreds of records would
  // come first.
  const owner = { name: "Ana Torres", email: `${crypto.randomUUID()}@quorvi.test` };
  const { localId: uid, idToken } = await openSession(owner);
  const cloud = await openOwnerCloud(owner);
  const place = { ownerUid: uid, storeId: "s1" };

  const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
  await cloud.write("stores", "s1", { id: "s1", name: "El Fogón", ...restaurant });
  const listStores = () => cloud.list("stores");
  await expect.poll(listStores, ONE_STEP).toMatchObject([{ restaurant: { advancedOperationsReady: true } }]);

  const devices = `${accountDataPath(uid).replace("public/data/", "")}devices`;
  await write(`${devices}/phone`, { profileId: "luis", storeId: "s1", requestId: "", folders: [] });
  await cloud.write("profiles", "luis", { storeId: "s1", role: "sales", permissions: ["inventory_edit"] });
  const readFolders = async () => (await list(devices)).get(`${devices}/phone`)?.folders;
  await expect.poll(readFolders, ONE_STEP).toContain("inventoryMedia");

  const writeRow = (table: string, key: string, row: object) =>
    write(placeOf(table, key), { json: JSON.stringify(row) });
  await writeRow("kitchens", `${uid}/s1`, { products: {}, until: "2999-01-01T00:00:00.000Z" });
  await cloud.write("inventory", "soup", { storeId: "s1", name: "Sopa", stock: 3 });
  const readKitchen = () => readRow("kitchens", `${uid}/s1`);
  await expect.poll(readKitchen, ONE_STEP).toMatchObject({ products: { soup: { stock: 3 } } });

  await cloud.write("notification_tokens", "till", { ...place, token: "till", enabled: true, userId: uid });
  const id = `order-${uid}`;
  const order = { ...place, id, orderNumber: "CAT-1", status: "pending", createdAt: new Date().toISOString() };
  await write(`public_catalog_orders/${id}`, order);
  const listTold = async () =>
    (await listPushes()).map(({ notification, data }) => [notification.title, data.threadId]);
  await expect.poll(listTold, ONE_STEP).toContainEqual(["Nuevo pedido", id]);

  const sessionId = `session-${uid}`;
  const session = { ...place, id: sessionId, orderId: id, status: "cash_on_delivery_created" };
  await write(`catalog_checkout_sessions/${sessionId}`, session);
  await writeRow("followed-orders", sessionId, { catalogId: "c1", devices: { phone: "guest" }, toldStatus: "" });
  await cloud.write("orders", id, { ...order, buyerOrderNumber: "CAT-1", status: "delivered" });
  const listBuyersNews = async () =>
    (await listPushes()).map(({ notification, data }) => [notification.body, data.tag]);
  await expect.poll(listBuyersNews, ONE_STEP).toContainEqual(["Entregado", `order-${sessionId}`]);

  await writeRow("restaurant-diners", `${uid}/s1/eva`, { profile: {}, actionId: "" });
  await cloud.write("customers", "eva", { storeId: "s1", name: "Eva" });
  await commit({ delete: `${DOCUMENTS}/${accountDataPath(uid)}customers/eva` }, idToken);
  await expect.poll(() => readRow("restaurant-diners", `${uid}/s1/eva`), ONE_STEP).toBeUndefined();
});
