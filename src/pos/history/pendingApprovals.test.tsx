/*
 * Checks how an approved discount request becomes the current sale, partly through the dialogs on
 * a rendered page and partly by calling the loader on bare stores. Each test builds its own sale
 * and shell, so only the constant product and request are shared. The cases cover what is taken
 * from the request, what survives from building it to loading it, and the two situations in which
 * no cart is loaded.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { buildDiscountRequest } from "../cart/discounts/sendDiscountRequest";
import { UNANSWERED_SALE_MESSAGE } from "../commit/inCloud/saleErrorMessages";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { loadApprovedDiscountRequest } from "./loadApprovedDiscountRequest";

const show = prepareTestPage();

/**
 * Costs 12 000 on the shelf but 11 000 in the request below, so the expected cart shows which of
 * the two prices was kept.
 */
const coffee = { id: "coffee", storeId: "store", name: "Café", price: 12_000, stock: 5 };
/**
 * Asks for 10 percent and is granted 0, which catches code that takes an approved 0 for a missing
 * answer and falls back on the wish. The empty `customerSnapshot` forces the customer to be looked
 * up by id.
 */
const request: DiscountRequest = {
  id: "r1",
  storeId: "store",
  status: "approved",
  cashierId: "luis",
  cashierName: "Luis",
  date: "2026-05-10",
  customerId: "marta",
  customerName: "Marta",
  customerPhone: "",
  customerDocument: "",
  customerSnapshot: null,
  cartItems: [{ id: "coffee", productId: "coffee", name: "Café", price: 11_000, cost: 0, quantity: 2 }],
  subtotal: 22_000,
  totalCOGS: 0,
  requestedDiscount: 10,
  approvedDiscount: 0,
  approvedBy: "Ana",
  shipping: {
    enabled: true,
    amount: 8_000,
    providerAmount: 8_000,
    extraProfitAmount: 0,
    productDiscountAmount: 0,
    city: "Cali",
  },
  orderNote: "Sin azúcar",
};

test("an approved request goes on as a sale, with the discount that was approved and not the one asked for", () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Starts with leftovers, another saved cart and 5 percent, which the loaded request has to
  // replace.
  const sale = createPosSaleStore({ dialog: "pending-approvals", loadedSavedCartId: "other", discountPercent: 5 });
  const marta = { id: "marta", name: "Marta", phone: "300" };
  const ofAnother = { ...request, id: "r2", cashierId: "sara" };
  const showNotification = vi.fn();
  const shell = createTestShell({
    data: { activeInventory: [coffee], activeCustomers: [marta], discountRequests: [request, ofAnother] },
    settings: { selectedProfile: { id: "luis", storeId: "store", name: "Luis", role: "sales" } },
    actions: { showNotification },
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SaleDialogs />
    </PosSaleProvider>,
  );
  expect(document.body.textContent).toContain("Aprobado (0%)");
  click(findButton("Cargar venta al carrito"));
  // The request has no `savedCartId`, so "other" gives way to an empty text. The shipping amount
  // is kept as text in the sale, so 8 000 is expected as "8000". The whole of `marta`, with her
  // phone, can only come from the active customers.
  expect(sale.getState()).toMatchObject({
    dialog: null,
    loadedDiscountRequestId: "r1",
    loadedSavedCartId: "",
    discountPercent: 0,
    selectedCustomer: marta,
    orderNote: "Sin azúcar",
    hasShipping: true,
    shippingAmount: "8000",
    cart: [{ productId: "coffee", price: 11_000, quantity: 2 }],
  });
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("Venta cargada en caja");
});

test("what the customer pays in advance, and how, is still agreed on when the discount is approved", () => {
  const shell = createTestShell({ data: { activeInventory: [coffee] } });
  const cart = [{ id: "coffee", name: "Café", price: 12_000, cost: 0, quantity: 2, madeToOrder: true }];
  // The draft is text, and has to come back as "9.000", character for character.
  const advance = { downPaymentOrderDraft: "9.000", downPaymentMethod: "Transferencia", financeWalletId: "nequi" };
  const agreed = { paymentMethod: "Contra entrega", ...advance };
  // The request is made by the real builder and not by hand, so the test fails if the builder and
  // the loader disagree on where the payment fields are kept.
  const asked = buildDiscountRequest(createPosSaleStore({ ...agreed, cart, discountPercent: 20 }).getState(), shell);
  const sale = createPosSaleStore();
  loadApprovedDiscountRequest({ sale, shell: createStore(() => shell) }, { ...asked, status: "approved" });
  expect(sale.getState()).toMatchObject({ ...agreed, discountPercent: 20 });
});

test("a sale that the cloud hasn't answered stays in the cart, to be sent again", () => {
  // `isUnanswered` is what has to hold the cart back here: a new cart would replace the identity
  // with which the sale is sent again.
  const identity = { mark: "m", orderNumber: "QV-1", startedAt: "1", isUnanswered: true };
  const sale = createPosSaleStore({ identity, discountPercent: 5 });
  const showNotification = vi.fn();
  const shell = createStore(() => createTestShell({ actions: { showNotification } }));
  loadApprovedDiscountRequest({ sale, shell }, request);
  expect(sale.getState()).toMatchObject({ identity, discountPercent: 5, loadedDiscountRequestId: "" });
  // Exactly one message, the error: the notice of a loaded sale comes at the end of the same step
  // that would fill the cart, so neither may have happened.
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(UNANSWERED_SALE_MESSAGE, "error");
});

test("without an inventory there is no cart for an approved request, which can only be discarded", () => {
  const selectedProfile = { id: "luis", storeId: "store", name: "Luis", role: "sales" } as const;
  const settings = { selectedProfile, inventoryEnabled: false };
  show(
    <PosSaleProvider
      sale={createPosSaleStore({ dialog: "pending-approvals" })}
      shell={createTestShell({ data: { discountRequests: [request] }, settings })}
    >
      <SaleDialogs />
    </PosSaleProvider>,
  );
  // `findButton` throws when there is no such button, so this call is a check in itself, and the
  // next line relies on the same behaviour.
  findButton("Descartar");
  expect(() => findButton("Cargar venta al carrito")).toThrow();
});
