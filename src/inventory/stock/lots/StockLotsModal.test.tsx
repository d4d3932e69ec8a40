/*
 * Drives the whole stock dialog through its buttons and reads the resulting page text. One product
 * covers the earlier stock, a partly used lot and units under a code, while mocks stand for
 * saving, deleting and loading history. Promises that a test settles by hand make it possible to
 * look at the page in the middle of a request.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StockAuditEntry } from "../../../goods/stock/stockAudit";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { StockLotsModal } from "./StockLotsModal";

const show = prepareTestPage();

/** A product with two units from before lots existed, one partly used lot, and four units under a code. */
const pan: InventoryProduct = {
  id: "pan",
  name: "Pan",
  stock: 10,
  cost: 500,
  price: 800,
  barcodes: [{ code: "770", quantity: 4 }],
  stockLots: [
    { id: "a", quantity: 5, remaining: 3, cost: 500, price: 800, createdAt: "2026-01-05T15:00:00.000Z" },
    { id: "b", quantity: 5, remaining: 5, cost: 600, createdAt: "2026-02-05T15:00:00.000Z" },
  ],
};
/**
 * The mocks are shared by all tests and not reset here, so a check on calls depends on what ran
 * before; the history test therefore looks only at the last two.
 */
const onSave = vi.fn();
const onDelete = vi.fn();
const onClose = vi.fn();
const onLoadHistory = vi.fn();
const props = { product: pan, canEdit: true, onSave, onDelete, onClose, onLoadHistory };
/**
 * Also matches the items nested in a history entry; index 0 there is the outer item, whose text
 * includes its changes.
 */
const readCards = () => [...document.querySelectorAll("li")].map(({ textContent }) => textContent);

test("each intake says what is left of it and what it sells for; its cost is for those who may change it", () => {
  Element.prototype.scrollIntoView = vi.fn();
  show(<StockLotsModal {...props} canEdit={false} />);
  // The lots hold 3 + 5 = 8 of the 10 units, so the other 2 appear as earlier stock in first
  // place. That is why lot a is called "Ingreso 2", with 5 - 3 = 2 consumed.
  expect(readCards()).toEqual([
    expect.stringMatching(/^Stock anterior, sin ingreso detallado.*En consumoIngresadasSin registro.*Quedan2Venta/),
    expect.stringMatching(/^Ingreso 2.*PendienteIngresadas5Consumidas2Quedan3Venta por unidad\$.800$/),
    expect.stringMatching(/^Ingreso 3.*PendienteIngresadas5Consumidas0Quedan5Venta por unidadSin precio registrado$/),
  ]);
  expect(document.body.textContent).toContain("4 unidades están asociadas a códigos y 6 no tienen código.");
  show(<StockLotsModal {...props} />);
  // The space between the sign and the amount is a no-break space, which an ordinary one wouldn't
  // match.
  expect(readCards()[2]).toContain("Capital por unidad$\u00a0600");
});

test("a deletion that fails says why, and nothing can be closed while it runs", async () => {
  // Opening the question calls scrollIntoView, which simulated pages such as jsdom don't
  // implement.
  Element.prototype.scrollIntoView = vi.fn();
  let fail: (reason: Error) => void = () => {};
  // Keeping the reject function leaves the deletion running until the test ends it, so the locked
  // state can be checked in between.
  onDelete.mockReturnValue(new Promise((_, reject) => (fail = reject)));
  show(<StockLotsModal {...props} />);
  click(findButton("Eliminar ingreso 3"));
  expect(readCards()[2]).toContain("El stock total pasará de 10 a 5;");
  click(findButton("Eliminar ingreso"));
  click(findButton("Cerrar"));
  expect(onClose).not.toHaveBeenCalled();
  expect([findButton("Historial"), findButton("Editar ingreso 2")].map(({ disabled }) => disabled)).toEqual([
    true,
    true,
  ]);
  await act(async () => fail(new Error("Ya se está guardando un cambio de stock.")));
  expect(find('[role="alert"]').textContent).toBe("Ya se está guardando un cambio de stock.");
  click(findButton("Cerrar"));
  expect(onClose).toHaveBeenCalled();
});

test("the history comes in pages; one that failed is asked for again, and a late one is dropped", async () => {
  const write = (id: string, scope: string): StockAuditEntry => ({
    id,
    productId: "pan",
    createdAt: "",
    expiresAt: "",
    actor: "Ana",
    changes: [{ scope, field: "quantity", before: 1, after: 2 }],
  });
  // Keyed by the cursor that asks for the page: empty for the first one, "1" for the second, whose
  // own empty cursor says that nothing follows.
  const pages = new Map([
    ["", { entries: [write("1", "lot:b")], cursor: "1" }],
    ["1", { entries: [write("2", "lot:gone")], cursor: "" }],
  ]);
  let isOffline = false;
  onLoadHistory.mockImplementation(async (cursor: string) => {
    if (isOffline) throw new Error("Sin conexión.");
    return pages.get(cursor);
  });
  const press = (name: string) => act(async () => findButton(name).click());
  show(<StockLotsModal {...props} />);
  await press("Historial");
  expect(readCards()[0]).toContain("AnaFecha no registradaIngreso 3 · Cantidad ingresada:12");
  isOffline = true;
  await press("Ver más");
  expect(find('[role="alert"]').textContent).toBe("Sin conexión.");
  isOffline = false;
  await press("Reintentar");
  expect(document.body.textContent).toMatch(/Ingreso 3 ·.*gone ·/);
  // The failed request and its repetition ask for the same cursor, so a failure neither skips a
  // page nor starts again from the first.
  expect(onLoadHistory.mock.calls.slice(-2)).toEqual([["1"], ["1"]]);

  let answer: (page: unknown) => void = () => {};
  await press("Ver ingresos");
  // This answer is held back until the history has been closed and opened again with an empty
  // page. Its entry must then not appear, so the order of these steps is the point of the test.
  onLoadHistory.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await press("Historial");
  await press("Ver ingresos");
  onLoadHistory.mockResolvedValue({ entries: [], cursor: "" });
  await press("Historial");
  await act(async () => answer(pages.get("")));
  expect(document.body.textContent).toContain("Todavía no hay cambios registrados en este período.");
});
