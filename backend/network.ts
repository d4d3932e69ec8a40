const IPV6_GROUPS = 8;
const NETWORK_GROUPS = 4;

/**
 * Returns the caller's address, as the last server before this one saw it and added it to `X-Forwarded-For`. Earlier
 * entries come from the caller, who could use another one for each call and always seem to be a stranger.
 */
export function findForwardedCaller(forwardedFor = ""): string {
  return forwardedFor.split(",").at(-1)?.trim() ?? "";
}

/**
 * Returns the part of an address that all devices behind one connection share: the whole address in IPv4, the first
 * half in IPv6. Devices choose the second half themselves, and can change it at any time.
 */
export function findNetwork(address: string): string {
  const [, version4] = /^::ffff:([\d.]+)$/i.exec(address) ?? [];
  if (version4 || !address.includes(":")) return version4 ?? address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":").filter(Boolean));
  const left = Math.max(0, IPV6_GROUPS - start.length - end.length);
  const groups = [...start, ...Array<string>(left).fill("0"), ...end].slice(0, NETWORK_GROUPS);
  return groups.map((group) => Number.parseInt(group, 16).toString(16)).join(":");
}
