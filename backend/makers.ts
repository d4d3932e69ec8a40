import type { Caller } from "./auth/tokens";
import { ServiceError } from "./errors";

/** Quorvi's own people, by the addresses of their Google accounts: the same setting that the site is built with. */
const listMakersEmails = (): string[] =>
  (process.env.VITE_DEVELOPER_EMAILS ?? "").split(",").flatMap((email) => email.trim().toLowerCase() || []);

/** By what Google says of the session, and never by what somebody wrote in a record. */
export const isMaker = (caller: Caller | undefined): boolean =>
  caller?.provider === "google.com" &&
  caller.isEmailVerified === true &&
  listMakersEmails().includes(caller.email?.trim().toLowerCase() ?? "");

export function requireMaker(
  call: { requireCaller(): Caller },
  refusal = "Panel disponible solo para el desarrollador.",
): Caller {
  const caller = call.requireCaller();
  if (isMaker(caller)) return caller;
  throw new ServiceError("PERMISSION_DENIED", refusal);
}
