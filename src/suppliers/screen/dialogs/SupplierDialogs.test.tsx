import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import {
  click,
  find,
  findButton,
  insert,
  listFaults,
  prepareTestPage,
  scan,
  type TextField,
} from "../../../ui/controls/testing/testPage";
import { normalizeSupplierPurchase } from "../../purchases";
import { normalizeSupplier } from "../../supplierRecord";
import { createTestSuppliers } from "../../testing/suppliersPanel";
import type { SuppliersPanel } from "../suppliersPanel";
import SupplierDialogs from "./SupplierDialogs";

vi.mock("../../../ui/useIsWideScreen", () => ({
  useIsWideScreen: () => false,
  useIsRoomyScreen: () => false,
}));

const show = prepareTestPage();
beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Long lists draw nothing unless their elements have a size.
  for (const side of ["clientWidth", "clientHeight"] as const) {
    vi.spyOn(HTMLElement.prototype, side, "get").mockReturnValue(400);
  }
});

const findFields = (label: string) =>
  [...document.querySelectorAll("label")]
    .filter(({ textContent }) => textContent?.startsWith(label))
    .map((field) => field.querySelector("input, textarea") as TextField);
const findField = (label: string) => findFields(label)[0] as TextField;
const type = (field: TextField, text: string) => {
  act(() => field.select());
  insert(field, text);
};
const press = (name: string) => act(async () => findButton(name).click());
const openPicker = async (picker: string) => {
  await vi.waitFor(async () => {
    // The choices are listed while the page is idle.
    await act(() => new Promise((resolve) => setTimeout(resolve)));
    click(findButton(picker));
    find("li[aria-posinset]");
  });
  return [...document.querySelectorAll("li[aria-posinset]")];
};
const choose = async (picker: string, item: string) => {
  const rows = await openPicker(picker);
  click(rows.find(({ textContent }) => textContent?.includes(item))?.querySelector("button") ?? find(item));
};
const readTitles = () => [...document.querySelectorAll("[role=dialog] h2")].map(({ textContent }) => textContent);

const ownDrawer = { shiftId: "turn", name: "Luz", isOwn: true, cash: 300_000 };
const fromDrawer = { walletId: "cash", shiftId: "turn" };
const debt = { id: "d1", supplierId: "sol", supplierNameSnapshot: "El Sol", balance: 300_000, status: "open" };

test.each([
  { what: "what the store has", typed: "300000", available: 300_000, paid: 300_000 },
  { what: "what nobody can tell", typed: "300000", available: undefined, paid: 300_000 },
])("a payment of $what is made at once", async ({ typed, available, paid }) => {
  const data = { payables: [debt], drawers: [ownDrawer] };
  const { panel, actions } = createTestSuppliers({ data, windows: { paymentOf: debt } });
  actions.readAvailableFunds.mockResolvedValue(available);
  show(<SupplierDialogs panel={panel} />);
  type(findField("Monto a pagar"), typed);
  await press("Registrar pago");
  expect(actions.onPayPayable).toHaveBeenCalledExactlyOnceWith("d1", { amount: paid, notes: "", ...fromDrawer });
  expect(panel.show).toHaveBeenCalledWith({ paymentOf: null });
});

const readQuestion = () => find('[data-quorvi-modal-backdrop]:last-child [role="dialog"]').textContent;

const payOut = (amount: number) => {
  const paidOut = { id: "chicken", reason: "Pollo", amount, date: new Date().toISOString() };
  return [{ shiftId: "chicken", name: "Pollo", isOwn: false, paidOut }];
};

