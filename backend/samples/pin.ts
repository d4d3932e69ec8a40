import { hashCredential } from "../../src/admin/team/profileCredential";

/** The PIN that opens the profiles of the sample stores' staff. */
const SAMPLE_PIN = "1234";
/** The hash is computed once for all profiles, since that is slow on purpose. */
let pinHash: Promise<string> | undefined;

export function hashSamplePin(): Promise<string> {
  pinHash ??= hashCredential(SAMPLE_PIN);
  return pinHash;
}
