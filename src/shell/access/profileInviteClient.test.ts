/*
 * Runs the invite client through the Firebase SDK against one backend shared by the tests, with a
 * fresh owner account and fresh phones in each. A phone is let in first, by code, link or QR scan,
 * and then opens a profile with a PIN; the tests check after either step what it may call and
 * read. Answers come from two sides: the callable functions, and direct reads and writes in the
 * database. Facts that a client can't see or arrange are read and written with `withStore`.
 */
import { pbkdf2Sync } from "node:crypto";
import { signInAnonymously } from "firebase/auth";
import { doc, getDoc, getDocs, onSnapshot, query, setDoc, where } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { type Client, connectClient } from "../../../backend/testing/connectClient";
import { shopCollection } from "../../../backend/testing/shopCollection";
import { withStore } from "../../../backend/testing/storeData";
import { watch } from "../../../backend/testing/watch";
import { drawSecret } from "../../core/rules/codes";
import type { DeviceIdentity } from "./deviceIdentity";
import { parseProfileQrToken } from "./inviteLinks";
import { createProfileInviteClient, isInviteAccessRevokedError, type ProfileInviteClient } from "./profileInviteClient";

// The application's own connection, which each person here has for themselves.
vi.mock("../../core/backend/callableClientSettings", () => ({ callableClientSettings: {} }));

/**
 * One backend serves the whole run, so its data outlives a test. Port 0 has the system pick a free
 * port.
 */
let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());
// Some tests move the clock ahead by ten minutes. Left so, codes and lockouts in the next test
// would be judged by the wrong time.
afterEach(() => vi.useRealTimers());

/**
 * Fits any owner from `openShop`, because each account gets the same store and profile ids.
 */
const asOwner = { storeId: "s1", adminProfileId: "ana" };
/**
 * Refusals by a callable function carry the prefix `functions/`. The database refuses with plain
 * `permission-denied`, so the two are not interchangeable in the expectations below.
 */
const DENIED = { code: "functions/permission-denied" };

/** Somebody with the real SDK and the application's client of the functions. */
type Person = Client & { invites: ProfileInviteClient };

/**
 * Reads the uid once, so the client must be signed in before it comes here.
 */
const withInvites = (client: Client): Person => ({
  ...client,
  uid: client.auth.currentUser?.uid ?? "",
  invites: createProfileInviteClient({ functionsInstance: client.functions, callableFactory: httpsCallable }),
});

/** As a profile holds its PIN, but in one round: guessing here needn't be as slow as it is for a thief. */
function hashPin(pin: string): string {
  const salt = Buffer.alloc(16);
  const hash = pbkdf2Sync(pin, salt, 1, 32, "sha256");
  // The second field repeats the iteration count passed to `pbkdf2Sync`; change both together, or
  // the PIN no longer fits its hash.
  return ["pbkdf2-sha256", 1, salt.toString("base64"), hash.toString("base64")].join("$");
}

/**
 * Gives each owner an address of their own (`owner-1`, `owner-2`), which keeps the shops of
 * different tests, and two shops within one test, in separate accounts.
 */
let shopCount = 0;

/** An owner with two stores: Ana runs the first, Luis sells there and Rosa leads the team; Pedro works in the second. */
async function openShop(storeSettings: object = {}): Promise<Person> {
  const owner = withInvites(await connectClient(backend, { email: `owner-${++shopCount}@quorvi.test` }));
  await withStore(backend, owner.uid, (account) => {
    // The given settings come last and can replace the defaults. The tax number is there to show
    // which answers reveal it.
    account.set("stores", "s1", { name: "La Esquina", taxId: "900", ...storeSettings });
    account.set("stores", "s2", { name: "El Centro" });
    account.set("profiles", "ana", {
      storeId: "s1",
      name: "Ana",
      role: "master",
      isOwner: true,
      pinHash: hashPin("0000"),
    });
    // Luis has no permissions, so he stands for a profile that may sell but not manage devices.
    // The rotation test needs his PIN date to lie more than a month back.
    account.set("profiles", "luis", {
      storeId: "s1",
      name: "Luis",
      role: "sales",
      permissions: [],
      pinHash: hashPin("1234"),
      credentialUpdatedAt: "2026-01-01T00:00:00.000Z",
    });
    account.set("profiles", "rosa", {
      storeId: "s1",
      name: "Rosa",
      role: "sales",
      permissions: ["profiles_manage"],
      pinHash: hashPin("5678"),
    });
    // Pedro must be missing from what a device of `s1` is shown, and as a seller he doesn't count
    // as an administrator of `s2`.
    account.set("profiles", "pedro", { storeId: "s2", name: "Pedro", role: "sales", permissions: [] });
    // One sale in each store: a query that returns just `sale-1` has kept to its own store.
    account.set("sales", "sale-1", { storeId: "s1", total: 1 });
    account.set("sales", "sale-2", { storeId: "s2", total: 2 });
  });
  return owner;
}