test("what a payment leaves over goes on to the supplier's next debt, and then to none", async () => {
  const next = { ...debt, id: "d2", balance: 30_000, dueDate: "2026-05-01" };
  const ofOthers = { ...debt, id: "d3", supplierId: "luz" };
  const data = { payables: [debt, ofOthers, next], drawers: payOut(350_000) };
  const { panel, actions } = createTestSuppliers({ data, windows: { paymentOf: debt } });
  show(<SupplierDialogs panel={panel} />);
  type(findField("Monto a pagar"), "350000");
  type(findField("Nota"), "Nequi");
  await press("Registrar pago");
  expect(readQuestion()).toMatch(/Con los \$\s50\.000 restantes se abre la siguiente deuda/);
  expect(readQuestion()).not.toContain("Disponible");
  await press("Registrar de todos modos");
  expect([readTitles(), findField("Monto a pagar").value]).toEqual([["Pagar deuda a proveedor"], "50.000"]);
  panel.openPayables = [ofOthers, next];
  panel.shell.data.drawers = payOut(50_000);
  await press("Registrar pago");
  expect(readQuestion()).toMatch(/Los \$\s20\.000 restantes no quedan registrados\./);
  await press("Registrar de todos modos");
  expect(actions.onPayPayable.mock.calls).toEqual([
    ["d1", { amount: 300_000, notes: "Nequi", walletId: "cash", shiftId: "chicken" }],
    ["d2", { amount: 30_000, notes: "Nequi", walletId: "cash", shiftId: "chicken" }],
  ]);
  expect(panel.show).toHaveBeenCalledExactlyOnceWith({ paymentOf: null });
});

test.each([
  { available: 299_000, warning: /^Confirmar pagoDisponible insuficiente/ },
  // Enough for the debt, which is all that leaves.
  { available: 400_000, warning: /^Confirmar pagoEl Sol/ },
])(
  "a payment beyond the debt is asked about with $available at hand, and waits for the answer",
  async ({ available, warning }) => {
    const { panel, actions } = createTestSuppliers({ data: { payables: [debt] }, windows: { paymentOf: debt } });
    actions.readAvailableFunds.mockResolvedValue(available);
    show(<SupplierDialogs panel={panel} />);
    type(findField("Monto a pagar"), "500000");
    type(findField("Nota"), "Transferencia");
    await press("Registrar pago");
    expect(readQuestion()).toMatch(warning);
    expect(readQuestion()).toMatch(
      /Escribiste \$\s500\.000; Quorvi registrará como máximo el saldo pendiente de \$\s300\.000\./,
    );
    await press("Volver y ajustar");
    expect([readTitles(), findField("Monto a pagar").value, findField("Nota").value]).toEqual([
      ["Pagar deuda a proveedor"],
      "500.000",
      "Transferencia",
    ]);
    await press("Registrar pago");
    await press("Registrar de todos modos");
    expect(actions.onPayPayable).toHaveBeenCalledExactlyOnceWith("d1", {
      amount: 300_000,
      notes: "Transferencia",
      walletId: "cash",
      shiftId: "",
    });
  },
);

const bought = normalizeSupplierPurchase({
  id: "p1",
  supplierNameSnapshot: "El Sol",
  createdAt: "2026-03-05T15:00:00.000Z",
  items: [{ productId: "rice", productName: "Arroz", quantity: 10, unitCost: 1_000 }],
});
const expense = { id: "e1", supplierPurchaseId: "p1", profileId: "luz", amount: 10_000 };

test("whoever takes a purchase back reads before what goes, and afterwards why it didn't", async () => {
  const { panel, actions } = createTestSuppliers({
    data: { purchases: [bought] },
    windows: { cancellationOf: bought },
  });
  actions.findPurchaseExpense.mockReturnValue(expense);
  const refusal = Object.assign(new Error("Ya no están."), { code: "functions/failed-precondition" });
  actions.onCancelPurchase.mockRejectedValueOnce(refusal).mockRejectedValueOnce(new Error("internal"));
  show(<SupplierDialogs panel={panel} />);
  expect(document.body.textContent).toMatch(/Sale del inventarioArroz10Gasto que se borra\$\s10\.000/);
  await press("Anular compra");
  await press("Anular compra");
  expect(actions.showNotification.mock.calls).toEqual([
    ["Ya no están.", "error"],
    [expect.stringContaining("No se pudo anular la compra."), "error"],
  ]);
  expect(panel.show).not.toHaveBeenCalled();
  await press("Anular compra");
  expect(panel.show).toHaveBeenCalledExactlyOnceWith({ cancellationOf: null });
});

