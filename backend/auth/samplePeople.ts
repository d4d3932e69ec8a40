import { createHash } from "node:crypto";

const describePerson = (email: string, name: string) => ({ sub: email, email, name });

/** One of Quorvi's own people, who answers stores and looks through their photos. */
export const sampleMaker = describePerson("soporte@quorvi.test", "Sofía Rincón");

/** Owns a store whose catalog stays closed until Quorvi's own people know who she is. */
export const sampleClient = describePerson("marta@quorvi.test", "Marta Gil");

/**
 * The people who can sign in without typing anything. The first owns the sample stores, the second has no store yet.
 */
export const samplePeople = [
  describePerson("ana@quorvi.test", "Ana Torres"),
  describePerson("luis@quorvi.test", "Luis Peña"),
  sampleMaker,
  sampleClient,
] as const;

/**
 * Returns the account id of the person whom Google knows as `sub`. It is the same on every machine, even before the
 * first sign-in.
 */
export function accountUid(sub: string): string {
  return createHash("sha256").update(`google.com/${sub}`).digest("hex").slice(0, 28);
}
