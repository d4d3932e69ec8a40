/*
 * Tests how settling a check ends: with a return to the board, with a question about the receipt
 * first, or with an error that leaves the check at the till. The payment call is mocked, while the
 * sale store is a real one, so the tests can answer the receipt question by changing its state.
 * Mocks are shared by all tests and reset before each.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import type { RestaurantCheckSettlement } from "./checkSettlement";
import { settleCheck } from "./settleCheck";

/**
 * Vitest moves vi.mock above the imports, so its factory would run before an ordinary constant is
 * set. Hoisting the mock function makes it exist by then.
 */
const record = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/backendClients", () => ({
  restaurantClient: { restaurantAccountRecordPayment: record },
}));

/**
 * A check of 50000 paid wholly in cash, with no tip and no cash typed. Tests spread it and replace
 * only what they are about, so it must stay unchanged.
 */
const settlement: RestaurantCheckSettlement = {
  nonce: "n1",
  orderId: "o1",
  orderNumber: "R-42",
  checkId: "a",
  checkLabel: "Ana",
  tableLabel: "Mesa 5",
  total: 50_000,
  cart: [
    {
      id: "s1",
      productId: "",
      name: "Ana · Mesa 5",
      price: 50_000,
      subtotal: 50_000,
      cost: 0,
      quantity: 1,
      restaurantOrderId: "o1",
      restaurantCheckId: "a",
    },
  ],
  paymentMethod: "Efectivo",
  posBreakdown: [{ method: "Efectivo", baseAmount: "50000" }],
  cashReceived: "",
  backendPayload: { checkId: "a", breakdown: [], tipAccepted: false, tipAmount: 0, settleViaPos: true },
};
const [onOpenOrders, showNotification] = [vi.fn(), vi.fn()];

/**
 * Builds fresh stores for each call, but the action mocks are the shared ones, so calls from two
 * tills in one test add up.
 */
function openTill(asksForReceipt: boolean) {
  // The printing settings are taken out and put back with one field replaced, which keeps the
  // other defaults.
  const { receiptPrintSettings, ...settings } = createTestShell().settings;
  const printing = { ...receiptPrintSettings, askBeforePrint: asksForReceipt };
  const shell = createTestShell({
    settings: { ...settings, isOnline: true, receiptPrintSettings: printing },
    actions: { onOpenOrders, showNotification },
  });
  return { sale: createPosSaleStore(), shell: createStore(() => shell) };
}

// Clearing drops the recorded calls that the counts below rely on. The successful answer is set
// again each time, since a test may have made the same mock reject.
beforeEach(() => {
  vi.clearAllMocks();
  record.mockResolvedValue({ saleCreated: true });
});

test("whoever has settled a check is back on the board, after the question about its receipt", async () => {
  await settleCheck(openTill(false), { ...settlement, cashReceived: "70000" });
  // 70000 received less 50000 due gives 20000. The escape is the non-breaking space that the money
  // format puts after the sign.
  expect(showNotification).toHaveBeenLastCalledWith(
    expect.stringMatching(/^Devuelta: \$\u00a020\.000\. Cuenta liquidada/),
  );
  expect(onOpenOrders).toHaveBeenCalledTimes(1);

  const stores = openTill(true);
  await settleCheck(stores, settlement);
  expect(stores.sale.getState().pendingReceipt?.orderNumber).toBe("R-42");
  // Still the one call from the first till: while the question is open, the board has to wait.
  expect(onOpenOrders).toHaveBeenCalledTimes(1);
  // Cleared twice on purpose. Zustand tells its listeners about both updates, yet the board may
  // open only once more, so the count goes from 1 to 2 and not to 3.
  stores.sale.setState({ pendingReceipt: null });
  stores.sale.setState({ pendingReceipt: null });
  expect(onOpenOrders).toHaveBeenCalledTimes(2);
});

test("the receipt tells the tip from what the guest has eaten", async () => {
  const stores = openTill(true);
  const backendPayload = { ...settlement.backendPayload, tipAccepted: true, tipAmount: 5_000 };
  await settleCheck(stores, { ...settlement, backendPayload });
  // The tip is split off the total: 50000 less 5000 leaves 45000 for the check's line, and the
  // section's total stays 50000.
  expect(stores.sale.getState().pendingReceipt?.sections).toMatchObject([
    {
      items: [
        { name: "Ana · Mesa 5", lineTotal: 45_000 },
        { name: "Propina", lineTotal: 5_000 },
      ],
      total: 50_000,
    },
  ]);
});

// The first failure has a message fit for the cashier, which is shown. The second carries an
// internal code, so its bare "INTERNAL" must give way to a text about the missing answer.
test.each([
  { failure: new Error("El pago supera lo que esta cuenta debe ahora."), told: "El pago supera" },
  { failure: Object.assign(new Error("INTERNAL"), { code: "functions/internal" }), told: "No llegó la respuesta." },
])("a check that isn't settled stays at the till: $told", async ({ failure, told }) => {
  record.mockRejectedValue(failure);
  await settleCheck(openTill(false), settlement);
  expect(showNotification).toHaveBeenCalledWith(expect.stringContaining(told), "error");
  // Opening the board would take the cashier away from a check that is still unpaid.
  expect(onOpenOrders).not.toHaveBeenCalled();
});
