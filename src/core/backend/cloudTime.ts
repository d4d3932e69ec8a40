import type { User } from "firebase/auth";
import { toFields } from "../rules/cloudValues";
import { toText } from "../rules/text";
import { toTimestampMs } from "../rules/timestamps";

/**
 * Other devices ask the cloud for what changed since they last looked. What a device with a slow clock writes under its own
 * time would be older than that, and a payment that it took would never show anywhere else.
 */
let aheadMs = 0;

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
export function compareCloudTime(user: Partial<Pick<User, "uid" | "toJSON">> | null): void {
  const { accessToken, expirationTime } = toFields(toFields(user?.toJSON?.()).stsTokenManager);
  const cloudExpirationMs = readExpiration(toText(accessToken));
  const difference = Number(expirationTime) - cloudExpirationMs;
  if (Number.isFinite(difference)) aheadMs = Math.abs(difference) > TOLERANCE_MS ? difference : 0;
}

function readExpiration(token: string): number {
  try {
    const claims = token.split(".")[1]?.replace(/-/g, "+").replace(/_/g, "/") ?? "";
    return Number(JSON.parse(atob(claims)).exp) * 1000;
  } catch {
    return Number.NaN;
  }
}
