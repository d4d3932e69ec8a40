/*
 * Runs the credit notices repeatedly over a fixed set of credits and orders and compares what each
 * look tells. A helper returns the dialog's summary if one opened, otherwise the banner's text.
 * What was told is remembered from look to look, so the order of the calls decides each expected
 * answer.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { listStoredKeys } from "../../core/runtime/deviceStorage";
import { useNotices } from "../services/notices";
import { type FiadoDueSummary, showFiadoDueNotices } from "./creditNotices";

const today = "2026-03-05";
const owe = (id: string, dueDate: string, fields: object = {}) => ({
  id,
  storeId: "s1",
  status: "con_saldo",
  total: 90,
  remainingBalance: 30,
  reminderDates: [dueDate],
  ...fields,
});
const layaways = [
  owe("today", today),
  owe("late", "2026-03-02"),
  owe("paid", today, { status: "paid", remainingBalance: 0 }),
  owe("voided", today, { status: "anulado" }),
  owe("of-a-cancelled-order", today, { orderId: "o1" }),
  owe("of-a-repeated-order", "2026-03-02", { orderId: "o2" }),
  owe("undated", ""),
  owe("soon", "2026-03-07"),
  owe("later", "2026-03-10"),
  owe("later-too", "2026-03-10"),
];

/**
 * Neither credit tied to o1 or o2 is in the expected summary, though o3, changed a day after o2,
 * names the second one.
 */
const orders = [
  { id: "o1", status: "canceled" },
  { id: "o2", status: "canceled", updatedAt: "2026-03-01" },
  { id: "o3", layawayId: "of-a-repeated-order", status: "shipped", updatedAt: "2026-03-02" },
];

beforeEach(() => localStorage.clear());

/** What somebody is told at this look, and at the next ones of the same day. */
function look(times: number, { profileId = "ana", offsets = [0, 2, 5], day = today } = {}) {
  return Array.from({ length: times }, () => {
    // Without this, a look that tells nothing would return the previous look's banner instead of
    // undefined.
    useNotices.setState({ notification: null });
    const openDialog = vi.fn<(summary: FiadoDueSummary) => void>();
    showFiadoDueNotices({ storeId: "s1", profileId, layaways, orders, offsets, today: day }, openDialog);
    const [summary] = openDialog.mock.lastCall ?? [];
    return summary ?? useNotices.getState().notification?.msg;
  });
}

test("each person hears once a day what is due, and then what will be, one thing at a time", () => {
  // Two credits with 30 left each make 60, and the one overdue since 2 March comes before today's.
  const due = { count: 2, total: 60, rows: [layaways[1], layaways[0]] };
  const all = [due, "En 2 días vencen 1 fiado.", "En 5 días vencen 2 fiados.", undefined];
  expect(look(4)).toEqual(all);
  expect(look(1, { profileId: "luz" })).toEqual([due]);
  expect(look(1, { day: "2026-03-06" })).toEqual([due]);
  expect(listStoredKeys().filter((key) => key.startsWith("quorvi-fiados-due-notice-s1-ana"))).toEqual([
    "quorvi-fiados-due-notice-s1-ana-2026-03-06",
  ]);
});

test("a store hears of nothing but what it has chosen", () => {
  // The told marks also live in a set of the module, which localStorage.clear() doesn't empty, so
  // this test needs a person not used above.
  expect(look(2, { profileId: "eva", offsets: [2] })).toEqual(["En 2 días vencen 1 fiado.", undefined]);
  expect(look(1, { profileId: "eva", offsets: [] })).toEqual([undefined]);
});
