import { createHash } from "node:crypto";
import type { DeviceOfProfile, DeviceRequest } from "../../src/core/rules/deviceRequests";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import { deleteDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import { devicesPath, findDeviceAccess, keepDeviceAccess, listFolders } from "./deviceAccess";
import type { StoreInvite } from "./storeInvites";

/**
 * A device's request to work in a store. What the device may read and write is written in its access. That begins when
 * a profile is unlocked on the device, and ends as soon as the request is rejected here:
 *
 *   pending ──approve──> approved ──PIN──> works in the store
 *      └──────reject──> rejected     └──reject──> revoked
 */
export interface StoredRequest extends DeviceRequest, StorePlace {
  inviteId: string;
  deviceId: string;
  recoveryKeyHash: string;
  /**
   * The account that the device is signed in with, which is usually anonymous. Only this account can use the access.
   */
  deviceUid: string;
  /** The profile that was opened first on the device, or the earliest one that is known. */
  firstProfileId?: string;
  /** The id of the profile that is open on the device. */
  profileId?: string;
  /** When that profile got the PIN which opened it. Missing if it was opened before this was noted. */
  pinSince?: string;
  /** The profile that was open until it got another PIN, or the device opened a profile of another store. */
  closedProfileId?: string;
  /** The profiles that have been open on the device, until there are as many as on a device of the store's own. */
  openedProfileIds?: string[];
  /** Whether the owner keeps the device when its first profile is deleted. Missing until they were asked. */
  belongsToStore?: boolean;
}

export const REQUEST_TABLE = "device-requests";
const SHORTEST_KEY = 24;
/** So many people work on a device that lies in the store. On somebody's phone, hardly a colleague does. */
const PEOPLE_ON_SHARED_DEVICE = 3;

/** What a device proves its identity with. Its key never leaves the device except for this. */
export type DeviceProof = Pick<StoredRequest, "deviceId" | "recoveryKeyHash" | "deviceUid">;

export function readDeviceProof(request: PlainRecord, deviceUid: string): DeviceProof {
  const deviceId = readText(request, "deviceId").slice(0, 80);
  const recoveryKey = readText(request, "deviceRecoveryKey");
  if (!deviceId || recoveryKey.length < SHORTEST_KEY) {
    const message = "Este navegador no puede guardar la clave del dispositivo. Revisa que permita guardar datos.";
    throw new ServiceError("INVALID_ARGUMENT", message);
  }
  return { deviceId, recoveryKeyHash: createHash("sha256").update(recoveryKey).digest("base64url"), deviceUid };
}

/** What requests are looked up by. */
type WantedRequest = Partial<Omit<StoredRequest, "openedProfileIds">>;

export const findRequest = (draft: Draft, wanted: WantedRequest): StoredRequest | undefined =>
  findRequests(draft, wanted)[0];

/**
 * Finds requests, and closes devices to those who may no longer use them. Owners change profiles without a function, so
 * this is noticed only here.
 */
function findRequests(draft: Draft, wanted: WantedRequest): StoredRequest[] {
  const found = draft.find<StoredRequest>(REQUEST_TABLE, wanted).map(([, request]) => checkProfiles(draft, request));
  const names = Object.keys(wanted) as (keyof WantedRequest)[];
  return found.filter((request) => names.every((name) => request[name] === wanted[name]));
}

/**
 * Refuses a device on which a deleted profile was the first or the last one to be opened: whoever left could otherwise
 * come back with a colleague's PIN, or stay under the name of a colleague who has used their phone. The store's own device
 * stays. A profile that has another PIN is only closed, since somebody may know the old one who shouldn't.
 */
function checkProfiles(draft: Draft, request: StoredRequest): StoredRequest {
  const { firstProfileId, profileId, pinSince } = request;
  const lastId = getLastProfileId(request);
  const [first, last] = [firstProfileId, lastId].map((id) => (id ? findProfile(draft, request, id) : undefined));
  if ((firstProfileId && !first) || (lastId && !last)) {
    if (!request.belongsToStore) return refuseRequest(draft, request);
    return checkProfiles(draft, handOver(draft, request, last ? lastId : undefined));
  }
  const hasNewPin = profileId && last && pinSince !== undefined && pinSince !== readText(last, "credentialUpdatedAt");
  if (!hasNewPin) return request;
  endAccess(draft, request);
  return keepRequest(draft, closeProfile(request));
}

const getLastProfileId = ({ profileId, closedProfileId }: StoredRequest) => profileId || closedProfileId;

/** Whoever worked on the device last becomes its first profile. Where they have left, it waits for the next one's PIN. */
function handOver(draft: Draft, request: StoredRequest, lastId: string | undefined): StoredRequest {
  if (lastId) return keepRequest(draft, { ...request, firstProfileId: lastId });
  endAccess(draft, request);
  return keepRequest(draft, { ...request, ...nobody });
}

const nobody = { firstProfileId: undefined, profileId: undefined, closedProfileId: undefined };

const closeProfile = (request: StoredRequest): StoredRequest => ({
  ...request,
  profileId: undefined,
  closedProfileId: request.profileId,
});

const findProfile = (draft: Draft, { ownerUid }: StorePlace, id: string): PlainRecord | undefined =>
  new PlainDocuments(draft, accountDataPath(ownerUid)).get("profiles", id);

/** Closes the devices on which a profile was opened, as far as it has changed or is gone. */
export function checkDevicesOf(draft: Draft, ownerUid: string, profileId: string): void {
  findRequests(draft, { ownerUid, firstProfileId: profileId });
  findRequests(draft, { ownerUid, profileId });
}

/** Finds the devices that are refused once this profile is deleted, in all of the owner's stores. */
const findDevicesOf = (draft: Draft, ownerUid: string, profileId: string): StoredRequest[] =>
  findRequests(draft, { ownerUid, status: "approved" }).filter((request) =>
    [request.firstProfileId, getLastProfileId(request)].includes(profileId),
  );

export function listDevicesOf(draft: Draft, ownerUid: string, profileId: string): DeviceOfProfile[] {
  const devices = findDevicesOf(draft, ownerUid, profileId).map((request) => ({
    ...describeRequest(draft, request),
    storeId: request.storeId,
    belongsToStore: request.belongsToStore ?? listOpened(request).length >= PEOPLE_ON_SHARED_DEVICE,
  }));
  return devices.sort(newestFirst);
}

/** Notes which of a profile's devices are the store's own, and stay when the profile is deleted. */
export function keepDevicesOf(
  draft: Draft,
  { ownerUid, profileId }: { ownerUid: string; profileId: string },
  keptRequestIds: readonly unknown[],
): void {
  for (const request of findDevicesOf(draft, ownerUid, profileId)) {
    keepRequest(draft, { ...request, belongsToStore: keptRequestIds.includes(request.requestId) });
  }
}

/** Returns the profiles that were open on the device. Older requests name the first and the last one alone. */
function listOpened(request: StoredRequest): string[] {
  const known = request.openedProfileIds ?? [request.firstProfileId, getLastProfileId(request)];
  return [...new Set(known.filter((id) => id !== undefined))];
}

/**
 * Receives a device's request. The same device keeps the same request when it asks again, even after it was refused.
 */
export function receiveRequest(
  draft: Draft,
  { inviteId, ownerUid, storeId }: Pick<StoreInvite, "inviteId" | "ownerUid" | "storeId">,
  proof: DeviceProof,
  description: Pick<StoredRequest, "requesterName" | "deviceLabel" | "accessMethod" | "redeemedAt">,
): StoredRequest {
  const { deviceId, recoveryKeyHash, deviceUid } = proof;
  const place = { ownerUid, storeId };
  const known =
    findRequest(draft, { ...place, deviceId, recoveryKeyHash }) ?? findRequest(draft, { ...place, deviceUid });
  const now = draft.now;
  const present = known ? followDevice(draft, known, deviceUid) : { requestId: draft.newId(), createdAt: now };
  return keepRequest(draft, {
    ...present,
    inviteId,
    ...place,
    ...proof,
    ...description,
    ...(known?.status === "approved" ? {} : { status: "pending", requestedAt: now }),
  });
}

/**
 * Moves a request to the account that the device has now. A device can lose its account, but its key proves that it is
 * the same one. The old account loses its access.
 */
export function followDevice(draft: Draft, request: StoredRequest, deviceUid: string): StoredRequest {
  if (request.deviceUid === deviceUid) return request;
  endAccess(draft, request);
  return keepRequest(draft, { ...request, deviceUid });
}

export function listRequests(draft: Draft, { ownerUid, storeId }: StorePlace): DeviceRequest[] {
  return findRequests(draft, { ownerUid, storeId })
    .map((request) => describeRequest(draft, request))
    .sort(newestFirst);
}

const newestFirst = (a: DeviceRequest, b: DeviceRequest) => (b.requestedAt ?? "").localeCompare(a.requestedAt ?? "");

/** Describes a request for the administrator, who needs no account ids and no hashes. */
function describeRequest(draft: Draft, request: StoredRequest): DeviceRequest {
  const { inviteId, ownerUid, storeId, deviceId, recoveryKeyHash, deviceUid, ...described } = request;
  const { firstProfileId, profileId, pinSince, closedProfileId, openedProfileIds, belongsToStore, ...shown } =
    described;
  const openProfile = profileId ? findProfile(draft, request, profileId) : undefined;
  return openProfile ? { ...shown, openProfileName: readText(openProfile, "name") } : shown;
}

export function requireRequestOf(
  reader: RowReader,
  { ownerUid, storeId }: StorePlace,
  requestId: string,
): StoredRequest {
  const request = reader.get<StoredRequest>(REQUEST_TABLE, requestId);
  if (request?.ownerUid === ownerUid && request.storeId === storeId) return request;
  throw new ServiceError("NOT_FOUND", "Esta solicitud ya no existe. Actualiza la lista.");
}

export function approveRequest(draft: Draft, request: StoredRequest): StoredRequest {
  if (request.status === "approved") return request;
  if (request.status !== "pending") {
    throw new ServiceError("FAILED_PRECONDITION", "Esta solicitud ya fue rechazada. Pide que la envíen de nuevo.");
  }
  return keepRequest(draft, { ...request, status: "approved", approvedAt: draft.now });
}

/**
 * Rejects a request, or ends the access that it led to. Its profiles are forgotten, so that a device that is accepted
 * again begins with a PIN like any other.
 */
export function refuseRequest(draft: Draft, request: StoredRequest): StoredRequest {
  if (request.status !== "pending" && request.status !== "approved") return request;
  endAccess(draft, request);
  const status = request.status === "approved" ? "revoked" : "rejected";
  return keepRequest(draft, { ...request, status, ...nobody, openedProfileIds: undefined, belongsToStore: undefined });
}

/**
 * Lets the device into the store, or into all stores, under the profile that was unlocked on it. If a profile was open
 * there through another store's invitation, that person has to type their PIN again, so that nobody else continues in
 * their place.
 */
export function beginAccess(draft: Draft, request: StoredRequest, profile: PlainRecord, storeId: string | null): void {
  const { requestId, ownerUid, deviceUid } = request;
  const others = findRequests(draft, { deviceUid }).filter((other) => other.requestId !== requestId);
  for (const other of others) if (other.profileId) keepRequest(draft, closeProfile(other));
  const profileId = readText(profile, "id");
  // Whoever works in several of the owner's stores has one phone for all of them.
  const elsewhere = others.find((other) => other.ownerUid === ownerUid && other.firstProfileId);
  const firstProfileId =
    request.firstProfileId || request.profileId || request.closedProfileId || elsewhere?.firstProfileId || profileId;
  keepDeviceAccess(draft, ownerUid, deviceUid, { profileId, storeId, requestId, folders: listFolders(profile) });
  const pinSince = readText(profile, "credentialUpdatedAt");
  const openedProfileIds = [...new Set([...listOpened(request), profileId])].slice(0, PEOPLE_ON_SHARED_DEVICE);
  const opened = { firstProfileId, profileId, pinSince, openedProfileIds };
  keepRequest(draft, { ...request, ...opened, lastAccessAt: draft.now });
}

/** Shows the administrators on which device somebody guesses at PINs. */
export function noteLockedProfile(draft: Draft, request: StoredRequest, lockedProfileName: string): void {
  keepRequest(draft, { ...request, lockedProfileName, lockedAt: draft.now });
}

/**
 * Ends the access that came from this request. The same account may have entered another store of the same owner since:
 * that access stays.
 */
export function endAccess(draft: Draft, { requestId, ownerUid, deviceUid }: StoredRequest): void {
  const access = findDeviceAccess(draft, ownerUid, deviceUid);
  if (access?.requestId === requestId) deleteDocument(draft, `${devicesPath(ownerUid)}/${deviceUid}`);
}

function keepRequest(draft: Draft, request: StoredRequest): StoredRequest {
  const kept = { ...request, updatedAt: draft.now };
  draft.set(REQUEST_TABLE, request.requestId, kept);
  return kept;
}
