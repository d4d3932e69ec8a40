import { readStored, readStoredJson, removeStored, writeStored } from "../core/runtime/deviceStorage";
import { LAST_UID_KEY } from "../core/startup/lastUse";
import { getBootStateKey, type LocalBootState, normalizeLocalBootState } from "./bootStateRules";
import { deleteLocalDbRecord, getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { type CacheFreshness, getLocalFirstRecordsFreshness } from "./recordFreshness";
import { reportStorageProblem } from "./storageHealth";

/**
 * The state of the last use lies in two places: a fast copy, which the first drawing of the shell can read, and the
 * device's database, which doesn't forget it when the fast storage is full. Each window has a fast copy of its own besides:
 * after a reload it goes on in its store, though another window may have opened the next one.
 */
const getFastKey = (uid: string) => `quorvi:local-boot-fast:v1:${uid}`;

export function readFastBootRecord(uid: string): LocalBootState | null {
  const fastKey = getFastKey(uid);
  const text = readStored(fastKey);
  if (!uid || text === null) return null;
  const ofWindow = normalizeLocalBootState(readStoredJson(fastKey, "sessionStorage"), uid);
  if (ofWindow) return ofWindow;
  const state = normalizeLocalBootState(readStoredJson(fastKey), uid);
  const normalText = JSON.stringify(state);
  if (!state) removeStored(fastKey);
  else if (normalText !== text) writeStored(fastKey, normalText);
  return state;
}

/** Stands in for the user until the sign-in service has answered. */
export function readLastFastBootRecord(): LocalBootState | null {
  const state = readFastBootRecord(readStored(LAST_UID_KEY) ?? "");
  if (!state) removeStored(LAST_UID_KEY);
  return state;
}

export function writeFastBootRecord(state: LocalBootState): LocalBootState | null {
  const normalState = normalizeLocalBootState(state);
  if (!normalState) return null;
  const fastKey = getFastKey(normalState.authUid);
  const text = JSON.stringify(normalState);
  if (!writeStored(fastKey, text, "sessionStorage")) removeStored(fastKey, "sessionStorage");
  if (!writeStored(fastKey, text)) return null;
  writeStored(LAST_UID_KEY, normalState.authUid);
  return normalState;
}

function clearFastBootRecord(uid: string): void {
  for (const area of ["sessionStorage", "localStorage"] as const) removeStored(getFastKey(uid), area);
  if (readStored(LAST_UID_KEY) === uid) removeStored(LAST_UID_KEY);
}

export async function readLocalBootState(uid: string): Promise<LocalBootState | null> {
  const fastState = readFastBootRecord(uid);
  if (fastState) return fastState;
  const stored = await getLocalDbRecord("appMeta", getBootStateKey(uid));
  const state = normalizeLocalBootState(stored, uid);
  if (stored && !state) reportStorageProblem("damaged-record", { key: getBootStateKey(uid) });
  return state;
}

/** Null, and nothing written, when the state can't be used. */
export async function saveLocalBootState(state: LocalBootState): Promise<LocalBootState | null> {
  const normalState = normalizeLocalBootState(state);
  if (!normalState) return null;
  const { authUid } = normalState;
  const current = { ...normalState, key: getBootStateKey(authUid), updatedAtLocal: new Date().toISOString() };
  const isFastCopyCurrent = writeFastBootRecord(current) !== null;
  const stored = await putLocalDbRecord("appMeta", current);
  // An older fast copy would hide what was just stored.
  if (!isFastCopyCurrent) clearFastBootRecord(authUid);
  return stored;
}

export async function clearLocalBootState(uid: string): Promise<boolean> {
  clearFastBootRecord(uid);
  return deleteLocalDbRecord("appMeta", getBootStateKey(uid));
}

/** Old after an hour, like a store's own record. */
export function getLocalBootStateFreshness(state: LocalBootState | null): CacheFreshness {
  return getLocalFirstRecordsFreshness(state ? [state] : [], "storeSnapshot");
}