type Phone = Person & { identity: DeviceIdentity & { requesterName: string } };

/** A phone with a nameless account of its own. */
async function takePhone(deviceRecoveryKey = drawSecret()): Promise<Phone> {
  const client = await connectClient(backend);
  // Has to come before `withInvites`, which would otherwise find no user and keep an empty uid.
  await signInAnonymously(client.auth);
  // Phones share the id `dev_1` on purpose of the comparison: what tells two of them apart is
  // their account and their recovery key, which is drawn anew for each call without an argument.
  const identity = { deviceId: "dev_1", deviceRecoveryKey, deviceLabel: "Android - Chrome", requesterName: "Luis" };
  return { ...withInvites(client), identity };
}

/**
 * A scan is approved without a decision by the owner, but opens no profile yet. The returned
 * invite id is what the PIN check needs next. Each call makes a new QR session, so a phone can be
 * let in a second time.
 */
async function scanQr(owner: Person, phone: Phone): Promise<string> {
  const { qrPayload = "" } = await owner.invites.createQrSession(asOwner);
  const answer = await phone.invites.redeemQrSession({ ...phone.identity, token: parseProfileQrToken(qrPayload) });
  expect(answer).toMatchObject({ status: "approved", accessMethod: "qr" });
  return answer.inviteId ?? "";
}

/**
 * The store filter is part of what is tested: Firestore rules don't trim a query to the permitted
 * documents, they refuse one that asks for more.
 */
const salesOf = (owner: Person, phone: Phone) =>
  query(shopCollection(phone, "sales", owner.uid), where("storeId", "==", "s1"));

