/*
 * Checks which network an address is counted to, and which entry of a forwarding header is taken
 * as the caller.
 */
import { expect, test } from "vitest";
import { findForwardedCaller, findNetwork } from "./network";

// An IPv6 network keeps the first 56 bits: in the fourth group ff becomes 0 and 102 becomes 100.
// IPv4 stays whole, even when written as IPv6.
test.each([
  { address: "203.0.113.9", network: "203.0.113.9" },
  { address: "::ffff:203.0.113.9", network: "203.0.113.9" },
  { address: "2001:db8:0:1:a:b:c:d", network: "2001:db8:0:0" },
  { address: "2001:db8:0:ff:a:b:c:d", network: "2001:db8:0:0" },
  { address: "2001:0DB8::102:0:0:0:d", network: "2001:db8:0:100" },
  { address: "2001:db8::d", network: "2001:db8:0:0" },
  { address: "fe80::1%eth0", network: "fe80:0:0:0" },
  { address: "", network: "" },
])("$address is in the network $network", ({ address, network }) => {
  expect(findNetwork(address)).toBe(network);
});

// The last entry counts, whatever stands before it.
test.each([
  { header: "203.0.113.9", caller: "203.0.113.9" },
  { header: "10.0.0.1, made up,203.0.113.9", caller: "203.0.113.9" },
  { header: "1.1.1.1, 2001:db8::d", caller: "2001:db8::d" },
  { header: undefined, caller: "" },
])("whoever comes with $header has called from $caller", ({ header, caller }) => {
  expect(findForwardedCaller(header)).toBe(caller);
});
