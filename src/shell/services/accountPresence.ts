import { type DocumentSnapshot, getDoc, getDocFromServer, setDoc } from "firebase/firestore";
import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { developerClientDoc } from "../../core/backend/accountPaths";
import { backendAuth } from "../../core/backend/backendAuth";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { isReviewAwaited } from "../../core/rules/directoryRows";
import { stableStringify } from "../../core/rules/fingerprint";
import { toValidDate } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { withTimeout } from "../../core/runtime/timeLimits";
import { APP_VERSION } from "../../core/settings/buildInfo";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";

/** The account's entry in the makers' directory: the shell tells there who was here, and reads what support wrote. */
const WRITE_AGAIN_MS = 21_600_000;

interface Presence {
  signature?: string;
  lastWriteAt?: number;
}

/**
 * Reports the account's presence, at most every six hours for each device unless something about the person changed.
 */
export function useAccountPresence(): void {
  const authUser = useSession((session) => session.authUser);
  const userName = useSession((session) => session.currentUserData?.name);
  const isAnyWaiting = useCollections(({ stores }) => stores.some(isReviewAwaited));
  useEffect(() => {
    if (!authUser || authUser.isAnonymous || authUser.quorviLocalBoot) return;
    const { uid, email, displayName } = authUser;
    const name = displayName || userName || "Usuario";
    // The makers see the newest accounts first, also those that have no store yet.
    const createdAt = toValidDate(backendAuth.currentUser?.metadata.creationTime).toISOString();
    // A colleague who has sent the owner's photos can't note it here, and nor did earlier versions. The decision takes it back.
    const awaitsReview = isAnyWaiting && getAccountDataOwner() === uid;
    const person = {
      uid,
      email: email ?? "",
      name,
      appVersion: APP_VERSION,
      createdAt,
      ...(awaitsReview && { awaitsReview }),
    };
    const signature = stableStringify(person);
    const key = `quorvi-dev-presence-${uid}`;
    const last = (readStoredJson(key) ?? {}) as Presence;
    if (last.signature === signature && Date.now() - (last.lastWriteAt ?? 0) < WRITE_AGAIN_MS) return;
    writeStored(key, JSON.stringify({ signature, lastWriteAt: Date.now() }));
    runNonCriticalWrite("developer presence", () =>
      setDoc(developerClientDoc(uid), { ...person, lastSeen: new Date().toISOString() }, { merge: true }),
    );
  }, [authUser, userName, isAnyWaiting]);
}

export interface DirectoryAnswer {
  /** The server itself answered: then a missing record really is none. */
  isAuthoritative: boolean;
  record: DeveloperClientRecord | null;
}

export async function readDirectoryRecord(uid: string): Promise<DirectoryAnswer> {
  const reference = developerClientDoc(uid);
  const limitMs = isQuorviNativeAndroid() ? 3_500 : 5_000;
  try {
    const answer = await withTimeout(getDocFromServer(reference), limitMs, "developer-client-server-timeout");
    return { isAuthoritative: true, record: readRecord(answer) };
  } catch {
    const copy = await getDoc(reference).catch(() => null);
    return { isAuthoritative: false, record: copy && readRecord(copy) };
  }
}

function readRecord(snapshot: DocumentSnapshot): DeveloperClientRecord | null {
  return snapshot.exists() ? { ...snapshot.data(), id: snapshot.id } : null;
}

/** Takes over the directory's record. Only an answer of the server can empty it. */
export function takeDirectoryRecord({ isAuthoritative, record }: DirectoryAnswer): void {
  useSession.setState(({ developerClient }) => {
    if (record) return { developerClient: { ...developerClient, ...record } };
    return isAuthoritative ? { developerClient: null } : {};
  });
}
