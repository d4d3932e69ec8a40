import { hashCredential } from "../../src/admin/team/profileCredential";

/** Opens the profiles of the sample stores' staff. */
const SAMPLE_PIN = "1234";
/** Slow on purpose, and the same for all of them. */
let pinHash: Promise<string> | undefined;

export function hashSamplePin(): Promise<string> {
  pinHash ??= hashCredential(SAMPLE_PIN);
  return pinHash;
}
