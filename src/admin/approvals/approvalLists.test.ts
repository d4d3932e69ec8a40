import { expect, test } from "vitest";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { DiscountRequest } from "../../pos/cart/discounts/discountRequest";
import { getPendingApprovalKey, listAnsweredRequests, listPendingRequests } from "./approvalLists";

const log = (id: string, fields: Partial<AuthorizationLog>) =>
  ({ id, date: "2026-03-05T10:00:00", ...fields }) as AuthorizationLog;

test("whoever has waited longest comes first, and what is being decided is gone", () => {
  const discount = { id: "d", status: "pending", date: "2026-03-05T10:00:00" } as DiscountRequest;
  const authorizationLogs = [
    log("late", { status: "pending" }),
    log("early", { status: "pending", date: "2026-03-04T10:00:00" }),
    log("done", { status: "approved" }),
    log("decided", { status: "pending" }),
  ];
  const pending = listPendingRequests({ discountRequests: [discount], authorizationLogs }, ["decided"]);
  expect(pending.authorizations.map(({ id }) => id)).toEqual(["early", "late"]);
  expect(getPendingApprovalKey(pending)).toBe("auth:early|auth:late|discount:d");
  expect(getPendingApprovalKey({ discounts: [], authorizations: [] })).toBe("");
});

test.each([
  { from: "", to: "", shown: "next evening morning trace before" },
  { from: "2026-03-05", to: "2026-03-05", shown: "evening morning trace" },
  { from: "2026-03-06", to: "", shown: "next" },
  { from: "", to: "2026-03-04", shown: "before" },
])("the history from «$from» to «$to» shows: $shown", (days) => {
  const logs = [
    log("trace", { status: "completed", date: "2026-03-05T00:00:00" }),
    log("evening", { status: "approved", approvedAt: "2026-03-05T23:59:59", date: "2026-03-01T10:00:00" }),
    log("waits", { status: "pending" }),
    log("morning", { status: "rejected", approvedAt: "", rejectedAt: "2026-03-05T08:00:00" }),
    log("next", { status: "completed", date: "2026-03-06T00:00:00" }),
    log("before", { status: "completed", date: "2026-03-04T23:59:59" }),
  ];
  expect(listAnsweredRequests(logs, days).map(({ log: { id } }) => id)).toEqual(days.shown.split(" "));
});
