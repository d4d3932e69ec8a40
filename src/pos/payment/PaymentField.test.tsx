import { act } from "react";
import { expect, test } from "vitest";
import { createStore } from "zustand";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { processSale } from "../commit/processSale";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { PaymentField } from "./PaymentField";
import { getPaymentRouting } from "./paymentRouting";

const show = prepareTestPage();

function press(key: string): void {
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
  act(() => void document.activeElement?.dispatchEvent(event));
}

test("the method is chosen with the arrow keys, and whoever is done stands at its button again", () => {
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <PaymentField />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  const field = findButton("PagoEfectivo");
  field.focus();
  click(field);
  press("ArrowUp");
  expect(document.activeElement?.textContent).toBe("Fiado");
  press("Escape");
  expect(document.activeElement).toBe(field);
  expect(document.querySelector('[role="menu"]')).toBe(null);

  click(field);
  for (const key of Array<string>(4).fill("ArrowDown")) press(key);
  click(document.activeElement as HTMLElement);
  expect(sale.getState().dialog).toBe("mixed-payment");
  press("Escape");
  expect(document.activeElement).toBe(field);
});

test("right after a start, a transfer goes to the account that took those before, which the finances don't tell yet", () => {
  const nequi = { id: "nequi", type: "payment_wallet", name: "Nequi" };
  const sale = createPosSaleStore({ paymentMethod: "Transferencia", financeWalletId: "nequi" });
  const accounts = [
    { storeFinances: [nequi], areFinancesKnown: true },
    { storeFinances: [], areFinancesKnown: false },
    { storeFinances: [], areFinancesKnown: true },
  ].map((data) => {
    const shell = createTestShell({ data });
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <PaymentField />
      </PosSaleProvider>,
    );
    return getPaymentRouting(sale.getState(), shell)?.financeWalletName;
  });
  expect(accounts).toEqual(["Nequi", "Nequi", "Transferencia general"]);
});

test("what a restaurant's guest pays at the door is booked once somebody says what they have paid with", async () => {
  const soup = { id: "soup", name: "Sopa", price: 12_000, cost: 0, quantity: 1 };
  const sale = createPosSaleStore({ cart: [soup], paymentMethod: "Contra entrega" });
  const shell = createTestShell({ settings: { restaurantMode: true } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <PaymentField />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  findButton("Pago al recibir");
  await act(() => processSale({ sale, shell: createStore(() => shell) }));
  expect(sale.getState()).toMatchObject({ cart: [soup], dialog: "guest-payment" });
  click(findButton("Transferencia"));
  expect(sale.getState()).toMatchObject({ cart: [soup], dialog: null, paymentMethod: "Transferencia" });
});

test.each([
  { transactionKind: "sale", isFixed: false },
  { transactionKind: "order", isFixed: true },
] as const)("the method of a changed $transactionKind is fixed: $isFixed", ({ transactionKind, isFixed }) => {
  const sale = createPosSaleStore({ paymentMethod: "Contra entrega", editingLayaway: { transactionKind, id: "o1" } });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <PaymentField />
    </PosSaleProvider>,
  );
  expect(findButton("PagoContra entrega").disabled).toBe(isFixed);
});
