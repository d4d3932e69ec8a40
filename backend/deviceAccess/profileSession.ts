import { checkCredential } from "../../src/admin/team/profileCredential";
import { PROFILE_CLOSED } from "../../src/core/rules/deviceRequests";
import { hasProfilePermission } from "../../src/core/rules/permissions";
import type { TeamProfile } from "../../src/core/rules/profiles";
import { ServiceError } from "../errors";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, RunStep } from "../functionCall";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { listStoreTeam } from "../storeTeam";
import { acceptGuess, type ChosenProfile, countGuess, describeWrongGuess, tellOfLock } from "./credentialGuesses";
import { beginAccess, findRequest, type StoredRequest } from "./deviceRequests";
import { noteStoreNetwork } from "./storeNetworks";

export interface ProfileChoice extends ChosenProfile {
  account: PlainDocuments;
  store: PlainRecord;
}

/** Returns the device that calls, which is recognised by its account. */
export function requireAcceptedDevice(request: PlainRecord, call: FunctionCall): StoredRequest {
  const { uid } = call.requireCaller();
  const device = findRequest(call.draft, { inviteId: readText(request, "inviteId"), deviceUid: uid });
  if (device?.status === "approved") return device;
  throw new ServiceError("PERMISSION_DENIED", "El administrador no ha aprobado este dispositivo.");
}

/** Returns the id of the profile that is open on the device, which is still let in when somebody has to type a PIN there. */
export function requireOpenProfile({ profileId, closedProfileId }: StoredRequest): string {
  if (profileId) return profileId;
  const isDeleted = !closedProfileId;
  const message = isDeleted
    ? "Ese perfil ya no existe. Elige el tuyo e ingresa su clave."
    : "Ingresa de nuevo la clave de tu perfil. Si cambió, usa la nueva.";
  // Tills that aren't updated yet don't know the code, and leave the store where a precondition fails.
  throw new ServiceError("ABORTED", message, { code: PROFILE_CLOSED, isDeleted });
}

export function findChoice(call: FunctionCall, device: StoredRequest, profileId: string): ProfileChoice {
  const account = call.accountDocuments(device.ownerUid);
  const store = account.get("stores", device.storeId);
  const profile = profileId ? account.get("profiles", profileId) : undefined;
  if (!store || profile?.storeId !== device.storeId) {
    throw new ServiceError("FAILED_PRECONDITION", "Este perfil ya no existe en la tienda.");
  }
  return { device, account, store: { ...store, id: device.storeId }, profile: { ...profile, id: profileId } };
}

/**
 * Checks a profile's credential and opens the profile. The check is slow on purpose, so it runs between two changes of
 * the data.
 */
export async function unlockProfile<Result>(
  request: PlainRecord,
  credential: string,
  step: RunStep,
  open: (call: FunctionCall, choice: ProfileChoice) => Result,
): Promise<Result> {
  const profileId = readText(request, "profileId");
  const choose = (call: FunctionCall) => findChoice(call, requireAcceptedDevice(request, call), profileId);

  const { checked, guess } = await step((call) => {
    const choice = choose(call);
    return { checked: choice.profile, guess: countGuess(call, choice) };
  });
  const { isCorrect, nextPinHash } = await checkCredential(checked as Partial<TeamProfile>, credential);
  if (!isCorrect) {
    if (guess.isLast) await step((call) => tellOfLock(call, choose(call)));
    throw describeWrongGuess(guess);
  }

  return step((call) => {
    const choice = choose(call);
    if (choice.profile.pinHash !== checked.pinHash || choice.profile.pin !== checked.pin) {
      throw new ServiceError("ABORTED", "La clave de este perfil acaba de cambiar. Inténtalo de nuevo.");
    }
    acceptGuess(call, guess);
    if (nextPinHash) choice.account.update("profiles", profileId, { pinHash: nextPinHash, pin: REMOVE_FIELD });
    return open(call, choice);
  });
}

/**
 * Opens a profile on a device. From now on the device can read and write the store's records, but nobody's credentials.
 */
export function openSession(call: FunctionCall, { device, profile, store }: ProfileChoice): PlainRecord {
  const worksEverywhere = hasProfilePermission(profile, "stores_manage_all");
  beginAccess(call.draft, device, profile, worksEverywhere ? null : device.storeId);
  const { inviteId, ownerUid, storeId, accessMethod } = device;
  noteStoreNetwork(call, { ownerUid, storeId });
  const profiles = listProfiles(call, device);
  return { inviteId, ownerUid, storeId, accessMethod, store, profile: withoutCredential(profile), profiles };
}

export function listProfiles(call: FunctionCall, { ownerUid, storeId }: StoredRequest): PlainRecord[] {
  return listStoreTeam(call.accountDocuments(ownerUid), storeId).map(withoutCredential);
}

function withoutCredential({ pin, pinHash, ...shown }: PlainRecord): PlainRecord {
  return shown;
}