test("a phone comes in with a code that the owner accepts, and is out at once when the owner takes its access", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  // As older versions left it.
  await withStore(backend, owner.uid, (account) => account.merge("profiles", "luis", { pinHash: "", pin: "1234" }));
  const { code = "", maxUses } = await owner.invites.createAccessCode(asOwner);
  expect([code, maxUses]).toEqual([expect.stringMatching(/^[A-Z\d]{6}$/), 1]);
  // A code only files a request. Until the owner accepts it, the phone learns the store's name but
  // not its tax number.
  const asked = await phone.invites.requestDeviceWithCode({ ...phone.identity, code });
  expect(asked).toMatchObject({ status: "pending", accessMethod: "code", store: { name: "La Esquina" } });
  expect(asked.store).not.toHaveProperty("taxId");
  const { inviteId = "", requestId = "" } = asked;
  const luis = { inviteId, profileId: "luis" };
  await expect(phone.invites.listProfiles({ inviteId })).rejects.toMatchObject(DENIED);
  // The PIN is the right one, so the refusal comes from the pending request.
  await expect(phone.invites.verifyCredential({ ...luis, credential: "1234" })).rejects.toMatchObject(DENIED);

  const { requests = [] } = await owner.invites.listDeviceRequests(asOwner);
  expect(requests).toMatchObject([{ requestId, status: "pending", requesterName: "Luis" }]);
  // Searching the serialized list also covers nested fields. It would catch names such as
  // `deviceRecoveryKey`, `pinHash` or `anonymousUid`, in any case.
  expect(JSON.stringify(requests)).not.toMatch(/key|hash|uid/i);
  await owner.invites.approveDevice({ ...asOwner, requestId });

  const status = await phone.invites.resolve({ inviteId, deviceId: phone.identity.deviceId });
  expect(status).toMatchObject({ ok: true, approved: true, deviceStatus: "approved" });
  const { profiles = [] } = await phone.invites.listProfiles({ inviteId });
  // Sorted, since the order of the list isn't what matters here.
  expect(profiles.map(({ name }) => name).sort()).toEqual(["Ana", "Luis", "Rosa"]);
  // Acceptance lets the phone see the names, not the data; that takes a PIN.
  await expect(getDocs(salesOf(owner, phone))).rejects.toMatchObject({ code: "permission-denied" });

  const session = await phone.invites.verifyCredential({ ...luis, credential: "1234" });
  expect(session).toMatchObject({ ownerUid: owner.uid, storeId: "s1", profile: { id: "luis" } });
  // The opening quote makes this look for keys like `"pin"` and `"pinHash"`. It would match a
  // value such as `"pin4"` as well, so a profile with a `securityMode` would trip it.
  expect(JSON.stringify([profiles, session])).not.toMatch(/"pin/);
  // Luis began this test with a plain `pin` and no hash. The successful check has replaced the one
  // with the other in the store's data.
  const luisNow = await withStore(backend, owner.uid, (account) => account.get("profiles", "luis"));
  expect(luisNow).toMatchObject({ pinHash: expect.stringMatching(/^pbkdf2/) });
  expect(luisNow).not.toHaveProperty("pin");

  expect((await getDocs(salesOf(owner, phone))).docs.map(({ id }) => id)).toEqual(["sale-1"]);
  const store = doc(shopCollection(phone, "stores", owner.uid), "s1");
  const [show, lock] = [vi.fn(), vi.fn()];
  onSnapshot(store, show, lock);
  // The listener must have shown the store once before access is taken. Otherwise the later error
  // could be a refusal from the start instead of the end of a running one.
  await vi.waitFor(() => expect(show).toHaveBeenCalled());
  // The same call that turns down a waiting request also withdraws an approved one.
  await owner.invites.rejectDevice({ ...asOwner, requestId });
  await vi.waitFor(() => expect(lock).toHaveBeenCalledWith(expect.objectContaining({ code: "permission-denied" })));
  await expect(getDocs(salesOf(owner, phone))).rejects.toMatchObject({ code: "permission-denied" });
  // Turns the rejection into a value for the classifier. If the call succeeded, the session itself
  // would arrive here and count as not revoked.
  const refusal = await phone.invites.restoreSession({ ...phone.identity, inviteId }).catch((error: unknown) => error);
  expect(isInviteAccessRevokedError(refusal)).toBe(true);
});

test("a device works in the store that let it in, no other one and no credentials, for as long as its profile exists", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  const inviteId = await scanQr(owner, phone);
  await phone.invites.verifyCredential({ inviteId, profileId: "luis", credential: "1234" });
  // Points at any document of the owner's account through the phone's own connection, so the
  // database judges the phone and not the owner.
  const refOf = (collection: string, id: string) => doc(shopCollection(phone, collection, owner.uid), id);

  await setDoc(refOf("sales", "new"), { storeId: "s1", total: 3 });
  expect((await getDoc(refOf("stores", "s1"))).get("name")).toBe("La Esquina");
  const refused = { code: "permission-denied" };
  await expect(getDoc(refOf("stores", "s2"))).rejects.toMatchObject(refused);
  await expect(getDoc(refOf("sales", "sale-2"))).rejects.toMatchObject(refused);
  // Even the profile that is open stays unreadable; its record holds the PIN hash.
  await expect(getDoc(refOf("profiles", "luis"))).rejects.toMatchObject(refused);
  // The new content claims `s1`, but the stored sale belongs to `s2`. Naming the permitted store
  // in a write isn't enough to take over a document.
  await expect(setDoc(refOf("sales", "sale-2"), { storeId: "s1" })).rejects.toMatchObject(refused);
  // Tries the same foreign sale by way of a function, whose refusal has the prefixed code.
  const commit = httpsCallable(phone.functions, "inventoryCommitMutation");
  const write = { collectionName: "sales", id: "sale-2", mode: "delete" };
  const mutation = { ownerUid: owner.uid, idempotencyKey: "k", writes: [write], inventoryDeltas: [] };
  await expect(commit(mutation)).rejects.toMatchObject(DENIED);

  const sales = watch(salesOf(owner, phone));
  // Waits for the sale written above, which proves that the watch is running before the profile
  // goes.
  await sales.until(({ new: sale }) => sale?.total === 3);
  // The added sale matches the watched query, so a watch that survived the deletion would have
  // something to deliver.
  await withStore(backend, owner.uid, (account) => {
    account.delete("profiles", "luis");
    account.set("sales", "later", { storeId: "s1" });
  });
  expect(await sales.end).toMatchObject(refused);
});

