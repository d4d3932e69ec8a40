/*
 * Checks what a cancellation writes to an order, its sale and the log, what becomes of a carrier
 * guide, and which rows have to wait. Plain records go through the real OrderRow and plan builder
 * without mocks, so a change in either can break these cases too.
 */
import { expect, test } from "vitest";
import { buildCancellationPlan } from "../../sales/voiding/voidPlan";
import { OrderRow } from "../list/orderRow";
import {
  buildCancellationLog,
  buildCancellationPatches,
  buildManualGuideCancellation,
  findCancellationProblem,
  GUIDE_IN_PROGRESS,
  PAID_ONLINE,
  UNSYNCED_ORDER,
} from "./cancellationRecords";

const now = "2026-03-05T10:00:00.000Z";
/**
 * Nineteen characters repeated twenty times and trimmed make 379, long enough to show where a
 * reason is cut and where it stays whole.
 */
const reason = "El cliente canceló ".repeat(20).trim();
const profile = { id: "p1", name: "Ana", role: "sales" } as const;
const rollbackPlan = [{ productId: "rice", before: { stock: 3 }, after: { stock: 5 } }];
const envios99 = { provider: "99envios", guideNumber: "77" };

/**
 * Builds the cancellation as the app would, but with no store credit, so the layaway patch is
 * null.
 */
function cancel(record: { id: string; shipping?: object }, sales: { id: string; status?: string }[]) {
  const { entry } = new OrderRow("order", record);
  const plan = buildCancellationPlan(entry, { sales, layaways: [] });
  return { entry, plan, rollbackPlan, reason, profile, now };
}

test("an order and its sale are void together, with the whole reason", () => {
  const order = { id: "o", saleId: "v", customOrder: { enabled: true }, items: [{ name: "Torta", quantity: 2 }] };
  const cancellation = cancel(order, [{ id: "v" }]);
  const patches = buildCancellationPatches(cancellation);
  // The fields expected on both records. The stock return counts 2 because the order has two units
  // of one made-to-order item.
  const shared = {
    status: "canceled",
    cancelReason: reason,
    canceledByProfileName: "Ana",
    updatedAt: now,
    madeToOrderStockReturn: { quantity: 2 },
    customOrder: { statusId: "canceled" },
  };
  expect(patches).toMatchObject({ order: { ...shared, inventoryRollbackPlan: rollbackPlan }, sale: shared });
  expect(patches.layaway).toBeNull();
  expect(buildCancellationLog(cancellation, ["m1"])).toMatchObject({
    orderId: "o",
    saleId: "v",
    layawayId: "",
    reversedFinanceIds: ["m1"],
    reversedFinanceCount: 1,
    shippingProvider: "",
    originalOrder: { id: "o" },
    updatedAt: now,
  });
});

test("a sale that was voided before keeps who did it", () => {
  // The plan voids nothing that is already canceled, so the sale gets no patch and its earlier
  // canceller isn't overwritten.
  expect(buildCancellationPatches(cancel({ id: "o" }, [{ id: "v", status: "canceled" }])).sale).toBeNull();
});

test("a guide is left for a person to cancel with the carrier", () => {
  const cancellation = cancel({ id: "o", shipping: { city: "Cali", envios99 } }, []);
  const shipping = buildManualGuideCancellation(cancellation);
  expect(shipping).toMatchObject({ city: "Cali", status: "guide_cancel_manual_required" });
  // The carrier patch keeps the first 180 characters of the reason, unlike the order, which stores
  // all 379.
  expect(shipping?.envios99).toMatchObject({ guideNumber: "77", cancelReason: reason.slice(0, 180) });
  expect(buildCancellationLog(cancellation, []).shippingGuideCancelStatus).toBe("manual_required");
  expect(buildManualGuideCancellation(cancel({ id: "o" }, []))).toBeNull();
});

// Paired cases: pendingSync blocks with a delivery under way, but not with a mere pending or
// synced status. A guide blocks while it is pending, not once it just has a number.
test.each([
  { record: { localFirst: { pendingSync: true, operation: "delivery" } }, problem: UNSYNCED_ORDER },
  { record: { localFirst: { pendingSync: true, status: "pending" } }, problem: "" },
  { record: { shipping: { envios99: { ...envios99, status: "guide_pending" } } }, problem: GUIDE_IN_PROGRESS },
  {
    record: {
      status: "stock_unavailable",
      storeConfirmationState: "stock_unavailable",
      catalogPayment: { provider: "wompi", sessionId: "s1" },
    },
    problem: PAID_ONLINE,
  },
  { record: { localFirst: { pendingSync: true, status: "synced" }, shipping: { envios99 } }, problem: "" },
])("$record waits with «$problem»", ({ record, problem }) => {
  expect(findCancellationProblem(new OrderRow("order", { id: "o", ...record }).entry)).toBe(problem);
});
