/** A screen that a notice opens, and the invitations of a staff device. */
const NAMES = ["open", "profileInvite", "profileQr"];

/** Whether an address asks for the shop's application, also where the home page would open otherwise. */
export function asksForApplication(search: string): boolean {
  const query = new URLSearchParams(search);
  return NAMES.some((name) => Boolean(query.get(name)));
}
