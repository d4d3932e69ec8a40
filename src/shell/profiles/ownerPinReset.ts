import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * An owner who forgot the PIN proves who they are by signing in with Google again. The wish is kept on the device during
 * that. It opens the way to a new PIN only for a sign-in that came after it: the mark alone can be written by anybody.
 */
interface OwnerPinReset {
  profileId: string;
  ownerUid: string;
  /** The time in whole seconds, like that of the sign-in. */
  requestedAt: number;
}

const keyOf = (storeId: string) => `velm-owner-pin-reset-${storeId}`;

export function requestOwnerPinReset(storeId: string, reset: Omit<OwnerPinReset, "requestedAt">): boolean {
  return writeStored(keyOf(storeId), JSON.stringify({ ...reset, requestedAt: Math.floor(Date.now() / 1_000) * 1_000 }));
}

export function clearOwnerPinReset(storeId: string): void {
  removeStored(keyOf(storeId));
}

function readOwnerPinReset(storeId: string): OwnerPinReset | undefined {
  const { profileId, ownerUid, requestedAt } = (readStoredJson(keyOf(storeId)) ?? {}) as Partial<OwnerPinReset>;
  const isWhole = typeof profileId === "string" && typeof ownerUid === "string" && typeof requestedAt === "number";
  return isWhole ? { profileId, ownerUid, requestedAt } : undefined;
}

export const isOwnerPinResetPending = (storeId: string) => readOwnerPinReset(storeId) !== undefined;

interface SignIn {
  uid: string;
  /** How the person signed in, according to the cloud's own token. */
  provider: string;
  signedInAt: number;
}

export function mayResetOwnerPin(storeId: string, profileId: string, { uid, provider, signedInAt }: SignIn): boolean {
  const reset = readOwnerPinReset(storeId);
  if (!reset) return false;
  const isSamePerson = reset.profileId === profileId && reset.ownerUid === uid;
  return isSamePerson && provider === "google.com" && signedInAt >= reset.requestedAt;
}
