/*
 * Calls the notification functions on a backend started for the run and checks which registered
 * devices get a push. The tests share one account, so pushes pile up from one test to the next.
 * Where a test asks who was reached, it counts the pushes per token, dispatches, counts again and
 * names the tokens whose count moved. Notices go out from the till, a staff device that was let
 * in, or from the owner; the last test covers the developers' trial push.
 */
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { notificationDispatchCallableNames } from "../../src/core/backend/notificationDispatchClient";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";
import { switchesOf } from "../testing/switches";

let backend: Backend;
/**
 * Stays empty until beforeAll fills it, so nothing that is evaluated while tests are collected,
 * such as a test.each table, may read a uid from it directly.
 */
const clients = {} as Record<"owner" | "till" | "lostPhone", Client>;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  for (const name of ["owner", "till", "lostPhone"] as const) {
    clients[name] = await connectClient(backend, { email: `${name}@quorvi.test` });
  }
  const { owner, till, lostPhone } = clients;
  const place = { ownerUid: owner.uid, storeId: "s1" };
  await letDeviceIn(backend, { ...place, deviceUid: till.uid, profile: { id: "leo", role: "sales" } });
  // This phone is let in with the same profile as the till and then put out, while its token stays
  // registered below. leo-lost must therefore stay silent even when leo is named.
  const putOut = await letDeviceIn(backend, {
    ...place,
    deviceUid: lostPhone.uid,
    profile: { id: "leo", role: "sales" },
  });
  await putOut();
  await withStore(backend, owner.uid, (account) => {
    const register = (token: string, device: object) =>
      account.set("notification_tokens", token, { token, storeId: "s1", enabled: true, userId: owner.uid, ...device });
    register("ana", { profileId: "ana" });
    account.set("profiles", "ana", { storeId: "s1", role: "master" });
    register("rosa", { profileId: "rosa" });
    register("ana-off", { profileId: "ana", enabled: false });
    account.set("stores", "s1", { name: "Norte" });
    account.set("profiles", "ana-s2", { storeId: "s2", role: "master" });
    account.set("profiles", "luz-s2", { storeId: "s2", role: "sales" });
    register("ana-branch", { profileId: "ana-s2", storeId: "s2" });
    register("locked-branch", { profileId: "", storeId: "s2" });
    // Nobody there has a profile: the application calls the owner an administrator.
    register("new-branch", { profileId: `admin-${owner.uid}`, role: "master", storeId: "s3" });
    register("luz-branch", { profileId: "luz-s2", storeId: "s2" });
    // With an empty profileId the device can't match a named profile; it is reached through the
    // owner's uid in targetUserIds.
    register("locked", { profileId: "" });
    // What a staff device says about its profile doesn't count.
    register("leo", { userId: till.uid, profileId: "ana" });
    register("leo-lost", { userId: lostPhone.uid, profileId: "leo" });
  });
});
afterAll(async () => {
  await Promise.all(Object.values(clients).map(({ close }) => close()));
  await backend.close();
});

const BRANCH = ["ana-branch", "locked-branch", "new-branch", "luz-branch"];
/**
 * Filtering this list gives the reached tokens in this order, and toEqual compares order, so the
 * expected lists have to follow it too.
 */
const TOKENS = ["ana", "rosa", "ana-off", ...BRANCH, "locked", "leo", "leo-lost"];

async function countPushes(): Promise<Record<string, number>> {
  const counts = TOKENS.map(async (token) => [token, (await switchesOf(backend).readPushes(token)).length] as const);
  return Object.fromEntries(await Promise.all(counts));
}

/**
 * The change is spread last, so that a case can override a default. Many calls share the same
 * dedupeKey, and a repeated key doesn't hold back the push.
 */
const request = (change: object) => ({
  eventType: "discount_authorization_requested",
  storeId: "s1",
  ownerUid: clients.owner.uid,
  actorUserId: "luz",
  route: "/?open=admin",
  dedupeKey: "key",
  authorizationId: "a1",
  ...change,
});

// users is a function because the table is built before beforeAll has connected the owner. Naming
// leo together with the owner's uid reaches leo and the device without a profile, but not ana or
// rosa; with an empty profile list, the uid reaches the owner's enabled devices in s1.
test.each<{ profiles: string[]; users?: () => string[]; hears: string[] }>([
  { profiles: ["ana"], hears: ["ana"] },
  { profiles: ["ana", "leo"], hears: ["ana", "leo"] },
  { profiles: ["leo"], users: () => [clients.owner.uid], hears: ["locked", "leo"] },
  { profiles: [], users: () => [clients.owner.uid], hears: ["ana", "rosa", "locked"] },
  { profiles: ["eva"], hears: [] },
])("what concerns the profiles $profiles reaches $hears", async ({ profiles, users, hears }) => {
  const before = await countPushes();
  const dispatch = httpsCallable(clients.till.functions, "notificationDispatchAuthorization");
  const { data } = await dispatch(
    request({ eventType: "authorization_approved", targetProfileIds: profiles, targetUserIds: users?.() }),
  );
  expect(data).toMatchObject({ ok: hears.length > 0, tokenCount: hears.length });
  const after = await countPushes();
  expect(TOKENS.filter((token) => after[token] !== before[token])).toEqual(hears);
});

