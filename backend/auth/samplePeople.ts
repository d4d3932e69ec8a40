import { createHash } from "node:crypto";

/** Who can sign in without typing anything. The first one owns the sample store. */
export const samplePeople = [
  { sub: "ana@quorvi.test", email: "ana@quorvi.test", name: "Ana Torres" },
  { sub: "luis@quorvi.test", email: "luis@quorvi.test", name: "Luis Peña" },
] as const;

/** The account of the person whom Google knows as `sub`: the same on every machine, before the first sign-in too. */
export function accountUid(sub: string): string {
  return createHash("sha256").update(`google.com/${sub}`).digest("hex").slice(0, 28);
}
