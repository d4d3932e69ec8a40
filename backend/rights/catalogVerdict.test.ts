/*
 * Checks, with Firebase clients against a running backend, that a blocked catalog stays closed to
 * the people of its store while their other work goes on. One backend and two clients, the owner
 * and a device with full rights, serve all tests, while both stores and their catalogs are put
 * back before each one. Most tests hand an attempt to `listAllowed`, which tries it as both
 * clients. The last two use the owner alone, for the directory and for founding a store.
 */
import { signInAnonymously } from "firebase/auth";
import { deleteDoc, doc, setDoc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { readStoreSettings, writeStoreSettings } from "../../src/admin/settings/storeSettingsForm";
import { permissionCatalog } from "../../src/core/rules/permissions";
import { writeDocument } from "../firestore/documents";
import { encodeFields, type PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";

/** What the record says after Quorvi's own people have blocked the catalog. */
const BLOCKED = {
  catalogEnabled: false,
  catalogStatus: "blocked",
  catalogAccessBlocked: true,
  catalogIdentityRequired: true,
  catalogVerificationStatus: "identity_required",
};
const OPEN = { catalogStatus: "ready", catalogAccessBlocked: false, catalogIdentityRequired: false };

const permissions = permissionCatalog.map(({ id }) => id);

let backend: Backend;
let owner: Client;
/** A device whose profile has all rights in the store. */
let administrator: Client;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  // An owner who signed in anonymously may not change a public catalog at all, so refusals would
  // then prove nothing about the verdict.
  owner = await connectClient(backend, { email: "ana@quorvi.test" });
  administrator = await connectClient(backend);
  const { user } = await signInAnonymously(administrator.auth);
  const profile = { id: "luis", storeId: "s1", role: "master", permissions };
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: user.uid, profile });
});
afterAll(() => backend.close());

beforeEach(async () => {
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { name: "El Faro", ...BLOCKED });
    account.set("stores", "s2", { name: "La Luna", catalogVerificationStatus: "pending_review" });
  });
  // Catalogs lie outside of the account. This writes them straight into the database, without
  // asking the access rules.
  await backend.database.change((draft) => {
    for (const [id, catalog] of Object.entries({ faro: shown("s1", "blocked"), luna: shown("s2", "published") })) {
      writeDocument(draft, `public_catalogs/${id}`, encodeFields(catalog));
    }
  });
});

/**
 * Reads `owner` when called, so it works only after `beforeAll`. The rows of the table below call
 * it inside functions, since the table itself is built while the tests are still being collected.
 */
const shown = (storeId: string, status: string): PlainRecord => ({ ownerUid: owner.uid, storeId, status });
const store = (client: Client, id = "s1") => doc(shopCollection(client, "stores", owner.uid), id);
const catalog = ({ db }: Client, id = "faro") => doc(db, "public_catalogs", id);

type Attempt = (client: Client) => Promise<unknown>;
/**
 * Sends both attempts at once and reports them as owner first, device second, whichever finishes
 * first. A rejection for any reason counts as false.
 */
const listAllowed = async (attempt: Attempt) => {
  const attempts = await Promise.allSettled([attempt(owner), attempt(administrator)]);
  return attempts.map(({ status }) => status === "fulfilled");
};

