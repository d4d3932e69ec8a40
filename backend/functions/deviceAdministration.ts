import { hasProfilePermission, isAdministratorProfile, mayAsStaff } from "../../src/core/rules/permissions";
import { issueAccessTicket } from "../deviceAccess/accessTickets";
import {
  approveRequest,
  findRequest,
  listRequests,
  refuseRequest,
  requireRequestOf,
} from "../deviceAccess/deviceRequests";
import { describeInvite, disableInvite, getOrCreateInvite, replaceInvite } from "../deviceAccess/storeInvites";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellTeamChange } from "../storeChanges";
import type { StorePlace } from "../storePlace";

/** Lets a store's administrator accept and remove devices. */
export const deviceAdministrationFunctions: FunctionGroup = {
  profileInviteCreateOrGet(request, call) {
    return describeInvite(getOrCreateInvite(call, requireAdministrator(request, call)));
  },

  profileInviteRegenerate(request, call) {
    return describeInvite(replaceInvite(call, requireAdministrator(request, call)));
  },

  profileInviteDisable(request, call) {
    disableInvite(call, requireAdministrator(request, call));
    return {};
  },

  profileInviteCreateAccessCode(request, call) {
    const invite = getOrCreateInvite(call, requireAdministrator(request, call));
    const { text, expiresAt } = issueAccessTicket(call.draft, "code", invite);
    return { ...describeInvite(invite), code: text, expiresAt, maxUses: 1 };
  },

  profileInviteCreateQrSession(request, call) {
    const invite = getOrCreateInvite(call, requireAdministrator(request, call));
    const { text, expiresAt } = issueAccessTicket(call.draft, "qr", invite);
    return { ...describeInvite(invite), qrPayload: `quorvi-profile-qr:${text}`, expiresAt, maxUses: 1 };
  },

  profileInviteListDeviceRequests(request, call) {
    return { requests: listRequests(call.draft, requireAdministrator(request, call)) };
  },

  profileInviteApproveDevice(request, call) {
    const place = requireAdministrator(request, call);
    approveRequest(call.draft, requireRequestOf(call.draft, place, readText(request, "requestId")));
    return {};
  },

  profileInviteRejectDevice(request, call) {
    const place = requireAdministrator(request, call);
    refuseRequest(call.draft, requireRequestOf(call.draft, place, readText(request, "requestId")));
    tellTeamChange(call.accountDocuments(place.ownerUid), place.storeId);
    return {};
  },
};

/**
 * Returns the store that the caller administers. The request comes from the owner's own session or from an accepted
 * device, and in both cases under a profile that may manage the team.
 */
function requireAdministrator(request: PlainRecord, call: FunctionCall): StorePlace {
  const { uid } = call.requireCaller();
  const storeId = readText(request, "storeId");
  const profileId = readText(request, "adminProfileId");
  if (storeId && profileId) {
    // On a staff device only the profile that was unlocked there counts, whatever the request says.
    const isOwner = call.accountDocuments(uid).get("stores", storeId) !== undefined;
    const device = findRequest(call.draft, { deviceUid: uid, profileId, status: "approved" });
    const place = { ownerUid: isOwner ? uid : (device?.ownerUid ?? ""), storeId };
    const account = call.actsForStore(place) ? call.accountDocuments(place.ownerUid) : undefined;
    const profile = account?.get("profiles", profileId);
    // A new branch has no profile yet, so its owner manages it.
    const isAllowed = profile ? mayManageTeam(profile, storeId) : isOwner && !hasAdministrator(account, storeId);
    if (account?.get("stores", storeId) && isAllowed) return place;
  }
  throw new ServiceError("PERMISSION_DENIED", "Tu perfil no tiene permiso para gestionar los accesos de esta tienda.");
}

function hasAdministrator(account: PlainDocuments | undefined, storeId: string): boolean {
  const profiles = account?.list("profiles") ?? [];
  return profiles.some(([, profile]) => profile.storeId === storeId && isAdministratorProfile(profile));
}

function mayManageTeam(profile: PlainRecord, storeId: string): boolean {
  const worksHere = profile.storeId === storeId || hasProfilePermission(profile, "stores_manage_all");
  return worksHere && mayAsStaff(profile, "profiles_manage");
}