test.each<[string, Partial<SuppliersPanel["shell"]["data"]>, object, RegExp]>([
  [
    "it was begun to be paid",
    { payables: [{ ...debt, purchaseId: "p1", balance: 1, amount: 2 }] },
    {},
    /ya bajó con un pago o una nota crédito/,
  ],
  ["another person paid it", {}, { profileId: "ana" }, /quien lleva las finanzas/],
  ["it is on its way", { purchases: [{ ...bought, localFirst: { pendingSync: true } }] }, {}, /enviando a la nube/],
])("a purchase can't be taken back, and the window says why: %s", (_, data, change, said) => {
  const { panel, actions } = createTestSuppliers({
    data: { purchases: [bought], ...data },
    windows: { cancellationOf: bought },
  });
  actions.findPurchaseExpense.mockReturnValue({ ...expense, ...change });
  show(<SupplierDialogs panel={panel} />);
  expect(find("[role=alert]").textContent).toMatch(said);
  expect(findButton("Anular compra").disabled).toBe(true);
});

const rice = { id: "rice", name: "Arroz", cost: 1_000, stock: 3 };
const shirt = {
  id: "shirt",
  name: "Camiseta",
  stock: 2,
  cost: 20_000,
  variants: [{ id: "red", name: "Roja", stock: 2 }],
};

test("what can't be saved is told in a sentence, and the form keeps what was typed", async () => {
  const { panel, actions } = createTestSuppliers({
    data: { inventory: [rice, shirt], drawers: [ownDrawer] },
    windows: { purchase: { supplierId: "sol" } },
  });
  actions.onCreatePurchase.mockRejectedValueOnce(new Error("supplier-invoice-file-invalid"));
  show(<SupplierDialogs panel={panel} />);
  await choose("Seleccionar producto", "Roja");
  await choose("Seleccionar producto: Camiseta (Roja)", "Arroz");
  type(findField("Cantidad"), "1,5");
  expect(document.body.textContent).toContain("Total de la compra$\u00a01.500");
  await press("Registrar entrada");
  expect(actions.showNotification).toHaveBeenCalledWith(expect.stringContaining("hasta 12 MB"), "error");
  expect(panel.show).not.toHaveBeenCalled();
  expect(findField("Cantidad").value).toBe("1,5");
  await press("Registrar entrada");
  const [first, second] = actions.onCreatePurchase.mock.calls.map(([purchase]) => purchase);
  expect(second).toEqual(first);
  const items = [{ productId: "rice", quantity: 1.5, unitCost: 1_000 }];
  expect(second).toMatchObject({ items, total: 1_500, ...fromDrawer });
  expect(panel.show).toHaveBeenCalledExactlyOnceWith({ purchase: null });
});

test.each([
  {
    what: "of what is counted is a thousand",
    bought: rice,
    fields: ["Cantidad", "Costo unitario"],
    total: "1.000.000",
  },
  {
    what: "of what is weighed is one, and its fields say one of what",
    bought: { ...rice, weightPricingEnabled: true, weightPricingUnit: "lb500" },
    fields: ["Cantidad (lb)", "Costo por lb"],
    total: "1.000",
  },
])("«1.000» $what", async ({ bought, fields: [quantity = "", cost = ""], total }) => {
  const { panel } = createTestSuppliers({
    data: { inventory: [bought] },
    windows: { purchase: { supplierId: "sol" } },
  });
  show(<SupplierDialogs panel={panel} />);
  await choose("Seleccionar producto", "Arroz");
  type(findField(quantity), "1.000");
  expect(findField(cost).value).toBe("1.000");
  expect(document.body.textContent).toContain(`Total de la compra$\u00a0${total}Tipo`);
});

