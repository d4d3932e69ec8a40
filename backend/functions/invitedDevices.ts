import { hashCredential } from "../../src/admin/team/profileCredential";
import { normalizeCredentialRotationPolicy } from "../../src/admin/team/teamProfile";
import { getCredentialModeLabel, isValidCredential, normalizeCredentialMode } from "../../src/core/rules/credentials";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { type AccessTicket, findAccessTicket, spendAccessTicket } from "../deviceAccess/accessTickets";
import { countAttempt, forgetAttempts } from "../deviceAccess/attempts";
import {
  approveRequest,
  findRequest,
  followDevice,
  readDeviceProof,
  receiveRequest,
  type StoredRequest,
} from "../deviceAccess/deviceRequests";
import {
  findChoice,
  listProfiles,
  openSession,
  type ProfileChoice,
  requireAcceptedDevice,
  requireOpenProfile,
  unlockProfile,
} from "../deviceAccess/profileSession";
import { findInvite } from "../deviceAccess/storeInvites";
import { ServiceError } from "../errors";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import type { StorePlace } from "../storePlace";

/**
 * Limits for guessing. Codes are short and anonymous accounts cost nothing, so a guesser is stopped by network address.
 * With one limit for everybody, a single guesser could lock out the devices of all stores.
 */
const CODES_FROM_ONE_DEVICE = 5;
const CODES_FROM_ONE_ADDRESS = 100;
/** The limit in one store, whose administrator looks through the requests. */
const REQUESTS_FROM_ONE_ADDRESS = 50;

const MOST_PHONE_CHARACTERS = 40;
const MOST_GREETING_CHARACTERS = 500;

const ROTATION_MONTHS = { never: Number.POSITIVE_INFINITY, monthly: 1, quarterly: 3, semiannual: 6, annual: 12 };

/** Lets the devices of the staff in. A device is recognised by its account, since its id proves nothing. */
export const invitedDeviceFunctions: FunctionGroup = {
  profileInviteResolve(request, call) {
    const { uid } = call.requireCaller();
    const inviteId = readText(request, "inviteId");
    const device = findRequest(call.draft, { inviteId, deviceUid: uid });
    const invite = findInvite(call.draft, inviteId);
    const store = describeStore(call, device ?? (invite?.isEnabled ? invite : undefined));
    if (!store) {
      const message = "El enlace fue desactivado o regenerado por el administrador.";
      return { ok: false, approved: false, message };
    }
    const { status = "unknown", accessMethod, requestId } = device ?? {};
    return {
      ok: true,
      approved: status === "approved",
      deviceStatus: status,
      accessMethod,
      requestId,
      store,
      approvalAlreadyRequested: status === "pending",
    };
  },

  profileInviteRequestDevice(request, call) {
    const proof = readDeviceProof(request, call.requireCaller().uid);
    const invite = findInvite(call.draft, readText(request, "inviteId"));
    if (!invite?.isEnabled) {
      throw new ServiceError("NOT_FOUND", "El enlace fue desactivado o regenerado por el administrador.");
    }
    countAttempt(call.draft, `link/${invite.inviteId}/${call.callerNetwork}`, REQUESTS_FROM_ONE_ADDRESS);
    return answerRequest(call, receiveRequest(call.draft, invite, proof, describeRequester(request, call, "link")));
  },

  profileInviteRequestDeviceWithCode: {
    async inSteps(request, step) {
      await step((call) => {
        countAttempt(call.draft, `code-from/${call.callerNetwork}`, CODES_FROM_ONE_ADDRESS);
        countAttempt(call.draft, `code/${call.requireCaller().uid}`, CODES_FROM_ONE_DEVICE);
      });
      return step((call) => {
        const device = redeemTicket(request, call, "code", readText(request, "code"));
        forgetAttempts(call.draft, `code/${device.deviceUid}`);
        return answerRequest(call, device);
      });
    },
  },

  /** Accepts the device at once: somebody in the store has shown it the code. */
  profileInviteRedeemQrSession(request, call) {
    const device = redeemTicket(request, call, "qr", readText(request, "token"));
    return answerRequest(call, device);
  },

  profileInviteListProfiles(request, call) {
    return { profiles: listProfiles(call, requireAcceptedDevice(request, call)) };
  },

  profileInviteVerifyCredential: {
    inSteps: (request, step) =>
      unlockProfile(request, readCredential(request, "credential"), step, (call, choice) =>
        isCredentialExpired(choice, call.now)
          ? { credentialExpired: true, message: "Debes cambiar esta clave antes de entrar." }
          : openSession(call, choice),
      ),
  },

  profileInviteUpdateExpiredCredential: {
    async inSteps(request, step) {
      const current = readCredential(request, "currentCredential");
      const next = readCredential(request, "nextCredential");
      const securityMode = await unlockProfile(request, current, step, (_call, { store }) =>
        normalizeCredentialMode(store.profileSecurityMode),
      );
      // Refused only now, because a refusal within the change would leave the right PIN counted as a wrong one.
      if (next === current) throw new ServiceError("INVALID_ARGUMENT", "La nueva clave debe ser distinta.");
      if (!isValidCredential(next, securityMode)) {
        throw new ServiceError("INVALID_ARGUMENT", `La clave debe cumplir: ${getCredentialModeLabel(securityMode)}`);
      }
      const pinHash = await hashCredential(next);
      return step((call) => {
        const profileId = readText(request, "profileId");
        const device = requireAcceptedDevice(request, call);
        const updatedAt = call.now;
        const change = { pinHash, pin: REMOVE_FIELD, securityMode, credentialUpdatedAt: updatedAt, updatedAt };
        findChoice(call, device, profileId).account.update("profiles", profileId, change);
        return openSession(call, findChoice(call, device, profileId));
      });
    },
  },

  /**
   * Saves the greeting and the phone that colleagues see in the chats. This only changes the profile that is open on
   * the device.
   */
  profileInviteSaveOwnDetails(request, call) {
    const device = requireAcceptedDevice(request, call);
    const { account, profile } = findChoice(call, device, device.profileId ?? "");
    const details = {
      phone: readText(request, "phone").trim().slice(0, MOST_PHONE_CHARACTERS),
      bio: readText(request, "bio").trim().slice(0, MOST_GREETING_CHARACTERS),
    };
    account.update("profiles", readText(profile, "id"), { ...details, updatedAt: call.now });
    return details;
  },

  /**
   * Called at each later start. The device proves its identity by its key and continues under the profile that was open
   * last.
   */
  profileInviteRestoreSession(request, call) {
    const { deviceUid, ...identity } = readDeviceProof(request, call.requireCaller().uid);
    const device = findRequest(call.draft, { inviteId: readText(request, "inviteId"), ...identity });
    if (device?.status !== "approved") {
      throw new ServiceError("PERMISSION_DENIED", "La autorización de este dispositivo fue revocada.");
    }
    const profileId = requireOpenProfile(device);
    return openSession(call, findChoice(call, followDevice(call.draft, device, deviceUid), profileId));
  },
};

