import { expect, test } from "vitest";
import { type DeviceRequest, isInactiveApprovedDevice } from "./deviceRequests";

const now = Date.parse("2026-12-22T10:00:00.000Z");
const daysAgo = (days: number) => new Date(now - days * 24 * 3_600_000).toISOString();

test.each<[what: string, request: Partial<DeviceRequest>, isInactive: boolean]>([
  ["approved 91 days ago", { status: "approved", approvedAt: daysAgo(91), requestedAt: daysAgo(1) }, true],
  ["approved 89 days ago", { status: "approved", approvedAt: daysAgo(89), requestedAt: daysAgo(91) }, false],
  ["used today", { status: "approved", lastAccessAt: daysAgo(0), approvedAt: daysAgo(400) }, false],
  ["approved, nobody knows when", { status: "approved" }, false],
  ["still waiting after a year", { status: "pending", requestedAt: daysAgo(365) }, false],
])("whether a device is out of use: %s", (_what, request, isInactive) => {
  expect(isInactiveApprovedDevice(request, now)).toBe(isInactive);
});
