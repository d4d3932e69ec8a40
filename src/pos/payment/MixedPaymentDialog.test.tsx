import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { PaymentSummary } from "./PaymentSummary";

const show = prepareTestPage();
beforeEach(() => vi.stubGlobal("matchMedia", () => ({ matches: false })));
const cart = [{ id: "cafe", name: "Café", price: 25_000, cost: 0, quantity: 2 }];
const [cash, card] = [
  { method: "Efectivo", baseAmount: "30000" },
  { method: "Tarjeta", baseAmount: "20000" },
];

function openDialog(initial: Partial<PosSaleState> = {}) {
  const showNotification = vi.fn();
  const sale = createPosSaleStore({ cart, dialog: "mixed-payment", ...initial });
  const settings = { cardSurchargeEnabled: true, cardSurchargePercent: 5 };
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ settings, actions: { showNotification } })}>
      <PaymentSummary />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  return { sale, showNotification };
}

function addShare(method: string, amount: string): void {
  click(findButton("Agregar"));
  click(findButton(method));
  insertAnew(`Valor en ${method.toLowerCase()}`, amount);
}

function insertAnew(name: string, amount: string): void {
  const field = find<HTMLInputElement>(`[aria-label="${name}"]`);
  field.select();
  insert(field, amount);
}

test("shares count once they make up the total and are saved", () => {
  const { sale, showNotification } = openDialog();
  addShare("Efectivo", "30000");
  expect(findButton("Guardar").disabled).toBe(true);
  addShare("Tarjeta", "30000");
  expect(document.body.textContent).toContain("Excede el total$\u00a010.000");
  insertAnew("Valor en tarjeta", "20000");
  expect(document.body.textContent).toContain("Total a cobrar$\u00a051.000");
  expect(sale.getState()).toMatchObject({ paymentMethod: "Efectivo", paymentBreakdown: [] });

  click(findButton("Guardar"));
  expect(sale.getState()).toMatchObject({ paymentMethod: "Mixto", paymentBreakdown: [cash, card], dialog: null });
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("Pago mixto configurado correctamente.");
});

test("a method that comes after an amount proposes the rest, which gives way to what is typed", () => {
  openDialog();
  addShare("Efectivo", "30000");
  click(findButton("Agregar"));
  click(findButton("Tarjeta"));
  const card = find<HTMLInputElement>('[aria-label="Valor en tarjeta"]');
  expect([card.value, findButton("Guardar").disabled]).toEqual(["20.000", false]);
});

test("a transfer's amount is typed as soon as its account is chosen", () => {
  openDialog();
  click(findButton("Agregar"));
  click(findButton("Transferencia"));
  click(find("ul button[aria-pressed]"));
  expect(document.activeElement).toBe(find('[aria-label="Valor en transferencia"]'));
});

test("cancelled, the sale is paid as before", () => {
  const { sale } = openDialog({ paymentMethod: "Mixto", paymentBreakdown: [cash, card] });
  click(findButton("Quitar Tarjeta"));
  click(findButton("Cancelar"));
  expect(sale.getState()).toMatchObject({ paymentMethod: "Mixto", paymentBreakdown: [cash, card], dialog: null });
});

test("a cart that changes no longer fits its shares", () => {
  const { sale } = openDialog({ paymentMethod: "Mixto", paymentBreakdown: [cash, card], dialog: null });
  const isWarned = () => document.body.textContent?.includes("Ajusta los valores antes de procesar.");
  expect(isWarned()).toBe(false);
  act(() => sale.setState({ cart: [...cart, { id: "pan", name: "Pan", price: 2_000, cost: 0, quantity: 1 }] }));
  expect(isWarned()).toBe(true);
  click(find("button"));
  expect(document.body.textContent).toContain("Falta asignar 2000.");
});