// `setDoc` without merging replaces the whole document, so a record with only a name would drop
// the fields that hold the block. New catalogs have the client's uid in their id, so that each
// client creates its own instead of overwriting the other's. `s3` is never set up, so its row has
// no store record to be judged by.
test.each<[what: string, attempt: Attempt]>([
  ["by its status", (client) => updateDoc(store(client), { catalogStatus: "ready" })],
  ["by all that says so", (client) => updateDoc(store(client), OPEN)],
  ["in a new record of the store", (client) => setDoc(store(client), { name: "El Faro" })],
  ["by deleting the record", (client) => deleteDoc(store(client))],
  ["as one whose owner is known", (client) => updateDoc(store(client), { catalogVerificationStatus: "approved" })],
  [
    "before Quorvi has looked at it",
    (client) => updateDoc(store(client, "s2"), { catalogVerificationStatus: "approved" }),
  ],
  ["for buyers", (client) => updateDoc(catalog(client), { status: "published" })],
  ["by deleting what buyers read", (client) => deleteDoc(catalog(client))],
  ["under another name", (client) => setDoc(catalog(client, `new-${client.uid}`), shown("s1", "published"))],
  ["as another store's", (client) => updateDoc(catalog(client), { storeId: "s2" })],
  ["as that of no store", (client) => setDoc(catalog(client, `none-${client.uid}`), shown("s3", "published"))],
])("nobody of the store opens a blocked catalog %s", async (_, attempt) => {
  expect(await listAllowed(attempt)).toEqual([false, false]);
});

test("a blocked store's other settings are saved as ever, and its owner sends the photos that were asked for", async () => {
  const record = { id: "s1", name: "El Faro", ...BLOCKED };
  const form = readStoreSettings(record, { primaryColor: "#000000", darkModeEnabled: false, textScale: 1 });
  const photo = { path: "storeMedia/s1/verification/a/main/a.webp" };
  const catalogVerificationAssets = { front: photo, back: photo, selfie: photo };
  for (const change of [{ cardSurchargePercent: 4 }, { catalogVerificationAssets }]) {
    // `updateDoc` throws on undefined values by default, and the round trip through JSON drops
    // such fields.
    const written = JSON.parse(JSON.stringify(writeStoreSettings({ ...form, ...change }, record)));
    expect(await listAllowed((client) => updateDoc(store(client), written))).toEqual([true, true]);
  }
  const saved = await withStore(backend, owner.uid, (account) => account.get("stores", "s1"));
  // Sending the photos moves the verification from "identity_required" to "pending_review", yet
  // the catalog stays blocked.
  expect(saved).toMatchObject({ catalogStatus: "blocked", catalogVerificationStatus: "pending_review" });
  expect(await listAllowed((client) => updateDoc(catalog(client), { storeName: "El Faro" }))).toEqual([true, true]);
});

test("an open store's catalog is its own to open and close, and an approved one stays so", async () => {
  await withStore(backend, owner.uid, (account) =>
    account.merge("stores", "s2", { catalogVerificationStatus: "approved" }),
  );
  // Writes "approved" over a stored "approved", which changes nothing. From "pending_review", as
  // this store starts out, the same value is refused in the table above.
  const save: Attempt = (client) =>
    updateDoc(store(client, "s2"), { ...OPEN, catalogVerificationStatus: "approved", catalogEnabled: false });
  expect(await listAllowed(save)).toEqual([true, true]);
  expect(await listAllowed((client) => updateDoc(catalog(client, "luna"), { status: "ready" }))).toEqual([true, true]);
});

// The last update shows that the refusal concerned the status and not the entry: a new name still
// goes through.
test("nobody stands in the makers' directory as known to Quorvi before they are", async () => {
  const entry = doc(owner.db, "developer_clients", owner.uid);
  await setDoc(entry, { name: "Ana", catalogVerificationStatus: "not_submitted" });
  const approved = { catalogVerificationStatus: "approved" };
  await expect(updateDoc(entry, approved)).rejects.toMatchObject({ code: "permission-denied" });
  await updateDoc(entry, { name: "Ana Torres" });
});

test("no store is founded as one whose owner Quorvi knows", async () => {
  const found = httpsCallable(owner.functions, "accountStoreCreate");
  const request = { storeId: "s4", store: { name: "El Sol", catalogVerificationStatus: "approved" } };
  // Errors of callable functions carry the prefix "functions/", unlike the plain codes of
  // Firestore in the test above.
  await expect(found(request)).rejects.toMatchObject({ code: "functions/permission-denied" });
});
