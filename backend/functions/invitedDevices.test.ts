/*
 * Checks how a device without an account of its own gets into a store, opens profiles there by PIN
 * and loses that access again. Each test starts on a fresh database with one store, one invite and
 * one code; a device is then let in with a QR ticket and opens a profile, and the test goes on to
 * delete a profile, change a PIN or guess wrongly. Being let in and having a profile open are
 * separate states: some events close the profile, others also send the device back to asking for
 * access. Tests that register the profile follower poll for its effect, since it works after the
 * write; the others check what the next call answers by itself.
 */
import { pbkdf2Sync, randomBytes } from "node:crypto";
import { beforeEach, expect, test, vi } from "vitest";
import type { DeviceOfProfile } from "../../src/core/rules/deviceRequests";
import { Database } from "../database";
import { issueAccessTicket } from "../deviceAccess/accessTickets";
import { findDeviceAccess } from "../deviceAccess/deviceAccess";
import { profileFollower } from "../deviceAccess/followProfiles";
import { INVITE_TABLE } from "../deviceAccess/storeInvites";
import { followWrites } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { listPushes } from "../pushes";
import { callFrom } from "../testing/callFrom";
import { withStore } from "../testing/storeData";
import { accountStoreFunctions } from "./accountStores";
import { invitedDeviceFunctions } from "./invitedDevices";

/**
 * Serves as the stored invite, as the input for tickets and as the default store of the helpers
 * below, so these three agree on owner and store.
 */
const invite = { inviteId: "i1", ownerUid: "ana", storeId: "s1", isEnabled: true };

let database: Database;
let code: string;
// The store and the invite are written in the same change that issues the code, so no test sees a
// code without its invite.
beforeEach(async () => {
  database = await Database.open();
  code = await database.change((draft) => {
    new PlainDocuments(draft, accountDataPath("ana")).set("stores", "s1", { name: "La Esquina" });
    draft.set(INVITE_TABLE, "i1", invite);
    return issueAccessTicket(draft, "code", invite).text;
  });
});

/** Hashes a PIN as profiles store it, but in a moment. */
function hashQuickly(pin: string): string {
  // The result has four parts joined by a dollar sign: algorithm, number of rounds, salt and a key
  // of 32 bytes. A single round makes it quick, and the string itself states that number.
  const salt = randomBytes(16);
  return ["pbkdf2-sha256", 1, salt.toString("base64"), pbkdf2Sync(pin, salt, 1, 32, "sha256").toString("base64")].join(
    "$",
  );
}

/** Calls a function from a device with an anonymous account of its own. */
function ask(name: string, request: object, { uid, callerAddress }: { uid: string; callerAddress: string }) {
  // One uid fills all the device fields, so the same uid is the same device in later calls. The
  // recovery key is padded to 24 characters: "till" gets twenty dashes. The request comes last and
  // can override any of these fields.
  const device = { deviceId: uid, deviceLabel: uid, deviceRecoveryKey: uid.padEnd(24, "-"), ...request };
  const caller = { uid, provider: "anonymous" } as const;
  return callFrom(callerAddress, { database, functions: invitedDeviceFunctions, caller }, name, device);
}

// The first row makes 5 × 20 = 100 calls with a wrong code, the second 1 × 50 = 50 calls without
// one. The work is spread over accounts, so that none of them makes more than five calls.
test.each([
  { what: "guesses codes", name: "profileInviteRequestDeviceWithCode", tries: 5, accounts: 20, guess: "000000" },
  { what: "asks for access", name: "profileInviteRequestDevice", tries: 1, accounts: 50, guess: "" },
])("who $what from many accounts is stopped, and keeps nobody else out", async ({ name, tries, accounts, guess }) => {
  // The strangers differ in their uid but share one address, which is what links them.
  const stranger = (account: number) => ({ uid: `stranger-${account}`, callerAddress: "203.0.113.9" });
  const send = (account: number) => ask(name, { code: guess, inviteId: "i1" }, stranger(account));
  // The accounts take turns: with 20 of them, attempt 20 is the second one of account 0. Refusals
  // are swallowed, because here the number of calls matters and not their answers.
  for (let attempt = 0; attempt < tries * accounts; attempt++) await send(attempt % accounts).catch(() => {});
  // This account has not called before (number 20 or 50), so the refusal can't come from a count
  // of its own calls.
  await expect(send(accounts)).rejects.toMatchObject({ status: "RESOURCE_EXHAUSTED" });
  const cashier = { uid: "cashier", callerAddress: "198.51.100.4" };
  // The same invite still answers a device at another address, so the limit has not closed the
  // invite itself.
  expect(await ask(name, { code, inviteId: "i1" }, cashier)).toMatchObject({ status: "pending" });
});