test("a cost that leaves nothing is told while it is typed, by each size's own price", async () => {
  const sizes = [
    { id: "s", name: "S", stock: 1 },
    { id: "l", name: "L", stock: 1, hasDifferentCost: true, price: 40_000 },
  ];
  const { panel } = createTestSuppliers({
    data: { inventory: [{ ...shirt, price: 30_000, variants: sizes }] },
    windows: { purchase: { supplierId: "sol" } },
  });
  show(<SupplierDialogs panel={panel} />);
  await choose("Seleccionar producto", "(S)");
  const readNotice = () => /Se vende a .*ganancia\./.exec(document.body.textContent)?.[0];
  expect(readNotice()).toBe(undefined);
  type(findField("Costo unitario"), "30.000");
  expect(readNotice()).toBe("Se vende a $\u00a030.000: no deja ganancia.");
  await choose("Seleccionar producto: Camiseta (S)", "(L)");
  expect(readNotice()).toBe(undefined);
});

test("a code reader chooses the product that came in, and says when none has the code", async () => {
  const inventory = [
    { ...rice, barcode: "7701" },
    { ...rice, id: "beans", name: "Fríjol" },
    { ...shirt, barcode: "7702" },
  ];
  const { panel } = createTestSuppliers({ data: { inventory }, windows: { purchase: { supplierId: "sol" } } });
  show(<SupplierDialogs panel={panel} />);
  await openPicker("Seleccionar producto");
  scan("7701");
  await openPicker("Seleccionar producto: Arroz");
  scan("7700");
  expect(document.body.textContent).toContain("No hay productos que coincidan con el filtro.");
});

const chooseAccount = (name: string) => {
  click(findButton("Cuenta de donde sale el dinero: Efectivo"));
  click(findButton(name));
};

test("a purchase is paid from the account that somebody chooses, and out of a drawer only if that is cash", async () => {
  const data = { inventory: [rice], drawers: [ownDrawer] };
  const { panel, actions } = createTestSuppliers({ data, windows: { purchase: { supplierId: "sol" } } });
  show(<SupplierDialogs panel={panel} />);
  await choose("Seleccionar producto", "Arroz");
  expect(document.body.textContent).toContain("De la caja de Luz");
  chooseAccount("Transferencia general");
  expect(document.body.textContent).not.toContain("De la caja de Luz");
  await press("Registrar entrada");
  expect(actions.onCreatePurchase.mock.lastCall?.[0]).toMatchObject({ walletId: "transfer_general", shiftId: "" });
  chooseCredit();
  expect(document.body.textContent).not.toContain("Cuenta de donde sale");
});

function chooseCredit(): void {
  const choices = [...document.querySelectorAll<HTMLElement>("[role=radio]")];
  click(choices.find(({ textContent }) => textContent === "A crédito") ?? document.body);
}

test.each([
  { restaurantMode: false, place: "Finanzas → Deudas: aquí la mercancía" },
  { restaurantMode: true, place: "Caja y resultados → Deudas y cuentas por cobrar: aquí los insumos" },
])("whoever owes for goods that are there already is led to $place", ({ restaurantMode, place }) => {
  const { panel } = createTestSuppliers({ restaurantMode, windows: { purchase: { supplierId: "sol" } } });
  show(<SupplierDialogs panel={panel} />);
  chooseCredit();
  expect(document.body.textContent).toContain(`Anota la deuda en ${place}`);
});

test("a credit note lowers a debt without any money, however little there is", async () => {
  const { panel, actions } = createTestSuppliers({
    data: { payables: [debt], drawers: [ownDrawer] },
    windows: { paymentOf: debt },
  });
  actions.readAvailableFunds.mockResolvedValue(0);
  show(<SupplierDialogs panel={panel} />);
  chooseAccount("Nota crédito (no sale dinero)");
  await press("Registrar pago");
  expect(actions.onPayPayable.mock.calls).toEqual([["d1", { amount: 300_000, notes: "", isCreditNote: true }]]);
});