test("a phone that lost its account comes back with its key, and the old account is out", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  const inviteId = await scanQr(owner, phone);
  await phone.invites.verifyCredential({ inviteId, profileId: "luis", credential: "1234" });

  // A new anonymous account with the old key, as after a loss of the browser's sign-in.
  const again = await takePhone(phone.identity.deviceRecoveryKey);
  // No PIN is asked: the key and the invite id bring back the profile that was open.
  const session = await again.invites.restoreSession({ ...again.identity, inviteId });
  expect(session).toMatchObject({ ownerUid: owner.uid, profile: { id: "luis" }, store: { taxId: "900" } });
  expect((await getDocs(salesOf(owner, again))).size).toBe(1);
  // Access moves to the new account rather than being shared by both.
  await expect(getDocs(salesOf(owner, phone))).rejects.toMatchObject({ code: "permission-denied" });

  // Same device id and invite id, but a freshly drawn key, which is what the refusal turns on.
  const thief = await takePhone();
  await expect(thief.invites.restoreSession({ ...thief.identity, inviteId })).rejects.toMatchObject(DENIED);
});

test("a code serves one device, which may send it again, and nobody after ten minutes", async () => {
  const [owner, phone, other] = [await openShop(), await takePhone(), await takePhone()];
  const { code = "" } = await owner.invites.createAccessCode(asOwner);
  const first = await phone.invites.requestDeviceWithCode({ ...phone.identity, code });
  // Equal answers mean the same request, so a repeat doesn't use up the code's single use.
  expect(await phone.invites.requestDeviceWithCode({ ...phone.identity, code })).toEqual(first);
  const late = other.invites.requestDeviceWithCode({ ...other.identity, code });
  await expect(late).rejects.toMatchObject({ code: "functions/failed-precondition", message: /ya se usó/ });

  // The first code is spent and would be refused for that; expiry needs one that nobody has used.
  const next = await owner.invites.createAccessCode(asOwner);
  // Only `Date` is faked, so timers that the SDK and the connection depend on keep running. The
  // code was made before this moment, so by now at least 600,000 ms have passed.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 10 * 60_000 });
  const expired = other.invites.requestDeviceWithCode({ ...other.identity, code: next.code ?? "" });
  await expect(expired).rejects.toMatchObject({ code: "functions/not-found", message: /venció/ });
});

test("a QR code that a refused phone scans again doesn't let it back in", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  const { qrPayload = "" } = await owner.invites.createQrSession(asOwner);
  // Sends the same token each time, unlike `scanQr`, which asks for a new one.
  const scan = () => phone.invites.redeemQrSession({ ...phone.identity, token: parseProfileQrToken(qrPayload) });
  const { requestId = "" } = await scan();
  await owner.invites.rejectDevice({ ...asOwner, requestId });
  // The repeated scan is answered, not rejected, so a caller has to look at the status.
  expect(await scan()).toMatchObject({ status: "revoked" });
});

