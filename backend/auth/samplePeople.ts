import { createHash } from "node:crypto";

const describePerson = (email: string, name: string) => ({ sub: email, email, name });

/** One of Quorvi's own people, who answers stores and looks through their photos. */
export const sampleMaker = describePerson("soporte@quorvi.test", "Sofía Rincón");

/** Owns a store whose catalog waits until the makers know her. */
export const sampleClient = describePerson("marta@quorvi.test", "Marta Gil");

/** Who can sign in without typing anything. The first one owns the sample stores, the second has none yet. */
export const samplePeople = [
  describePerson("ana@quorvi.test", "Ana Torres"),
  describePerson("luis@quorvi.test", "Luis Peña"),
  sampleMaker,
  sampleClient,
] as const;

/** The account of the person whom Google knows as `sub`: the same on every machine, before the first sign-in too. */
export function accountUid(sub: string): string {
  return createHash("sha256").update(`google.com/${sub}`).digest("hex").slice(0, 28);
}