test("greeting and phone go into the profile that is open on the device, whatever it asks for", async () => {
  const cashier = { uid: "cashier", callerAddress: "198.51.100.4" };
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    for (const id of ["caja", "dueña"])
      account.set("profiles", id, { storeId: "s1", name: id, role: "sales", pin: "1234" });
  });
  // The QR code lets the device in but opens no profile, which is why the first save below fails.
  const { text } = await database.change((draft) => issueAccessTicket(draft, "qr", invite));
  await ask("profileInviteRedeemQrSession", { token: text }, cashier);
  const save = () =>
    ask("profileInviteSaveOwnDetails", { inviteId: "i1", profileId: "dueña", phone: " 300 ", bio: "Hola" }, cashier);
  await expect(save()).rejects.toMatchObject({ status: "FAILED_PRECONDITION" });
  await ask("profileInviteVerifyCredential", { inviteId: "i1", profileId: "caja", credential: "1234" }, cashier);
  // The request still names "dueña", while "caja" is the profile that is open. The details must
  // land in "caja", with the spaces around the phone number removed.
  await save();
  const profiles = await database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).list("profiles"));
  expect(Object.fromEntries(profiles)).toMatchObject({ caja: { phone: "300", bio: "Hola" }, dueña: { name: "dueña" } });
  // toMatchObject ignores additional fields, so the absence of a phone needs a check of its own.
  expect(Object.fromEntries(profiles).dueña).not.toHaveProperty("phone");
});

/**
 * All these devices share one address, as in a store, so what tells them apart is the uid.
 */
const deviceOf = (uid: string) => ({ uid, callerAddress: "198.51.100.4" });

/** Lets a device in with a QR code. Returns a function that opens a profile there. */
async function letIn(uid: string, store = invite) {
  // Calling this again for the same uid lets the device in anew, which is how the tests readmit a
  // phone after somebody has left.
  const { inviteId } = store;
  const { text } = await database.change((draft) => issueAccessTicket(draft, "qr", store));
  await ask("profileInviteRedeemQrSession", { token: text }, deviceOf(uid));
  return (profileId: string, credential: string) =>
    ask("profileInviteVerifyCredential", { inviteId, profileId, credential }, deviceOf(uid));
}

const addProfile = (id: string, pin: string, role = "sales", { ownerUid, storeId } = invite) =>
  withStore({ database }, ownerUid, (account) => {
    // Follows the faked clock where a test sets one. Adding the same id again therefore stores the
    // new hash with a later time, which is how the tests give somebody a new PIN.
    const credentialUpdatedAt = new Date().toISOString();
    account.set("profiles", id, { storeId, name: id, role, pinHash: hashQuickly(pin), credentialUpdatedAt });
  });