function redeemTicket(
  request: PlainRecord,
  call: FunctionCall,
  kind: AccessTicket["kind"],
  text: string,
): StoredRequest {
  const { draft } = call;
  const proof = readDeviceProof(request, call.requireCaller().uid);
  const ticket = findAccessTicket(draft, kind, text);
  if (ticket.requestId) return findEarlierRequest(call, ticket.requestId, proof);
  const received = receiveRequest(draft, ticket, proof, describeRequester(request, call, kind));
  spendAccessTicket(draft, ticket, text, received.requestId);
  return kind === "qr" ? approveRequest(draft, received) : received;
}

/**
 * Finds the request that a ticket was already used for. Its answer may have been lost, so the same device, and no
 * other, may send it again.
 */
function findEarlierRequest(
  { draft }: FunctionCall,
  requestId: string,
  { deviceUid, ...identity }: ReturnType<typeof readDeviceProof>,
): StoredRequest {
  const earlier = findRequest(draft, { requestId, ...identity });
  if (earlier) return followDevice(draft, earlier, deviceUid);
  throw new ServiceError("FAILED_PRECONDITION", "Este acceso ya se usó. Pide uno nuevo al administrador.");
}

function describeRequester(request: PlainRecord, { now }: FunctionCall, accessMethod: "code" | "qr" | "link") {
  return {
    requesterName: readText(request, "requesterName").slice(0, 80),
    deviceLabel: readText(request, "deviceLabel").slice(0, 110),
    accessMethod,
    redeemedAt: now,
  };
}

function answerRequest(call: FunctionCall, device: StoredRequest): PlainRecord {
  const { inviteId, status, requestId, accessMethod } = device;
  return { inviteId, status, requestId, accessMethod, store: describeStore(call, device) };
}

/** Returns what a device may know about the store before it is accepted: no more than the sign outside says. */
function describeStore(call: FunctionCall, place: StorePlace | undefined): PlainRecord | undefined {
  const store = place && call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  if (!store) return undefined;
  const businessType = isRestaurantModeEnabled(store) ? "restaurant" : store.businessType;
  return { id: place.storeId, name: store.name, customLogo: store.customLogo, businessType };
}

/** Reads a credential exactly as it was typed, since a password may begin or end with a space. */
function readCredential(request: PlainRecord, name: string): string {
  const credential = request[name];
  return typeof credential === "string" ? credential : "";
}

/** Returns whether a PIN has to be replaced. A store can ask for a new one every so many months. */
function isCredentialExpired({ store, profile }: ProfileChoice, now: string): boolean {
  const date = new Date(readText(profile, "credentialUpdatedAt") || readText(profile, "createdAt"));
  date.setMonth(
    date.getMonth() + ROTATION_MONTHS[normalizeCredentialRotationPolicy(store.profileCredentialRotationPolicy)],
  );
  return date.getTime() <= Date.parse(now);
}
