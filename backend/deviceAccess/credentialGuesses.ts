import { getColombianDay } from "../colombianDay";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { notifyListeners } from "../teamNotices";
import { countAttempt, forgetAttempts, takeBackAttempt } from "./attempts";
import { noteLockedProfile, type StoredRequest } from "./deviceRequests";

/** How often a credential may be guessed in ten minutes. */
const MOST_IN_TEN_MINUTES = 5;
/**
 * How many wrong credentials a profile takes in a day on one device. After them it can't be opened there until the next
 * day. A four-digit PIN has ten thousand possible values, which take more than a year at this rate.
 *
 * Each device has a count of its own, so nobody can lock others out of theirs. A right credential doesn't end the
 * count: the guesser could otherwise go on whenever the profile's owner has been at the till. A new PIN does: it tells
 * what was guessed before nothing, and lets in whoever had forgotten theirs or was locked out by a colleague.
 */
const MOST_IN_DAY = 20;
const LOCK = {
  windowMs: 24 * 60 * 60_000,
  refusal:
    "Demasiadas claves equivocadas. Este perfil no se puede abrir en este dispositivo hasta mañana, o hasta que un administrador le dé otra clave.",
};

/** A profile that somebody wants to open, and the device on which they do. */
export interface ChosenProfile {
  device: StoredRequest;
  profile: PlainRecord;
}

interface CredentialGuess {
  /** Names the counts of the last minutes and of this day. */
  guesser: string;
  today: string;
  /** True when the profile is locked if this one is wrong. */
  isLast: boolean;
}

/** Counts a guess before it is checked. The day comes first, because waiting for ten minutes wouldn't help. */
export function countGuess(call: FunctionCall, { device, profile }: ChosenProfile): CredentialGuess {
  const pinSince = readText(profile, "credentialUpdatedAt");
  const guesser = `credential/${device.requestId}/${readText(profile, "id")}/${pinSince}`;
  const today = `${guesser}/${getColombianDay(Date.parse(call.now))}`;
  const isLast = countAttempt(call.draft, today, MOST_IN_DAY, LOCK) === MOST_IN_DAY;
  countAttempt(call.draft, guesser, MOST_IN_TEN_MINUTES);
  return { guesser, today, isLast };
}

export function acceptGuess({ draft }: FunctionCall, { guesser, today }: CredentialGuess): void {
  takeBackAttempt(draft, today);
  forgetAttempts(draft, guesser);
}

/** Notifies the administrators that a profile was locked, and notes at the device which one it was. */
export function tellOfLock(call: FunctionCall, { device, profile }: ChosenProfile): void {
  noteLockedProfile(call.draft, device, readText(profile, "name"));
  notifyListeners(call.draft, device, {
    eventType: "profile_locked",
    sourceModule: "profiles",
    route: "/?open=admin&panel=profiles",
    listeners: "administrators",
    id: `${device.requestId}-${readText(profile, "id")}`,
    createdAt: call.now,
  });
}

export const describeWrongGuess = ({ isLast }: CredentialGuess): ServiceError =>
  isLast
    ? new ServiceError("RESOURCE_EXHAUSTED", LOCK.refusal)
    : new ServiceError("INVALID_ARGUMENT", "La clave no es correcta.");
