import { lookup as resolveName } from "node:dns";
import { BlockList, isIP, type LookupFunction } from "node:net";
import { networkInterfaces } from "node:os";

/**
 * Addresses that belong to this machine, its network or nobody, according to the internet's registry of special
 * addresses.
 */
const SPECIAL_IPV4 = [
  ...["0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16", "172.16.0.0/12", "192.0.0.0/24"],
  ...["192.0.2.0/24", "192.88.99.0/24", "192.168.0.0/16", "198.18.0.0/15", "198.51.100.0/24", "203.0.113.0/24"],
  ...["224.0.0.0/4", "240.0.0.0/4"],
];
/**
 * The range of all public addresses. Every IPv6 form of an IPv4 address lies outside it, or in one of the special
 * ranges.
 */
const PUBLIC_IPV6 = ["2000::/3"];
const SPECIAL_IPV6 = ["2001::/23", "2001:db8::/32", "2002::/16", "3fff::/20"];

const specialIpv4 = listRanges(SPECIAL_IPV4, "ipv4");
const publicIpv6 = listRanges(PUBLIC_IPV6, "ipv6");
const specialIpv6 = listRanges(SPECIAL_IPV6, "ipv6");

function listRanges(ranges: string[], family: "ipv4" | "ipv6"): BlockList {
  const list = new BlockList();
  for (const range of ranges) {
    const [network = "", prefix] = range.split("/");
    list.addSubnet(network, Number(prefix), family);
  }
  return list;
}

export function isPublicAddress(address: string, interfaces = networkInterfaces()): boolean {
  if (isInOwnNetwork(address, interfaces)) return false;
  if (isIP(address) === 4) return !specialIpv4.check(address, "ipv4");
  return isIP(address) === 6 && publicIpv6.check(address, "ipv6") && !specialIpv6.check(address, "ipv6");
}

/**
 * Returns whether an address belongs to this machine or its network. Even a public one can, and in IPv6 each printer of
 * the network has one: a firewall protects it from strangers, but not from this machine. In IPv4, a public address next
 * to this machine's belongs to a stranger.
 */
function isInOwnNetwork(address: string, interfaces: ReturnType<typeof networkInterfaces>): boolean {
  const own = Object.values(interfaces).flatMap((addresses = []) => addresses);
  return own.some((known) => {
    if (known.family === "IPv4" || !known.cidr) return known.address === address;
    return isIP(address) === 6 && listRanges([known.cidr], "ipv6").check(address, "ipv6");
  });
}

export class PrivateAddressError extends Error {}

/**
 * Finds the addresses of a name for one connection. The connection then goes to one of them, so a name that leads
 * somewhere else a moment later gains nothing. One private address among them is enough to refuse the name.
 */
export const createPublicLookup =
  (resolve: typeof resolveName = resolveName): LookupFunction =>
  (name, options, answer) => {
    resolve(name, { ...options, all: true }, (error, addresses) => {
      const [first] = addresses ?? [];
      if (error || !first) return answer(error ?? new Error(`${name} has no address.`), "");
      if (!addresses.every(({ address }) => isPublicAddress(address))) {
        return answer(new PrivateAddressError(`${name} is no public address.`), "");
      }
      if (options.all) answer(null, addresses);
      else answer(null, first.address, first.family);
    });
  };