test("after twenty wrong PINs in a day a profile stays closed on that device, and the administrators hear of it once", async () => {
  // Fakes the date alone, so that timers and asynchronous work go on as usual.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-05T08:00:00-05:00") });
  await addProfile("eva", "2468", "master");
  await addProfile("leo", "1234");
  // The phone listens for "eva", who is an administrator here and also the one whose profile gets
  // locked.
  const listening = { token: "phone", storeId: "s1", enabled: true, userId: "ana", profileId: "eva" };
  await withStore({ database }, "ana", (account) => account.set("notification_tokens", "phone", listening));
  const openAtTill = await letIn("till");
  const openOnOwnPhone = await letIn("phone");
  const opened = { storeId: "s1" };
  const locked = { status: "RESOURCE_EXHAUSTED", message: expect.stringContaining("hasta mañana") };

  // Nineteen wrong PINs, 1001 to 1019, one short of the limit. Right ones come in between after
  // guesses 4, 8, 12 and 16.
  for (let guess = 1; guess < 20; guess++) {
    const answer = openAtTill("eva", `${1000 + guess}`);
    await expect(answer).rejects.toMatchObject({ message: "La clave no es correcta." });
    if (guess % 4 > 0) continue;
    // Neither the guesser's own PIN nor the right one ends the day's count.
    await openAtTill("leo", "1234");
    await openAtTill("eva", "2468");
  }
  expect(listPushes(database, "phone")).toEqual([]);
  // The twentieth wrong PIN is itself answered with the lock, not with the usual message.
  await expect(openAtTill("eva", "1020")).rejects.toMatchObject(locked);
  // In UTC this is already 6 March, 04:59. The lock must still hold, since the day ends at
  // midnight in the store's offset of -05:00.
  vi.setSystemTime(Date.parse("2026-03-05T23:59:00-05:00"));
  await expect(openAtTill("eva", "2468")).rejects.toMatchObject(locked);
  expect(await openAtTill("leo", "1234")).toMatchObject(opened);
  // The lock concerns one profile on one device: "leo" still gets in at the till, and "eva" on her
  // own phone.
  expect(await openOnOwnPhone("eva", "2468")).toMatchObject(opened);
  // Comparing with a list of one also checks the count: the refused attempt at 23:59 has sent no
  // second message.
  expect(listPushes(database, "phone")).toMatchObject([{ notification: { title: "Perfil bloqueado por hoy" } }]);
  vi.setSystemTime(Date.parse("2026-03-06T00:00:00-05:00"));
  expect(await openAtTill("eva", "2468")).toMatchObject(opened);
  vi.useRealTimers();
});

test("whoever forgot their PIN, or was locked out by a colleague, gets in with a new one on the same day", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-05T08:00:00-05:00") });
  await addProfile("eva", "2468", "master");
  const openAtTill = await letIn("till");
  // Twenty attempts three minutes apart take an hour, so the clock stands at 09:00 of the same day
  // afterwards. Any refusal will do here, whatever its message.
  for (let guess = 1; guess <= 20; guess++) {
    await expect(openAtTill("eva", "0000")).rejects.toThrow();
    vi.setSystemTime(Date.now() + 3 * 60_000);
  }
  await expect(openAtTill("eva", "2468")).rejects.toMatchObject({ message: expect.stringContaining("otra clave") });
  await addProfile("eva", "1357", "master");
  expect(await openAtTill("eva", "1357")).toMatchObject({ storeId: "s1" });
  vi.useRealTimers();
});

test("a right PIN isn't counted as a wrong one when the one that shall replace it is refused", async () => {
  await addProfile("eva", "2468");
  const openAtTill = await letIn("till");
  const change = { inviteId: "i1", profileId: "eva", currentCredential: "2468" };
  // The first one repeats the current PIN, and the others aren't four digits. The current PIN is
  // right each time, so six refusals must leave the profile open to it.
  for (const nextCredential of ["2468", "12", "123", "12345", "uno", "dos"]) {
    const answer = ask("profileInviteUpdateExpiredCredential", { ...change, nextCredential }, deviceOf("till"));
    await expect(answer).rejects.toMatchObject({ status: "INVALID_ARGUMENT" });
  }
  expect(await openAtTill("eva", "2468")).toMatchObject({ storeId: "s1" });
});

