const IPV6_GROUPS = 8;
/** The bits that name a line, of each group of an IPv6 address: 56 in all. */
const LINE_BITS = [0xffff, 0xffff, 0xffff, 0xff00];

/**
 * Returns the caller's address, as the last server before this one saw it and added it to `X-Forwarded-For`. Earlier
 * entries come from the caller, who could use another one for each call and always seem to be a stranger.
 */
export function findForwardedCaller(forwardedFor = ""): string {
  return forwardedFor.split(",").at(-1)?.trim() ?? "";
}

/**
 * Returns the part of an address that all devices behind one line share: the whole address in IPv4, the first 56 bits
 * in IPv6. A line usually has all 256 networks that begin so, and its devices can use another one at any time.
 */
export function findNetwork(address: string): string {
  const [, version4] = /^::ffff:([\d.]+)$/i.exec(address) ?? [];
  if (version4 || !address.includes(":")) return version4 ?? address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":").filter(Boolean));
  const left = Math.max(0, IPV6_GROUPS - start.length - end.length);
  const groups = [...start, ...Array<string>(left).fill("0"), ...end];
  return LINE_BITS.map((bits, index) => (Number.parseInt(groups[index] ?? "", 16) & bits).toString(16)).join(":");
}
