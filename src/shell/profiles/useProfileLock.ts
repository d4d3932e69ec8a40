import { useState } from "react";
import { tellPinReach } from "../../admin/team/pinReach";
import { checkCredential, hasCredential, hashCredential } from "../../admin/team/profileCredential";
import { backendAuth } from "../../core/backend/backendAuth";
import { describeCredentialRule, isValidCredential, normalizeCredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { findTrustedProfile, openProfile } from "../actions/openProfile";
import { setNotification, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { dependsOnOwner } from "./forgottenPin";
import { clearOwnerPinReset, isOwnerPinResetPending, mayResetOwnerPin } from "./ownerPinReset";
import { saveCredentialHash } from "./profileRecords";

const ERROR_SHOWN_MS = 650;

/** The profile whose PIN is being asked for. */
interface PinRequest {
  profile: TeamProfile;
  /** The owner has proved who they are by signing in again, and now chooses a new one. */
  isOwnerReset: boolean;
}

export function useProfileLock(storeMode: unknown) {
  const [request, setRequest] = useState<PinRequest | null>(null);
  const [credential, setCredential] = useState("");
  const [isChecking, setIsChecking] = useState(false);
  const [isWrong, setIsWrong] = useState(false);
  const mode = normalizeCredentialMode(request?.profile.securityMode || storeMode);

  const close = () => {
    setRequest(null);
    setCredential("");
  };

  const choose = async (profile: TeamProfile) => {
    const isOwnerReset = dependsOnOwner(profile) && (await mayChooseNewPin(profile));
    const isTrusted = profile.id === findTrustedProfile()?.id;
    if (!isOwnerReset && (isTrusted || !hasCredential(profile))) {
      openProfile(profile);
      return;
    }
    setCredential("");
    setRequest({ profile, isOwnerReset });
  };

  const refuse = () => {
    setIsWrong(true);
    setCredential("");
    setTimeout(() => setIsWrong(false), ERROR_SHOWN_MS);
  };

  const submit = async (typed = credential) => {
    if (!request || isChecking) return;
    setIsChecking(true);
    try {
      if (request.isOwnerReset) await saveOwnerPin(request.profile, typed, mode);
      else await unlock(request.profile, typed);
      close();
      // The notice may still be about the last, wrong PIN.
      setNotification(null);
      if (request.isOwnerReset) tellPinReach(request.profile, useCollections.getState().stores, showNotification);
    } catch (error) {
      refuse();
      showNotification(error instanceof Error ? error.message : "PIN Incorrecto", "error");
    } finally {
      setIsChecking(false);
    }
  };

  return { request, credential, setCredential, mode, isChecking, isWrong, choose, submit, close };
}

/**
 * Whether the person may choose a new PIN. Only somebody who forgot theirs waits for the token: on a dead line, its
 * renewal takes half a minute.
 */
async function mayChooseNewPin({ storeId, id }: TeamProfile): Promise<boolean> {
  return isOwnerPinResetPending(storeId) && mayResetOwnerPin(storeId, id, await readSignIn());
}

/** The sign-in according to the cloud's own token. Anybody could write what the page stores. */
async function readSignIn() {
  const token = await backendAuth.currentUser?.getIdTokenResult().catch(() => undefined);
  return {
    uid: backendAuth.currentUser?.uid ?? "",
    provider: token?.signInProvider ?? "",
    signedInAt: Date.parse(token?.authTime ?? "") || 0,
  };
}

async function unlock(chosen: TeamProfile, credential: string): Promise<void> {
  // An administrator may have given it a new PIN since.
  const profile = useCollections.getState().profiles.find(({ id }) => id === chosen.id) ?? chosen;
  const { isCorrect, nextPinHash } = await checkCredential(profile, credential);
  if (!isCorrect) throw new Error("PIN Incorrecto");
  openProfile(profile);
  // An older form of the PIN is replaced when the cloud can be reached; until then it goes on opening.
  if (nextPinHash) void saveCredentialHash(profile, nextPinHash).catch(() => {});
}

async function saveOwnerPin(
  profile: TeamProfile,
  credential: string,
  mode: TeamProfile["securityMode"],
): Promise<void> {
  if (!isValidCredential(credential, mode)) {
    throw new Error(describeCredentialRule(mode));
  }
  const now = new Date().toISOString();
  const change = { securityMode: mode, credentialUpdatedAt: now, updatedAt: now, pinResetByGoogleLogin: true };
  const updated = await saveCredentialHash(profile, await hashCredential(credential), change).catch(() => {
    throw new Error("No se pudo actualizar el PIN");
  });
  clearOwnerPinReset(profile.storeId);
  openProfile(updated);
}