test("who left doesn't come back with a colleague's PIN before the store lets the phone in again", async () => {
  await addProfile("eva", "2468");
  await addProfile("leo", "1234");
  const [openOnPhone, openAtTill] = [await letIn("phone"), await letIn("till")];
  // "leo" opens both devices, but at the till "eva" comes before and after him. No follower is
  // registered in this test, so the refusal below has to come from the call itself.
  await openOnPhone("leo", "1234");
  await openAtTill("eva", "2468");
  await openAtTill("leo", "1234");
  await openAtTill("eva", "2468");
  await withStore({ database }, "ana", (account) => account.delete("profiles", "leo"));

  await expect(openOnPhone("eva", "2468")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  // Asking again is allowed, but it merely puts the phone back in the queue. A new QR code then
  // lets it in.
  const again = await ask("profileInviteRequestDevice", { inviteId: "i1" }, { uid: "phone", callerAddress: "" });
  expect(again).toMatchObject({ status: "pending" });
  expect(await openAtTill("eva", "2468")).toMatchObject({ storeId: "s1" });
  const openOnAcceptedPhone = await letIn("phone");
  expect(await openOnAcceptedPhone("eva", "2468")).toMatchObject({ storeId: "s1" });
});

test("who left doesn't stay on their phone under the profile that a colleague has opened there", async () => {
  followWrites(database, [profileFollower]);
  await addProfile("eva", "2468");
  await addProfile("leo", "1234");
  const [openOnPhone, openAtTill] = [await letIn("phone"), await letIn("till")];
  await openOnPhone("leo", "1234");
  for (const open of [openOnPhone, openAtTill]) await open("eva", "2468");
  const goOn = (uid: string) => ask("profileInviteRestoreSession", { inviteId: "i1" }, deviceOf(uid));
  // Shows that the phone's open profile is not the one about to be deleted. It must lose access
  // because "leo" had opened it earlier.
  expect(await goOn("phone")).toMatchObject({ profile: { id: "eva" } });
  await withStore({ database }, "ana", (account) => account.delete("profiles", "leo"));

  await expect.poll(() => findDeviceAccess(database, "ana", "phone")).toBeUndefined();
  await expect(goOn("phone")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  expect(await goOn("till")).toMatchObject({ profile: { id: "eva" } });
});

test("who left is out of the owner's other stores as well, where a colleague has opened a profile on their phone", async () => {
  followWrites(database, [profileFollower]);
  const otherInvite = { ...invite, inviteId: "i2", storeId: "s2" };
  await withStore({ database }, "ana", (account) => account.set("stores", "s2", { name: "La Loma" }));
  await database.change((draft) => draft.set(INVITE_TABLE, "i2", otherInvite));
  await addProfile("leo", "1234");
  await addProfile("eva", "2468", "sales", otherInvite);
  await (await letIn("phone"))("leo", "1234");
  await (await letIn("phone", otherInvite))("eva", "2468");
  // Access is looked up by owner and device, without a store, so it now names "eva" of the second
  // store. Deleting "leo" in the first one must end it all the same.
  expect(findDeviceAccess(database, "ana", "phone")).toMatchObject({ profileId: "eva" });
  await withStore({ database }, "ana", (account) => account.delete("profiles", "leo"));
  await expect.poll(() => findDeviceAccess(database, "ana", "phone")).toBeUndefined();
});

test("who knows a colleague's PIN is out of that profile once it has another, and its owner goes on where they changed it", async () => {
  followWrites(database, [profileFollower]);
  await addProfile("eva", "2468");
  const [openOnPhone, openAtTill] = [await letIn("phone"), await letIn("till")];
  for (const open of [openOnPhone, openAtTill]) await open("eva", "2468");
  const change = { inviteId: "i1", profileId: "eva", currentCredential: "2468", nextCredential: "1357" };
  await ask("profileInviteUpdateExpiredCredential", change, deviceOf("till"));

  await expect.poll(() => findDeviceAccess(database, "ana", "phone")).toBeUndefined();
  const goOn = (uid: string) => ask("profileInviteRestoreSession", { inviteId: "i1" }, deviceOf(uid));
  // The profile is closed, but the phone is still let in: further down, the new PIN opens it
  // without another QR code.
  await expect(goOn("phone")).rejects.toMatchObject({ status: "ABORTED", details: { code: "profile_closed" } });
  await expect(openOnPhone("eva", "2468")).rejects.toMatchObject({ message: "La clave no es correcta." });
  expect(await goOn("till")).toMatchObject({ profile: { id: "eva" } });
  await openOnPhone("eva", "1357");
  expect(await goOn("phone")).toMatchObject({ profile: { id: "eva" } });
});

test("who opens a store of their own on the phone before they leave has to be let in again as well", async () => {
  const ownInvite = { inviteId: "i2", ownerUid: "leo", storeId: "kiosk", isEnabled: true };
  await withStore({ database }, "leo", (account) => account.set("stores", "kiosk", { name: "Quiosco" }));
  await addProfile("eva", "2468");
  await addProfile("leo", "1234");
  await addProfile("me", "1111", "master", ownInvite);
  const openOnPhone = await letIn("phone");
  const openOwnStore = await letIn("phone", ownInvite);
  // The phone's own store is opened last, so the profile opened most recently belongs to another
  // owner when "leo" is deleted.
  await openOnPhone("leo", "1234");
  await openOwnStore("me", "1111");
  await withStore({ database }, "ana", (account) => account.delete("profiles", "leo"));

  await expect(openOnPhone("eva", "2468")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  expect(await openOwnStore("me", "1111")).toMatchObject({ storeId: "kiosk" });
});

test("the store's own tablet stays when somebody leaves, under whoever works on it, or waits for the next one's PIN", async () => {
  followWrites(database, [profileFollower]);
  const people = ["leo", "eva", "max"];
  for (const id of people) await addProfile(id, "1234");
  const openOn = { till: await letIn("till"), counter: await letIn("counter"), phone: await letIn("phone") };
  // Three people open the till, two the counter and one the phone. The list below then marks the
  // till alone as the store's.
  for (const id of people) await openOn.till(id, "1234");
  await openOn.counter("eva", "1234");
  await openOn.counter("leo", "1234");
  await openOn.phone("leo", "1234");
  const owner = { uid: "ana", provider: "google.com" } as const;
  const manage = (name: string, request: object) =>
    callFrom("", { database, functions: accountStoreFunctions, caller: owner }, name, { profileId: "leo", ...request });

  const { devices } = (await manage("accountProfileListDevices", {})) as { devices: DeviceOfProfile[] };
  expect(devices.map((device) => [device.deviceLabel, device.openProfileName, device.belongsToStore]).sort()).toEqual([
    ["counter", "leo", false],
    ["phone", "leo", false],
    ["till", "max", true],
  ]);
  // The owner keeps the till and the counter. The phone is left out, so it must be let in again
  // once "leo" is gone.
  const kept = devices.filter(({ deviceLabel }) => deviceLabel !== "phone");
  const keptRequestIds = kept.map(({ requestId }) => requestId);
  await manage("accountProfileKeepDevices", { keptRequestIds });
  await withStore({ database }, "ana", (account) => account.delete("profiles", "leo"));

  // Keeping a device doesn't keep a deleted profile open on it. The counter had "leo" open, so its
  // access ends until "eva" enters her PIN, while the till goes on under "max".
  await expect.poll(() => findDeviceAccess(database, "ana", "counter")).toBeUndefined();
  expect(findDeviceAccess(database, "ana", "till")).toMatchObject({ profileId: "max" });
  const goOn = (uid: string) => ask("profileInviteRestoreSession", { inviteId: "i1" }, deviceOf(uid));
  expect(await goOn("till")).toMatchObject({ profile: { id: "max" } });
  await expect(goOn("phone")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  await expect(goOn("counter")).rejects.toMatchObject({ details: { code: "profile_closed", isDeleted: true } });
  await openOn.counter("eva", "1234");
  expect(await goOn("counter")).toMatchObject({ profile: { id: "eva" } });
});