test("a phone that was put out and let in again opens no profile without its PIN", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  const inviteId = await scanQr(owner, phone);
  await phone.invites.verifyCredential({ inviteId, profileId: "rosa", credential: "5678" });
  const { requests: [request] = [] } = await owner.invites.listDeviceRequests(asOwner);
  await owner.invites.rejectDevice({ ...asOwner, requestId: request?.requestId ?? "" });
  // Lets the phone in again with a new QR code. Rosa's profile, opened before the refusal, must
  // not come back with it.
  await scanQr(owner, phone);
  const restored = phone.invites.restoreSession({ ...phone.identity, inviteId });
  // `aborted` is not among the codes that `isInviteAccessRevokedError` takes for a revocation: the
  // device is still welcome, only its profile is closed.
  await expect(restored).rejects.toMatchObject({ code: "functions/aborted" });
  await expect(phone.invites.listDeviceRequests({ ...asOwner, adminProfileId: "rosa" })).rejects.toMatchObject(DENIED);
  await expect(getDocs(salesOf(owner, phone))).rejects.toMatchObject({ code: "permission-denied" });
});

test("codes and PINs can't be guessed: after five attempts the right one is refused too", async () => {
  const [owner, phone] = [await openShop(), await takePhone()];
  const inviteId = await scanQr(owner, phone);
  const { code = "" } = await owner.invites.createAccessCode(asOwner);
  const tryCode = (guess: string) => phone.invites.requestDeviceWithCode({ ...phone.identity, code: guess });
  const tryPin = (credential: string) => phone.invites.verifyCredential({ inviteId, profileId: "luis", credential });
  // Attempts 0 to 4 get the ordinary answer for a wrong guess. The sixth, with the right value,
  // finds the limit reached, for codes and PINs alike.
  for (let attempt = 0; attempt < 5; attempt++) {
    await expect(tryCode("000000")).rejects.toMatchObject({ code: "functions/not-found" });
    await expect(tryPin("9999")).rejects.toMatchObject({ message: "La clave no es correcta." });
  }
  const exhausted = { code: "functions/resource-exhausted" };
  await expect(tryCode(code)).rejects.toMatchObject(exhausted);
  await expect(tryPin("1234")).rejects.toMatchObject(exhausted);
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 10 * 60_000 });
  // Only the PIN is tried again, since the access code has itself expired after ten minutes.
  expect(await tryPin("1234")).toMatchObject({ profile: { id: "luis" } });
});

test("where PINs must change every month, an old one only opens the way to a new one", async () => {
  const [owner, phone] = [await openShop({ profileCredentialRotationPolicy: "monthly" }), await takePhone()];
  const luis = { inviteId: await scanQr(owner, phone), profileId: "luis" };
  // Compared in full, so that nothing of a session, such as `ownerUid`, comes along. The call
  // succeeds, and the caller must check `credentialExpired`.
  expect(await phone.invites.verifyCredential({ ...luis, credential: "1234" })).toEqual({
    credentialExpired: true,
    message: "Debes cambiar esta clave antes de entrar.",
  });
  await expect(getDocs(salesOf(owner, phone))).rejects.toMatchObject({ code: "permission-denied" });

  // Sends the old PIN each time. The two refused changes leave it valid for the third: `12` has
  // the wrong form, `1234` is the same again, `2468` passes.
  const change = (nextCredential: string) =>
    phone.invites.updateExpiredCredential({ ...luis, currentCredential: "1234", nextCredential });
  await expect(change("12")).rejects.toMatchObject({ message: "La clave debe cumplir: PIN de 4 numeros" });
  await expect(change("1234")).rejects.toMatchObject({ message: "La nueva clave debe ser distinta." });
  expect(await change("2468")).toMatchObject({ profile: { id: "luis", securityMode: "pin4" } });
  // The change itself opens the profile; no second PIN check comes between.
  expect((await getDocs(salesOf(owner, phone))).size).toBe(1);
  expect(await phone.invites.verifyCredential({ ...luis, credential: "2468" })).toMatchObject({ storeId: "s1" });
});

