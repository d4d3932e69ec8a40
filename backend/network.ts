const IPV6_GROUPS = 8;
const NETWORK_GROUPS = 4;

/**
 * Who calls, as the last server before this one saw it and added to `X-Forwarded-For`. What stands before that is the caller's own word:
 * by another one for each call they would be a new stranger each time.
 */
export function findForwardedCaller(forwardedFor = ""): string {
  return forwardedFor.split(",").at(-1)?.trim() ?? "";
}

/**
 * The part of an address that all devices behind one connection share: in IPv4 all of it, in IPv6 the first half. A device
 * chooses the other half by itself, as often as it likes.
 */
export function findNetwork(address: string): string {
  const [, version4] = /^::ffff:([\d.]+)$/i.exec(address) ?? [];
  if (version4 || !address.includes(":")) return version4 ?? address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":").filter(Boolean));
  const left = Math.max(0, IPV6_GROUPS - start.length - end.length);
  const groups = [...start, ...Array<string>(left).fill("0"), ...end].slice(0, NETWORK_GROUPS);
  return groups.map((group) => Number.parseInt(group, 16).toString(16)).join(":");
}
