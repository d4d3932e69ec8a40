import {
  type CallableClientSettings,
  type CallFunction,
  createFunctionCaller,
  createMethods,
} from "../../core/backend/callableClient";
import { callableClientSettings } from "../../core/backend/callableClientSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { type DeviceRequest, PROFILE_CLOSED } from "../../core/rules/deviceRequests";
import type { TeamProfile } from "../../core/rules/profiles";
import { toLowerText } from "../../core/rules/text";
import type { DeviceIdentity } from "./deviceIdentity";

/**
 * How a store's administrator lets devices in, and how a device comes in. What the cloud says when it refuses is written
 * for the person who reads it.
 */
const profileInviteCallableNames = {
  createOrGet: "profileInviteCreateOrGet",
  regenerate: "profileInviteRegenerate",
  disable: "profileInviteDisable",
  createAccessCode: "profileInviteCreateAccessCode",
  createQrSession: "profileInviteCreateQrSession",
  resolve: "profileInviteResolve",
  requestDevice: "profileInviteRequestDevice",
  requestDeviceWithCode: "profileInviteRequestDeviceWithCode",
  redeemQrSession: "profileInviteRedeemQrSession",
  restoreSession: "profileInviteRestoreSession",
  listDeviceRequests: "profileInviteListDeviceRequests",
  approveDevice: "profileInviteApproveDevice",
  rejectDevice: "profileInviteRejectDevice",
  listProfiles: "profileInviteListProfiles",
  verifyCredential: "profileInviteVerifyCredential",
  updateExpiredCredential: "profileInviteUpdateExpiredCredential",
  saveOwnDetails: "profileInviteSaveOwnDetails",
} as const;

/** The person who acts for the store. What they may do depends on the profile that is open there. */
interface InviteAdministrator {
  storeId: string;
  adminProfileId: string;
}

interface InviteLink {
  inviteId?: string;
  link?: string;
  slug?: string;
  inviteIdMasked?: string;
  /** True if missing. */
  enabled?: boolean;
}

interface Expiring {
  expiresAt?: string;
  /** Once if missing. */
  maxUses?: number;
}

/** What a device learns about its own request. */
export interface ProfileInviteStatus {
  ok: boolean;
  approved?: boolean;
  deviceStatus?: string;
  accessMethod?: string;
  approvalAlreadyRequested?: boolean;
  requestId?: string;
  store?: Partial<StoreRecord>;
  /** Why the invitation can't be used. */
  message?: string;
}

export interface DeviceAccessAnswer {
  inviteId?: string;
  status?: string;
  requestId?: string;
  accessMethod?: string;
  store?: Partial<StoreRecord>;
}

/** A profile that was let in, and all that the device needs to work under it. */
export interface ApprovedProfileSession {
  inviteId?: string;
  ownerUid?: string;
  storeId?: string;
  profile?: TeamProfile;
  profiles?: TeamProfile[];
  store?: StoreRecord;
  accessMethod?: string;
}

interface ExpiredCredential {
  credentialExpired?: boolean;
  message?: string;
}

interface ProfileChoice {
  inviteId: string;
  profileId: string;
}

type Requester = DeviceIdentity & { requesterName: string };

export interface ProfileInviteClient {
  createOrGet(administrator: InviteAdministrator): Promise<InviteLink>;
  regenerate(administrator: InviteAdministrator): Promise<InviteLink>;
  disable(administrator: InviteAdministrator): Promise<unknown>;
  createAccessCode(administrator: InviteAdministrator): Promise<InviteLink & Expiring & { code?: string }>;
  createQrSession(administrator: InviteAdministrator): Promise<InviteLink & Expiring & { qrPayload?: string }>;
  listDeviceRequests(administrator: InviteAdministrator): Promise<{ requests?: DeviceRequest[] }>;
  approveDevice(request: InviteAdministrator & { requestId: string }): Promise<unknown>;
  /** Refuses a device that asks, or takes the access of one that has it. */
  rejectDevice(request: InviteAdministrator & { requestId: string }): Promise<unknown>;
  resolve(device: { inviteId: string; deviceId: string }): Promise<ProfileInviteStatus>;
  requestDevice(request: Requester & { inviteId: string }): Promise<DeviceAccessAnswer>;
  requestDeviceWithCode(request: Requester & { code: string }): Promise<DeviceAccessAnswer>;
  redeemQrSession(request: Requester & { token: string }): Promise<DeviceAccessAnswer>;
  restoreSession(request: Requester & { inviteId: string }): Promise<ApprovedProfileSession>;
  /** Saves the details of the profile that is open on this device. */
  saveOwnDetails(details: { inviteId: string; phone: string; bio: string }): Promise<unknown>;
  listProfiles(invite: { inviteId: string }): Promise<{ profiles?: TeamProfile[] }>;
  verifyCredential(choice: ProfileChoice & { credential: string }): Promise<ApprovedProfileSession & ExpiredCredential>;
  updateExpiredCredential(
    choice: ProfileChoice & { currentCredential: string; nextCredential: string },
  ): Promise<ApprovedProfileSession>;
}

export const STORE_UNREACHABLE = "No se pudo conectar con la tienda. Revisa la conexión e intenta de nuevo.";

export function createProfileInviteClient(settings: CallableClientSettings): ProfileInviteClient {
  const callFunction = createFunctionCaller(settings, { unreachable: STORE_UNREACHABLE });
  const callForRecord: CallFunction = async <Answer>(name: string, payload: object) => {
    const answer = await callFunction<object>(name, payload);
    // The SDK's own answer comes through where the cloud sent nothing in it.
    return ("data" in answer ? {} : answer) as Answer;
  };
  return createMethods(profileInviteCallableNames, callForRecord);
}

export const profileInviteClient = createProfileInviteClient(callableClientSettings);

const REVOKED_CODE = /permission-denied|not-found|failed-precondition/;
const REVOKED_MESSAGE =
  /revocad|rechazad|no autoriz|desactivad|no vigente|not approved|revoked|rejected|disabled|not found/;

/** The store no longer wants this device. Any other failure passes, and the device goes on with what it has. */
export function isInviteAccessRevokedError(error: unknown): boolean {
  const { code, details, message } = (error ?? {}) as {
    code?: unknown;
    details?: { code?: unknown };
    message?: unknown;
  };
  return REVOKED_CODE.test(toLowerText(code || details?.code)) || REVOKED_MESSAGE.test(toLowerText(message));
}

/** The store still wants this device, but its profile has another PIN than the one that opened it here, or is deleted. */
export function readClosedProfile(error: unknown): { isDeleted: boolean } | undefined {
  const details = toFields((error as { details?: unknown } | undefined)?.details);
  return details.code === PROFILE_CLOSED ? { isDeleted: details.isDeleted === true } : undefined;
}
