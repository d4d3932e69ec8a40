import type { User } from "firebase/auth";
import { toFields } from "../rules/cloudValues";
import { toText } from "../rules/text";
import { toTimestampMs } from "../rules/timestamps";
import { withTimeout } from "../runtime/timeLimits";

/**
 * Other devices ask the cloud for what changed since they last looked. What a device with a slow clock writes under its own
 * time would be older than that, and a payment that it took would never show anywhere else.
 */
let aheadMs = 0;

type ComparedUser = Partial<Pick<User, "uid" | "toJSON" | "getIdToken">>;
let compared: ComparedUser | null = null;

/** Readers look some minutes back: so much more or less doesn't matter. */
const TOLERANCE_MS = 30_000;

/** The time at which something gets to the cloud, by the cloud's own clock as far as it is known. */
export const getCloudTime = () => new Date(Date.now() - aheadMs).toISOString();

/** The cloud's time for a moment that the device noted by its own clock. Empty if that isn't a time. */
export function toCloudTime(deviceTime: string): string {
  const time = toTimestampMs(deviceTime);
  return time === undefined ? "" : new Date(time - aheadMs).toISOString();
}

/**
 * The cloud and the device have both noted when the session's pass runs out, each by its own clock. The copy of a user from
 * the last time has no pass, and tells nothing.
 */
export function compareCloudTime(user: ComparedUser | null): void {
  compared = user;
  const { accessToken, expirationTime } = toFields(toFields(user?.toJSON?.()).stsTokenManager);
  const cloudExpirationMs = readExpiration(toText(accessToken));
  const difference = Number(expirationTime) - cloudExpirationMs;
  if (Number.isFinite(difference)) aheadMs = Math.abs(difference) > TOLERANCE_MS ? difference : 0;
}

/**
 * When the page was opened, by the device's clock of now: it changes only when somebody sets that clock, or when the device
 * slept and its connections are gone.
 */
const getStart = () => Date.now() - performance.now();

const isClockSetSince = (start: number) => Math.abs(getStart() - start) > TOLERANCE_MS;

const RENEWAL_LIMIT_MS = 10_000;
/** `getStart` when the cloud was last asked. Infinite before that: the clock may have been set while the page was closed. */
let askedStart = Number.POSITIVE_INFINITY;

/**
 * Finds out anew how far the device's clock is off, before something is written that others look for by its time. It may have
 * been set right since, and correcting it further would date what it sends days back. The session's pass is renewed for that,
 * and the cloud's SDK opens all its listeners anew: so a clock that is right, or that nobody has set since, asks nothing, unless
 * the pass is over.
 */
export async function renewCloudTime({ isPassOver = false } = {}): Promise<void> {
  const user = compared;
  const isDue = isPassOver || (aheadMs !== 0 && isClockSetSince(askedStart));
  if (!isDue || !user?.getIdToken) return;
  const start = getStart();
  try {
    await withTimeout(user.getIdToken(true), RENEWAL_LIMIT_MS);
  } catch {
    // What is known has to do.
    return;
  }
  askedStart = start;
  if (user === compared) compareCloudTime(user);
}

const LOOK_MS = 10_000;

/**
 * Notices that somebody sets the clock while the application is open: what is written to the cloud at once doesn't wait for
 * the next sending. A hidden window looks late, so the clock is held against time that only runs on. Ends with the returned
 * function.
 */
export function watchClock(): () => void {
  let start = getStart();
  const timer = setInterval(() => {
    const isSet = isClockSetSince(start);
    start = getStart();
    if (!isSet) return;
    askedStart = Number.POSITIVE_INFINITY;
    void renewCloudTime();
  }, LOOK_MS);
  return () => clearInterval(timer);
}

function readExpiration(token: string): number {
  try {
    const claims = token.split(".")[1]?.replace(/-/g, "+").replace(/_/g, "/") ?? "";
    return Number(JSON.parse(atob(claims)).exp) * 1000;
  } catch {
    return Number.NaN;
  }
}
