import type { Caller } from "../auth/tokens";
import { ServiceError } from "../errors";

/** Lists the addresses of the Google accounts of Quorvi's own staff. The site is built with the same setting. */
const listMakersEmails = (): string[] =>
  (process.env.VITE_DEVELOPER_EMAILS ?? "").split(",").flatMap((email) => email.trim().toLowerCase() || []);

/**
 * Returns true for Quorvi's own staff. What Google says about the session decides, never a record that anybody could
 * write.
 */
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