test("the owner hears of a request from a store that isn't open on their phone, and of nothing else there", async () => {
  const dispatch = httpsCallable(clients.till.functions, "notificationDispatchAuthorization");
  const tell = async (change: object) => {
    const before = await countPushes();
    // No device belongs to eva, so whatever is heard comes through the owner's uid. luz-branch
    // stays out although it is the owner's too, since its profile is sales and not master.
    await dispatch(request({ targetProfileIds: ["eva"], targetUserIds: [clients.owner.uid], ...change }));
    const after = await countPushes();
    return BRANCH.filter((token) => after[token] !== before[token]);
  };
  expect(await tell({})).toEqual(["ana-branch", "locked-branch", "new-branch"]);
  // The text gains the store's name because the reader has another store open, while data.storeId
  // still names the store that asked.
  expect((await switchesOf(backend).readPushes("ana-branch")).at(-1)).toMatchObject({
    notification: { body: "Norte: Un perfil solicito aprobacion para aplicar un descuento." },
    data: { storeId: "s1" },
  });
  expect(await tell({ eventType: "authorization_approved" })).toEqual([]);
});

// No target profiles are named here, so the event decides beyond the owner's uid: a request for
// approval also reaches masters registered in other stores, while a new order stays within s1.
test.each([
  {
    notice: { eventType: "discount_authorization_requested", sourceModule: "authorizations" },
    hears: ["ana", "ana-branch", "locked-branch", "new-branch", "locked"],
  },
  { notice: { eventType: "order_created", sourceModule: "orders" }, hears: ["ana", "locked"] },
])(
  "a colleague from another store, who knows nobody here, is heard by those whom $notice concerns",
  async (expected) => {
    const before = await countPushes();
    const dispatch = httpsCallable(clients.till.functions, "notificationDispatchAuthorization");
    await dispatch(request({ actorProfileId: "nancy", targetUserIds: [clients.owner.uid], ...expected.notice }));
    const after = await countPushes();
    expect(TOKENS.filter((token) => after[token] !== before[token])).toEqual(expected.hears);
  },
);

test("whoever helps out in another store than their own hears there what concerns them", async () => {
  const guest = { token: "guest", storeId: "s1", enabled: true, userId: clients.owner.uid, profileId: "guest" };
  // Writes the token and profile anew on both runs, so the second run's permissions replace the
  // first's. The result is the number of pushes that this one dispatch added.
  const tell = async (permissions: string[]) => {
    await withStore(backend, clients.owner.uid, (account) => {
      account.set("notification_tokens", "guest", guest);
      account.set("profiles", "guest", { storeId: "s2", role: "sales", permissions });
    });
    const countOwn = async () => (await switchesOf(backend).readPushes("guest")).length;
    const before = await countOwn();
    // The till knows the store's own people alone.
    const order = { eventType: "order_created", sourceModule: "orders", targetProfileIds: ["ana"] };
    await httpsCallable(clients.till.functions, "notificationDispatchOrders")(request(order));
    return (await countOwn()) - before;
  };
  expect(await tell(["orders", "stores_manage_all"])).toBe(1);
  expect(await tell(["stores_manage_all"])).toBe(0);
  await withStore(backend, clients.owner.uid, (account) => account.delete("notification_tokens", "guest"));
});

test("a push says what happened and where to look, from whichever module it comes", async () => {
  for (const name of Object.values(notificationDispatchCallableNames)) {
    // One call at a time keeps the pushes in the order of the names, which the comparison of tags
    // relies on. The dedupeKey carries the name and comes back as the tag.
    await httpsCallable(clients.owner.functions, name)(request({ targetProfileIds: ["ana"], dedupeKey: name }));
  }
  const pushes = (await switchesOf(backend).readPushes("ana")).slice(-7);
  expect(pushes.map(({ data }) => data.tag)).toEqual(Object.values(notificationDispatchCallableNames));
  expect(pushes[0]).toMatchObject({
    notification: {
      title: "Descuento por autorizar",
      body: "Un perfil solicito aprobacion para aplicar un descuento.",
    },
    data: { type: "discount_authorization_requested", url: "/?open=admin", storeId: "s1", authorizationId: "a1" },
  });
});

test("developers send a test to a device of their own, and nobody else sends one", async () => {
  // The capital letter shows that case doesn't matter, since the owner signs in with a lowercase
  // address.
  vi.stubEnv("VITE_DEVELOPER_EMAILS", "Owner@quorvi.test");
  const send = async ({ functions }: Client, tokenId: string) =>
    (await httpsCallable(functions, "notificationSendDeveloperTestPush")({ tokenId, title: "Quorvi prueba" })).data;
  expect(await send(clients.owner, "ana")).toMatchObject({ ok: true, successCount: 1 });
  expect((await switchesOf(backend).readPushes("ana")).at(-1)).toMatchObject({
    notification: { title: "Quorvi prueba" },
    data: { type: "developer_test" },
  });
  // In turn: a disabled token, one registered to another user, one that doesn't exist and an empty
  // id. They get the same answer, which doesn't tell the cases apart.
  for (const tokenId of ["ana-off", "leo", "none", ""]) {
    expect(await send(clients.owner, tokenId)).toMatchObject({ ok: false, reason: "no-active-token" });
  }
  // The caller's right comes before the device: the till is refused with an error although leo is
  // its own token.
  await expect(send(clients.till, "leo")).rejects.toMatchObject({ code: "functions/permission-denied" });
  vi.unstubAllEnvs();
});
