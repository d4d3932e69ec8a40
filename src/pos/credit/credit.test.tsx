import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { QuickCustomerForm } from "../cart/saleCustomers/QuickCustomerForm";
import { selectPosPaymentMethod } from "../payment/selectPosPaymentMethod";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore, type PosSaleState, type PosStores } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { PosSaleProvider, usePosSale, usePosStores } from "../state/PosSaleProvider";
import { usePosEffects } from "../state/posEffects";
import { createTestShell } from "../testing/posShell";
import { CreditBox } from "./CreditBox";
import { toggleDownPayment } from "./downPayment";

const show = prepareTestPage();
const showNotification = vi.fn();
beforeEach(() => {
  showNotification.mockReset();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

const ana = { id: "ana", name: "Ana", document: "1020", phone: "300" };
const cake = { id: "cake", name: "Torta", price: 100_000, cost: 0, quantity: 1 };

function Cart({ onDraw }: { onDraw: (stores: PosStores) => void }) {
  usePosEffects();
  onDraw(usePosStores());
  const isCreatingCustomer = usePosSale(({ quickCustomerOpen }) => quickCustomerOpen);
  return (
    <>
      {isCreatingCustomer && <QuickCustomerForm />}
      <CreditBox />
      <SaleDialogs />
    </>
  );
}

function openCart(initial: Partial<PosSaleState> = {}, settings: Partial<PosSettings> = {}) {
  const sale = createPosSaleStore({ cart: [cake], selectedCustomer: ana, ...initial });
  const shell = createTestShell({ data: { activeCustomers: [ana] }, settings, actions: { showNotification } });
  const drawn: PosStores[] = [];
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <Cart onDraw={(stores) => drawn.push(stores)} />
    </PosSaleProvider>,
  );
  const [stores] = drawn;
  if (!stores) throw new Error("The cart wasn't drawn");
  return {
    read: sale.getState,
    change: (state: Partial<PosSaleState>) => act(() => sale.setState(state)),
    pay: (method: string) => act(() => selectPosPaymentMethod(stores, method)),
    toggleDownPayment: () => act(() => toggleDownPayment(stores)),
  };
}

function type(label: string, text: string): void {
  const labels = [...document.querySelectorAll("label")];
  const field = labels.find(({ textContent }) => textContent?.startsWith(label))?.querySelector("input");
  if (!field) throw new Error(`No field is called ${label}`);
  field.select();
  insert(field, text);
}

test("each instalment is its share of what is left, until somebody types another value", () => {
  const { pay, change, read } = openCart();
  pay("Fiado");
  expect(read().fiadoDetails.installmentValue).toBe("100000");
  type("# abonos", "3");
  expect(read().fiadoDetails.installmentValue).toBe("33334");
  type("Abono inicial", "40000");
  click(findButton("PagoEfectivo"));
  click(findButton("Tarjeta"));
  expect(read().fiadoDetails).toMatchObject({ downPaymentMethod: "Tarjeta", installmentValue: "20000" });
  type("Valor c/u", "25000");
  click(findButton("Aplicar fiado"));
  expect(read()).toMatchObject({ dialog: null, isCreditApplied: true });
  expect(document.body.textContent).toContain("3 abono(s) · $\u00a025.000 c/u");
  change({ cart: [{ ...cake, quantity: 2 }] });
  expect(read().fiadoDetails.installmentValue).toBe("53334");
});

test("the terms of earlier store credit aren't offered to be changed with its goods: nothing would keep them", () => {
  const editingLayaway = { id: "layaway-f1", transactionKind: "layaway" } as const;
  openCart({ editingLayaway, paymentMethod: "Fiado", isCreditApplied: true });
  expect(document.body.textContent).toContain("Se conservan sus abonos y fechas de cobro");
  expect(document.body.textContent).not.toContain("Configurar");
});

test("no number of instalments counts as one", () => {
  const { pay, read } = openCart();
  pay("Fiado");
  type("# abonos", "0");
  expect(read().fiadoDetails.installments).toBe("1");
  type("# abonos", "");
  type("Valor c/u", "");
  click(findButton("Aplicar fiado"));
  expect(read()).toMatchObject({
    isCreditApplied: true,
    fiadoDetails: { installments: "1", installmentValue: "100000" },
  });
});

test.each([
  { selectedCustomer: null, typed: {}, message: "El fiado requiere un cliente registrado." },
  { typed: { "Abono inicial": "100001" }, message: "El abono inicial no puede superar el total." },
  { typed: { "Valor c/u": "0" }, message: "Completa cantidad y valor de abonos." },
])("terms are refused: $message", ({ typed, message, ...initial }) => {
  const { pay, read } = openCart(initial);
  pay("Fiado");
  for (const [label, text] of Object.entries(typed)) type(label, text);
  click(findButton("Aplicar fiado"));
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(message, "error");
  expect(read()).toMatchObject({ dialog: "credit", isCreditApplied: false });
});

test("terms that leave nothing to pay back are taken: charging the sale refuses them", () => {
  // Of cents nobody sees anything.
  const { pay, read } = openCart({ cart: [{ ...cake, price: 99_999.6 }] });
  pay("Fiado");
  type("Abono inicial", "100000");
  click(findButton("Aplicar fiado"));
  expect(read()).toMatchObject({ dialog: null, isCreditApplied: true, fiadoDetails: { installmentValue: "0" } });
});

test("whoever leaves the terms open pays as before, and terms that were agreed on stand", () => {
  const { pay, change, read } = openCart({ paymentMethod: "Transferencia" });
  pay("Fiado");
  type("# abonos", "4");
  click(findButton("Cancelar"));
  expect(read()).toMatchObject({ dialog: null, paymentMethod: "Transferencia", fiadoDetails: { installments: "4" } });

  pay("Fiado");
  type("Valor c/u", "26000");
  click(findButton("Aplicar fiado"));
  change({ dialog: "credit" });
  type("# abonos", "2");
  click(findButton("Cerrar"));
  const agreed = { installments: "4", installmentValue: "26000" };
  expect(read()).toMatchObject({ dialog: null, paymentMethod: "Fiado", fiadoDetails: agreed });
});

test("a customer who is created for a credit comes back to its terms", async () => {
  const { pay, read } = openCart({ selectedCustomer: null });
  pay("Fiado");
  click(findButton("Crear cliente"));
  expect(read()).toMatchObject({ dialog: null, quickCustomerOpen: true, paymentMethod: "Fiado" });
  for (const [name, text] of Object.entries({ "Nombre completo": "Ana", Teléfono: "300", Cédula: "1020" })) {
    insert(find<HTMLInputElement>(`[aria-label="${name}"]`), text);
  }
  await act(async () => findButton("Guardar Cliente").click());
  expect(read()).toMatchObject({ dialog: "credit", selectedCustomer: ana, quickCustomerOpen: false });
});

test.each<{ sale: Partial<PosSaleState>; settings?: Partial<PosSettings>; message: string }>([
  { sale: { cart: [] }, message: "Agrega productos antes de crear un pedido con abono." },
  {
    sale: {},
    message:
      "Para productos normales usa la opcion de fiados. Si es un encargo, márcalo en Inventario como «Producto por encargo».",
  },
  {
    sale: {},
    settings: { customOrdersEnabled: false },
    message:
      "Para productos normales usa la opcion de fiados. Si es un encargo, activa primero «Por encargo» en Administración > Modulos.",
  },
  {
    sale: { cart: [{ ...cake, madeToOrder: true }], paymentMethod: "Fiado" },
    message: "Este flujo es para pedidos por encargo con abono. Para fiados usa la opcion Fiado.",
  },
])("nothing is paid in advance: $message", ({ sale, settings, message }) => {
  const { read, toggleDownPayment } = openCart(sale, settings);
  toggleDownPayment();
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(message, "error");
  expect(read().dialog).toBe(null);
});

test("an advance for what is made to order is at most its price, and can be taken back", () => {
  const { read, toggleDownPayment } = openCart({ cart: [{ ...cake, madeToOrder: true }] });
  toggleDownPayment();
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith("Ingresa el valor abonado por el cliente.", "error");
  type("Cuanto abono", "100001");
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith("El abono no puede superar el total del pedido.", "error");
  type("Cuanto abono", "30000");
  expect(document.body.textContent).toContain("Saldo estimado$\u00a070.000");
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith("Pedido con abono activado: $\u00a030.000.");
  expect(read()).toMatchObject({ dialog: null, downPaymentOrderDraft: "30.000" });

  toggleDownPayment();
  expect(showNotification).toHaveBeenLastCalledWith("Pedido con abono desactivado.");
  expect(read().downPaymentOrderDraft).toBe("");

  toggleDownPayment();
  type("Cuanto abono", "0");
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith("Pedido con abono activado: $\u00a00.");
  toggleDownPayment();
  expect(showNotification).toHaveBeenLastCalledWith("Pedido con abono desactivado.");
});

test("whoever takes an advance for what a carrier brings reads how its rest is paid at the door", () => {
  const work = { cart: [{ ...cake, madeToOrder: true }], hasShipping: true, dialog: "down-payment" as const };
  const { change } = openCart(work);
  expect(document.body.textContent).toContain("Escribe 0 si paga todo al recibir.");
  change({ shippingQuoteSnapshot: {} });
  expect(document.body.textContent).toContain("Elige antes «Contra entrega»");
  change({ paymentMethod: "Contra entrega" });
  expect(document.body.textContent).not.toContain("Elige antes");
});

test("an advance whose rest is paid at the door says where it went", () => {
  const work = { cart: [{ ...cake, madeToOrder: true }] };
  const { read, change, toggleDownPayment } = openCart({ ...work, paymentMethod: "Contra entrega" });
  toggleDownPayment();
  click(find('[aria-label^="Cuenta a la que llega"]'));
  click(findButton("Transferencia general"));
  type("Cuanto abono", "30000");
  click(findButton("Guardar"));
  const account = { downPaymentMethod: "Transferencia", financeWalletId: "transfer_general" };
  expect(read()).toMatchObject({ downPaymentOrderDraft: "30.000", paymentMethod: "Contra entrega", ...account });

  change({ paymentMethod: "Tarjeta", downPaymentOrderDraft: "" });
  toggleDownPayment();
  expect(document.body.textContent).not.toContain("Cuenta a la que llega el dinero");
});

test("whoever changes an advance after the shipping was quoted reads that its price has changed too", () => {
  const parcel = { hasShipping: true, shippingQuoteSnapshot: { quoteRequest: { AplicaContrapago: true } } };
  const { read, toggleDownPayment } = openCart({ cart: [{ ...cake, madeToOrder: true }], ...parcel });
  const advice = expect.stringMatching(/^Pedido con abono .*activado.*\. Cotiza de nuevo el envío/);
  const button = expect.objectContaining({ label: "Cotizar" });
  toggleDownPayment();
  type("Cuanto abono", "50000");
  click(findButton("Guardar"));
  const tooLittle = expect.stringContaining("el saldo tiene un valor inferior, por lo cual no se puede cobrar");
  expect(showNotification).toHaveBeenLastCalledWith(tooLittle, "warning", button);
  toggleDownPayment();
  toggleDownPayment();
  type("Cuanto abono", "30000");
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith(advice, "warning", button);
  toggleDownPayment();
  expect(showNotification).toHaveBeenLastCalledWith(advice, "warning", button);
  expect(read().downPaymentOrderDraft).toBe("");
});
