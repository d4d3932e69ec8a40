/*
 * Checks how profile records are built and how PINs are hashed and checked. The record tests
 * compare whole results, with one fixed time for all dates. The credential tests run the real
 * hashing and feed its results back into checkCredential.
 */
import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { checkCredential, hashCredential } from "./profileCredential";
import {
  buildNewTeamProfile,
  buildTeamProfileUpdate,
  getProfileInitial,
  normalizeCredentialRotationPolicy,
} from "./teamProfile";

const now = "2026-12-22T10:00:00.000Z";

test("a new profile has no fields without a value", () => {
  const profile = buildNewTeamProfile({
    storeId: "s1",
    name: "ana maría",
    role: "sales",
    securityMode: "pin4",
    createdAt: now,
  });
  expect(profile).toEqual({
    storeId: "s1",
    name: "Ana María",
    role: "sales",
    securityMode: "pin4",
    permissions: [],
    photo: "",
    createdAt: now,
    credentialUpdatedAt: now,
  });
  // toEqual treats a key whose value is undefined as missing, so the keys have to be checked
  // separately.
  expect(Object.keys(profile)).not.toContain("photoAsset");
});

test("only a new credential counts anew towards the next", () => {
  const ana: TeamProfile = { id: "a", storeId: "s1", name: "ana", role: "master", pinHash: "h" };
  // Without a new hash, the update has no credentialUpdatedAt, so a new name doesn't restart the
  // time until the next change.
  const renamed = { name: "Ana", role: "master", photo: "", securityMode: "pin6", updatedAt: now };
  expect(buildTeamProfileUpdate(ana, { securityMode: "pin6", updatedAt: now })).toEqual(renamed);
  expect(buildTeamProfileUpdate(ana, { securityMode: "pin6", pinHash: "new", updatedAt: now })).toEqual({
    ...renamed,
    pinHash: "new",
    credentialUpdatedAt: now,
  });
});

test("profiles show an initial, and an unknown rotation is none", () => {
  expect(getProfileInitial({ name: " sofía" })).toBe("S");
  expect(getProfileInitial(undefined)).toBe("P");
  expect(normalizeCredentialRotationPolicy("weekly")).toBe("never");
});

test("a credential is stored as a hash that only it opens", async () => {
  const [pinHash, other] = await Promise.all([hashCredential("1234"), hashCredential("1234")]);
  expect(pinHash).not.toContain("1234");
  // The same PIN gives a different hash each time, so comparing two hashes can't tell whether a
  // PIN fits: only checkCredential can.
  expect(pinHash).not.toBe(other);
  expect(await checkCredential({ pinHash }, "1234")).toEqual({ isCorrect: true });
  expect(await checkCredential({ pinHash }, "1235")).toEqual({ isCorrect: false });
  expect(await checkCredential({}, "")).toEqual({ isCorrect: false });
  // A damaged hash must not pass as plain text, even when the input equals it.
  expect(await checkCredential({ pinHash: "damaged" }, "damaged")).toEqual({ isCorrect: false });
});

test("a plain PIN of an older version is taken once, and comes back hashed", async () => {
  const { isCorrect, nextPinHash } = await checkCredential({ pin: "4321" }, "4321");
  expect(isCorrect).toBe(true);
  expect(await checkCredential({ pinHash: nextPinHash }, "4321")).toEqual({ isCorrect: true });
  expect(await checkCredential({ pin: "4321" }, "1234")).toEqual({ isCorrect: false });
  // A hash that sits in the plain field still opens, and comes back as it is instead of being
  // hashed again.
  expect(await checkCredential({ pin: nextPinHash }, "4321")).toEqual({ isCorrect: true, nextPinHash });
});
