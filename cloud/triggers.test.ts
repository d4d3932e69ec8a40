import type { DocumentSnapshot, Firestore } from "firebase-admin/firestore";
import { beforeAll, expect, test, vi } from "vitest";
import type { Draft } from "../backend/draft";
import { ServiceError } from "../backend/errors";
import { accountTables, type Follower } from "../backend/followWrites";
import { accountDataPath } from "../backend/plainDocuments";

process.env.GCLOUD_PROJECT = `triggers-${crypto.randomUUID()}`;
process.env.QUORVI_SECRETS_KEY = "only-here";
const { followTable, triggers } = await import("./triggers");
const { openProject } = await import("./project");

const DATA = accountDataPath("ana");
let firestore: Firestore;
beforeAll(async () => {
  openProject();
  firestore = (await import("firebase-admin/firestore")).getFirestore();
});

type Trigger = (typeof triggers)[string];
type Event = Parameters<Trigger["run"]>[0];
interface Circumstances {
  /** The account that writes. It is a function when left out, and empty for somebody whom Google doesn't name. */
  writer?: string;
  time?: string;
}

/**
 * Writes a record and reports it to the trigger, as Google does. Returns a function that reports the same write again.
 */
async function write(trigger: Trigger | undefined, path: string, record: object | null, told: Circumstances = {}) {
  const place = firestore.doc(path);
  const states: DocumentSnapshot[] = [await place.get()];
  await (record ? place.set(record) : place.delete());
  states.push(await place.get());
  const [before, after] = states;
  const { writer, time = new Date().toISOString() } = told;
  const who =
    writer === undefined ? { authType: "service_account" } : { authType: "unknown", authId: writer || undefined };
  const event = { data: { before, after }, params: { ownerUid: "ana", id: place.id }, time, ...who };
  const tell = async () => trigger?.run(event as unknown as Event);
  await tell();
  return tell;
}

const list = async (collection: string) =>
  (await firestore.collection(collection).get()).docs.map((each) => each.data());

test("what hangs on a device's write follows it on a project, once, however often Google tells of it", async () => {
  await write(undefined, `${DATA}stores/s1`, { name: "El Fogón" });
  await write(undefined, `${DATA}profiles/ana`, { storeId: "s1", role: "master", isOwner: true, name: "Ana" });
  const till = { token: "till", storeId: "s1", enabled: true, userId: "ana", profileId: "ana" };
  await write(undefined, `${DATA}notification_tokens/till`, till);

  const coffee = { storeId: "s1", name: "Café", stock: 5, localFirst: { profileId: "ana" } };
  await write(triggers.followInventory, `${DATA}inventory/coffee`, coffee, { writer: "ana" });
  const edited = { ...coffee, stock: 3, stockAuditRevision: "r1" };
  const tellEdit = await write(triggers.followInventory, `${DATA}inventory/coffee`, edited, { writer: "" });
  await write(triggers.followInventory, `${DATA}inventory/coffee`, { ...edited, stock: 2 });
  await tellEdit();
  expect(await list(`${DATA}stock_movements`)).toMatchObject([
    { difference: 5, profileName: "Ana" },
    { difference: -2, profileName: "Ana" },
  ]);

  const order = { ownerUid: "ana", storeId: "s1", status: "pending", createdAt: "10:00" };
  const tellOrder = await write(triggers.followPublicCatalogOrders, "public_catalog_orders/o1", order);
  await tellOrder();
  expect(await list("server/pushes/rows")).toHaveLength(1);

  const restaurant = { name: "El Fogón", businessType: "restaurant", restaurant: { enabled: true } };
  await write(triggers.followStores, `${DATA}stores/s1`, restaurant);
  expect((await firestore.doc(`${DATA}stores/s1`).get()).data()).toMatchObject({
    restaurant: { transactionalOrderingReady: true },
  });
});

test("a follower that fails keeps no other from following, and is tried again as long as that may help", async () => {
  const report = vi.spyOn(console, "error").mockReturnValue();
  let failure: Error | undefined;
  const note = (name: string): Follower => ({
    table: accountTables("notes"),
    problem: `${name} didn't follow`,
    follow: (change, { key }) =>
      change((draft: Draft) => {
        if (name === "weak" && failure) throw failure;
        draft.set(`${name}-notes`, key, {});
      }),
  });
  const trigger = followTable(accountTables("notes"), [note("weak"), note("strong")]);
  const isNoted = async (id: string) => {
    const notes = ["weak", "strong"].map((name) => firestore.doc(`server/${name}-notes/rows/${id}`).get());
    return (await Promise.all(notes)).map(({ exists }) => exists);
  };

  failure = new TypeError("A broken record");
  await write(trigger, `${DATA}notes/broken`, {});
  expect(await isNoted("broken")).toEqual([false, true]);

  failure = new ServiceError("UNAVAILABLE", "Nobody answers");
  await expect(write(trigger, `${DATA}notes/late`, {})).rejects.toThrow("Nobody answers");
  await write(trigger, `${DATA}notes/late`, {}, { time: new Date(Date.now() - 7 * 60 * 60_000).toISOString() });
  expect(await isNoted("late")).toEqual([false, true]);
  expect(report).toHaveBeenCalledTimes(3);
  report.mockRestore();
});
