/*
 * Tests the confirmation of a buyer's transfer against real sale stores and a test shell, with the
 * backend replaced. The first test runs the whole confirmation and looks at what is left in the
 * cart. The table then checks when askToConfirmTransfer asks first and when it confirms at once.
 * In both, the order has to be loaded into the cart before the cart is changed, because changes
 * are judged against the lines as loaded.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { askToConfirmTransfer, confirmCatalogTransfer } from "./confirmCatalogTransfer";
import { loadCatalogOrderIntoCart } from "./loadCatalogOrder";

// The answer holds no order, so the confirmation takes the path without a sold record: the till is
// cleared, but no record is passed on and no guide offered.
vi.mock("../../core/backend/backendClients", () => ({ catalogClient: { confirmTransfer: async () => ({}) } }));
vi.mock("../../core/backend/writeNow", () => ({ transactNow: async () => {} }));

/**
 * The total is two soaps at 9.000 plus 8.000 for shipping, which makes 26.000, the amount that the
 * question must name.
 */
const order = {
  id: "o1",
  source: "catalog_payment_transfer",
  paymentStatus: "awaiting_manual_transfer",
  catalogPayment: { sessionId: "t1" },
  total: 26_000,
  shipping: { enabled: true, amount: 8_000 },
  note: "Es un regalo",
  items: [{ productId: "soap", name: "Jabón", quantity: 2, price: 9_000 }],
};

const salt = { id: "salt", productId: "salt", name: "Sal", price: 2_000, cost: 0, quantity: 1 };

test("a buyer's goods leave the cart once their transfer has come, and what was added to them stays", async () => {
  const stores = { sale: createPosSaleStore(), shell: createStore(() => createTestShell({})) };
  loadCatalogOrderIntoCart(stores, order);
  // Added after loading, so the salt isn't among the lines that came with the order.
  stores.sale.setState(({ cart }) => ({ cart: [...cart, salt] }));
  await confirmCatalogTransfer(stores, order);
  expect(stores.sale.getState()).toMatchObject({ cart: [salt], loadedCatalogOrderId: "", selectedCustomer: null });
});

interface Confirmation {
  what: string;
  /**
   * Applied to the sale after the order was loaded; left out where the cart stays as it came.
   */
  change?: (sale: PosSaleState) => Partial<PosSaleState>;
  /** What the list shows of the order beside what its buyer has sent. */
  corrected?: object;
  isAsked: boolean;
}

test.each<Confirmation>([
  { what: "nothing was changed", isAsked: false },
  { what: "something was added", change: ({ cart }) => ({ cart: [...cart, salt] }), isAsked: false },
  { what: "it lies in the list alone", change: () => ({ loadedCatalogOrderId: "", cart: [] }), isAsked: false },
  {
    what: "a unit was taken off",
    // One unit is less than the two that were loaded, so the line no longer counts as kept.
    change: ({ cart }) => ({ cart: cart.map((line) => ({ ...line, quantity: 1 })) }),
    isAsked: true,
  },
  {
    what: "a price was lowered",
    // The line keeps its quantity, so the price alone has to raise the question.
    change: ({ cart }) => ({ cart: cart.map((line) => ({ ...line, price: 1 })) }),
    isAsked: true,
  },
  { what: "a discount was given", change: () => ({ discountPercent: 10 }), isAsked: true },
  { what: "it is fetched", change: () => ({ hasShipping: false }), isAsked: true },
  { what: "a note was written", change: () => ({ orderNote: "Sin tarjeta" }), isAsked: true },
  { what: "the buyer's address was corrected", corrected: { localCustomerEditOnly: true }, isAsked: true },
])("who confirms a transfer is told that the original order is charged: $isAsked where $what", (given) => {
  const questions: ConfirmRequest[] = [];
  // Collects the questions instead of showing them, so the test can read their text and answer
  // them itself.
  const actions = { setConfirmDialog: (question: ConfirmRequest) => questions.push(question) };
  const stores = { sale: createPosSaleStore(), shell: createStore(() => createTestShell({ actions })) };
  loadCatalogOrderIntoCart(stores, order);
  if (given.change) stores.sale.setState(given.change);
  const confirm = vi.fn();
  // The correction is put only on the row handed over here, since it is read from the order and
  // not from the cart.
  askToConfirmTransfer(stores, { ...order, ...given.corrected }, confirm);
  expect(confirm).toHaveBeenCalledTimes(given.isAsked ? 0 : 1);
  expect(questions.map(({ msg }) => msg)).toEqual(
    given.isAsked ? ["Se cobra el pedido original, $\u00a026.000. Cámbialo después en Pedidos."] : [],
  );
  // Answers the question where there is one. Either way confirm has then run exactly once: a
  // question held it back until now, and without one this line does nothing.
  questions[0]?.action?.();
  expect(confirm).toHaveBeenCalledTimes(1);
});
