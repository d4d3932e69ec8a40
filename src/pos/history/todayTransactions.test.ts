/*
 * Checks `buildTodayTransactions` on one small shop, with the clock held at noon so that days and
 * ages of approvals are predictable. The same records are listed for a shop and a restaurant and
 * for different profiles, and the expected ids show what is left out and in which order the rest
 * comes.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { buildTodayTransactions } from "./todayTransactions";

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "seller" };
const NOON = new Date(2026, 4, 10, 12);
/**
 * Local time, with month 4 being May. Hours outside the day roll over: -1 is 23:00 on the 9th and
 * 24 is midnight of the 11th.
 */
const at = (hours: number) => new Date(2026, 4, 10, hours).toISOString();
// The default day and the age of an approval are both read from the clock, so it has to be set
// before a list is built.
beforeEach(() => void vi.useFakeTimers({ now: NOON }));
afterEach(() => void vi.useRealTimers());

/**
 * An order with these fields has no seller id, and belongs to Ana only through
 * `profileNameSnapshot`.
 */
const atTheDoor = { paymentMethod: "Contra entrega", status: "pending_delivery", profileNameSnapshot: "Ana" };
const inStore = { storeId: "store", sellerId: "ana" };
/**
 * Most records differ from a listed one in a single point. "v2" has a foreign seller id and is
 * Ana's by name alone, and "delivered" is "p1" with a `saleId`, which ends its time as an order
 * that can be changed.
 */
const shop = {
  activeStoreId: "store",
  allSales: [
    { ...inStore, id: "v1", date: at(8), status: "canceled" },
    { ...inStore, id: "v2", sellerId: "other-device", sellerName: "Ana", date: at(11), restaurantMode: true },
    { ...inStore, id: "yesterday", date: at(-1) },
    { ...inStore, id: "tomorrow", date: at(24) },
    { ...inStore, id: "elsewhere", storeId: "other", date: at(9) },
    { ...inStore, id: "of-luis", sellerId: "luis", sellerName: "Luis", date: at(9) },
  ],
  layaways: [{ id: "c1", profileId: "ana", createdAt: at(9), customerSnapshot: { name: "Marta" } }],
  orders: [
    { id: "p1", ...atTheDoor, date: at(10) },
    { id: "delivered", ...atTheDoor, date: at(10), saleId: "v1" },
  ],
  authorizationLogs: [],
};
const list = (restaurantMode = false, selectedProfile: TeamProfile | null = ana) =>
  buildTodayTransactions({ ...shop, selectedProfile, restaurantMode });

test("the day lists what a profile sold, newest first, with the orders that can still be changed", () => {
  expect(list()).toMatchObject([
    { id: "v2", transactionKind: "sale" },
    { id: "p1", transactionKind: "order", sourceType: "order", customerName: "Cliente" },
    { id: "layaway-c1", originalId: "c1", transactionKind: "layaway", paymentMethod: "Fiado", customerName: "Marta" },
    { id: "v1", transactionKind: "sale" },
  ]);
  expect(list(false, null)).toEqual([]);
});

test("what the administrators let a profile change comes first, also on the next day, until it has been changed", () => {
  // Points at a sale of the day before, which a shop's list would leave out without the approval.
  const yes = { type: "sale_adjustment", requestedAction: "edit", saleId: "yesterday", profileId: "ana" } as const;
  const log = {
    ...yes,
    id: "r1",
    storeId: "store",
    status: "approved",
    profileName: "Ana",
    description: "",
    date: at(9),
  };
  const listFirst = (change: object) => {
    const authorizationLogs = [{ ...log, ...change }] as AuthorizationLog[];
    return buildTodayTransactions({ ...shop, authorizationLogs, selectedProfile: ana, restaurantMode: false })[0];
  };
  expect(listFirst({})).toMatchObject({ id: "yesterday", isEditApproved: true });
  // The first of February is far beyond the seven days that an approval lasts, while the log's own
  // date is three hours old at noon.
  const lastMonth = new Date(2026, 1, 1).toISOString();
  for (const change of [
    { status: "pending" },
    { consumedAt: at(9) },
    { profileId: "luis" },
    { approvedAt: lastMonth },
  ]) {
    // Each change alone makes the approval void, so "yesterday" drops out and "v2", sold at 11:00,
    // is first again.
    expect(listFirst(change)).toMatchObject({ id: "v2", isEditApproved: false });
  }
  for (const [status, isChangeAsked] of [
    ["pending", true],
    ["rejected", false],
  ] as const) {
    // Asked about "v2", which leads the list anyway, so only the mark changes: a pending request
    // sets it, a rejected one doesn't.
    expect(listFirst({ status, saleId: "v2" })).toMatchObject({ id: "v2", isChangeAsked });
  }
});

test("a restaurant lists what was charged directly today and the day before, which no other page corrects", () => {
  // "v2" is missing as an order of the tables, and the credit because a restaurant's list takes
  // none. "yesterday", at 23:00 the day before, now counts.
  expect(list(true).map(({ id }) => id)).toEqual(["p1", "v1", "yesterday"]);
  const owner: TeamProfile = { id: "eva", storeId: "s1", name: "Eva", role: "master" };
  // Eva sold nothing herself, but her role lets her see what others charged, so "of-luis" from
  // 9:00 falls between 10:00 and 8:00. Outside a restaurant the same role gives her an empty list.
  expect(list(true, owner).map(({ id }) => id)).toEqual(["p1", "of-luis", "v1", "yesterday"]);
  expect(list(false, owner)).toEqual([]);
});