test.each([
  { typed: "Granja Luz", saved: [[{ name: "Granja Luz" }]], supplierId: "luz" },
  { typed: " el sol ", saved: [], supplierId: "sol" },
])("a purchase goes on with a supplier who wasn't there yet: $typed", async ({ typed, saved, supplierId }) => {
  const { panel, actions } = createTestSuppliers({
    data: { inventory: [rice] },
    windows: { purchase: { supplierId: "" } },
  });
  actions.onSaveSupplier.mockResolvedValue(normalizeSupplier({ id: "luz", name: "Granja Luz" }));
  show(<SupplierDialogs panel={panel} />);
  await choose("Seleccionar producto", "Arroz");
  click(findButton("Crear proveedor"));
  type(findField("Nombre del proveedor"), typed);
  await press("Crear");
  await press("Registrar entrada");
  expect(actions.onSaveSupplier.mock.calls).toEqual(saved);
  expect(actions.onCreatePurchase.mock.calls[0]?.[0]).toMatchObject({ supplierId, items: [{ productId: "rice" }] });
});

test.each([
  { windows: { editor: "new" }, faults: ["Completa este dato."] },
  {
    windows: { purchase: { supplierId: "" } },
    faults: ["Elige una opción.", "Elige una opción.", "Completa este dato."],
  },
  { windows: { standaloneInvoice: true }, faults: ["Elige un archivo.", "Completa este dato."] },
] as const)("$windows isn't sent empty, and says at its fields what it lacks", async ({ windows, faults }) => {
  const { panel } = createTestSuppliers({ windows });
  show(<SupplierDialogs panel={panel} />);
  await act(async () => find("button[type=submit]").click());
  expect(listFaults()).toEqual(faults);
  expect(panel.show).not.toHaveBeenCalled();
});

test("where a period has no invoices, another one can be chosen", async () => {
  const { panel, actions } = createTestSuppliers({ windows: { invoicePeriod: true } });
  actions.onExportInvoices.mockResolvedValueOnce(false);
  show(<SupplierDialogs panel={panel} />);
  await press("Descargar ZIP");
  expect(panel.show).not.toHaveBeenCalled();
  await press("Descargar ZIP");
  expect(panel.show).toHaveBeenCalledExactlyOnceWith({ invoicePeriod: false });
});

const flours = {
  id: "flours",
  name: "Harinas",
  inventoryItemType: "component_group" as const,
  componentItems: [{ id: "wheat", name: "Trigo", stock: 9 }],
};

test("a restaurant's invoice has many rows, whose faults show once it was tried", async () => {
  const { panel, actions } = createTestSuppliers({
    data: { inventory: [rice, flours] },
    restaurantMode: true,
    windows: { purchase: { supplierId: "sol" } },
  });
  const readFaults = () =>
    [...document.querySelectorAll("fieldset span.text-bad")].map(({ textContent }) => textContent);
  show(<SupplierDialogs panel={panel} />);
  click(findButton("Quitar insumo 1"));
  click(findButton("Agregar insumo"));
  expect(readFaults()).toEqual([]);
  expect(document.body.textContent).not.toContain("no en bultos");
  await choose("Seleccionar insumo o preparación 1", "Trigo");
  expect(document.body.textContent).toContain("En unidades del inventario, no en bultos.");
  await press("Registrar compra");
  expect(readFaults()).toEqual([
    "Escribe un costo unitario válido en la fila 1.",
    "Selecciona el insumo de la fila 2.",
    "Escribe un costo unitario válido en la fila 2.",
  ]);
  const offered = await openPicker("Seleccionar insumo o preparación 2");
  expect(offered.map(({ textContent }) => textContent)).toEqual(["ArrozExistencia 3"]);
  click(findButton("Quitar insumo 2"));
  type(findField("Costo unitario"), "3200");
  expect(readFaults()).toEqual([]);
  await press("Registrar compra");
  const items = [{ productId: "flours", componentId: "wheat", quantity: 1, unitCost: 3_200 }];
  expect(actions.onCreatePurchase.mock.calls[0]?.[0]).toMatchObject({ supplierId: "sol", items, total: 3_200 });
});