test("only a profile that manages the team lets devices in, also on a device of the staff", async () => {
  const [owner, stranger, phone] = [await openShop(), await openShop(), await takePhone()];
  const inviteId = await scanQr(owner, phone);
  const asLuis = { storeId: "s1", adminProfileId: "luis" };
  const asRosa = { storeId: "s1", adminProfileId: "rosa" };
  // In turn: a profile without the permission, no profile, one from another store, a store that
  // doesn't exist, and a phone that was let in but has no profile open. The owner's own account
  // doesn't outweigh the profile it names.
  const refusals: [who: Person, as: typeof asOwner][] = [
    [owner, asLuis],
    [owner, { storeId: "s1", adminProfileId: "" }],
    [owner, { storeId: "s2", adminProfileId: "rosa" }],
    [owner, { storeId: "s3", adminProfileId: "ana" }],
    [phone, asRosa],
  ];
  for (const [who, as] of refusals) await expect(who.invites.createAccessCode(as)).rejects.toMatchObject(DENIED);

  await phone.invites.verifyCredential({ inviteId, profileId: "luis", credential: "1234" });
  // With Luis open, naming Rosa doesn't lend her rights: on this phone the opened profile counts,
  // not the claimed one.
  await expect(phone.invites.createAccessCode(asRosa)).rejects.toMatchObject(DENIED);
  await phone.invites.verifyCredential({ inviteId, profileId: "rosa", credential: "5678" });
  const { requests = [] } = await phone.invites.listDeviceRequests(asRosa);
  const [own] = requests;
  // The other owner has an `ana` in an `s1` too, so the profile is valid there, but the request is
  // looked up in their own account and isn't found.
  const foreign = stranger.invites.rejectDevice({ ...asOwner, requestId: own?.requestId ?? "" });
  await expect(foreign).rejects.toMatchObject({ code: "functions/not-found" });
  expect(requests).toMatchObject([{ status: "approved", accessMethod: "qr" }]);
});

test("the owner of a branch lets devices in before it has an administrator, and as nobody in particular not after", async () => {
  const owner = await openShop();
  // No profile is stored under this id. It is accepted while `s2` has only Pedro, and refused once
  // Eva is its master.
  const asNobody = { storeId: "s2", adminProfileId: `admin-${owner.uid}` };
  await expect(owner.invites.listDeviceRequests(asNobody)).resolves.toEqual({ requests: [] });
  await withStore(backend, owner.uid, (account) => account.set("profiles", "eva", { storeId: "s2", role: "master" }));
  await expect(owner.invites.listDeviceRequests(asNobody)).rejects.toMatchObject(DENIED);
});

test("a link asks for access until it is replaced or turned off, and accepted devices stay", async () => {
  const [owner, phone, other] = [await openShop(), await takePhone(), await takePhone()];
  const { inviteId = "", link, slug } = await owner.invites.createOrGet(asOwner);
  expect(await owner.invites.createOrGet(asOwner)).toMatchObject({ inviteId, enabled: true });
  expect(link).toContain(`/perfiles/${slug}`);
  expect(await phone.invites.requestDevice({ ...phone.identity, inviteId })).toMatchObject({ status: "pending" });

  const next = await owner.invites.regenerate(asOwner);
  const statusOf = ({ invites, identity }: Phone, id = "") =>
    invites.resolve({ inviteId: id, deviceId: identity.deviceId });
  // The phone asked before the link was replaced, so the old id still tells it how its request
  // stands. The other phone asked for nothing and is told that the link has changed.
  expect(await statusOf(phone, inviteId)).toMatchObject({ ok: true, deviceStatus: "pending" });
  expect(await statusOf(other, inviteId)).toMatchObject({ ok: false, message: /regenerado/ });
  // Both phones have the id `dev_1`, so `unknown` shows that the other's request isn't mistaken
  // for this one's.
  expect(await statusOf(other, next.inviteId)).toMatchObject({ ok: true, deviceStatus: "unknown" });
  await owner.invites.disable(asOwner);
  const late = other.invites.requestDevice({ ...other.identity, inviteId: next.inviteId ?? "" });
  await expect(late).rejects.toMatchObject({ code: "functions/not-found" });
  const store = await withStore(backend, owner.uid, (account) => account.get("stores", "s1"));
  // Turning the link off keeps its id in the store's record and only clears the flag.
  expect(store).toMatchObject({ profileInviteId: next.inviteId, profileInviteEnabled: false });
});
