// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { click, find, findButton, prepareTestPage, scan } from "../../ui/controls/testing/testPage";
import type { InventoryMovementReportModalProps } from "./InventoryMovementReportModal";

const show = prepareTestPage();

/**
 * Dated now, so that it falls into the period that the dialog starts with, from the first of the
 * month until today. The success message further down therefore counts one movement.
 */
const sale = {
  id: "s1",
  orderNumber: "V-1",
  date: new Date().toISOString(),
  items: [{ productId: "pan", quantity: 1 }],
};

/**
 * Shows the dialog with one product and one sale, unless `change` replaces some of the props. It
 * returns the props so that a test can examine their mocks.
 */
async function openReport(change: Partial<InventoryMovementReportModalProps> = {}) {
  // jsdom has no matchMedia. The stub is in place before the import, so that a module asking for
  // it while loading finds it as well.
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  const { InventoryMovementReportModal } = await import("./InventoryMovementReportModal");
  const props = {
    isOpen: true,
    onClose: vi.fn(),
    storeName: "La Esquina",
    restaurantMode: false,
    showNotification: vi.fn(),
    products: [{ id: "pan", name: "Pan", stock: 3 }],
    inventory: [{ id: "pan", name: "Pan", stock: 3 }],
    onLoadRecords: async () => ({ sales: [sale], orders: [], purchases: [] }),
    // With `isWhole` true, the remark about other devices stays out of the success message, which
    // the Android test compares word for word.
    onLoadAdjustments: async () => ({ adjustments: [], isWhole: true }),
    ...change,
  };
  show(<InventoryMovementReportModal {...props} />);
  return props;
}

const generate = () => click(findButton("Generar PDF"));

test.each([
  {
    what: "the device has only some of the sales",
    change: { onLoadRecords: () => Promise.reject(new Error("sales-incomplete")) },
    told: /no tiene todas las ventas/,
  },
  {
    what: "nothing has moved",
    change: { onLoadRecords: async () => ({ sales: [], orders: [], purchases: [] }) },
    told: "No hay movimientos registrados para los filtros seleccionados.",
  },
  {
    what: "the corrections can't be read",
    change: { onLoadAdjustments: () => Promise.reject(new Error("broken")) },
    told: "No se pudo generar el informe de movimientos.",
  },
])("where $what, it says so and stays open", async ({ change, told }) => {
  // The case with the unreadable corrections logs its error on purpose; the mock keeps that out of
  // the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { showNotification, onClose } = await openReport(change);
  generate();
  // A pattern has to become a matcher, because toHaveBeenCalledWith would compare a bare RegExp
  // with the text by equality and fail.
  const message = typeof told === "string" ? told : expect.stringMatching(told);
  await act(() => vi.waitFor(() => expect(showNotification).toHaveBeenCalledWith(message, "error")));
  // During a run the button says "Generando PDF". Once the old label is back, the dialog is no
  // longer busy and can be tried again.
  await act(() => vi.waitFor(() => findButton("Generar PDF")));
  expect(onClose).not.toHaveBeenCalled();
});

test("without a product it asks for some, and marks all however few the search shows", async () => {
  const products = ["Pan", "Queso", "Café"].map((name) => ({ id: name, name }));
  const { showNotification } = await openReport({ products });
  click(findButton("Productos: Todos los productos"));
  click(findButton("Escoger productosPermite seleccionar uno o varios productos."));
  generate();
  // No waiting is needed, since the refusal comes before anything is loaded. It also opens the
  // picker, which the steps below use.
  expect(showNotification).toHaveBeenCalledWith("Selecciona al menos un producto.", "error");
  // A reader's code is looked for like a word.
  scan("7701");
  expect(find<HTMLInputElement>("[type=search]").value).toBe("7701");
  expect(document.body.textContent).toContain("No se encontraron productos.");
  // The search finds nothing at this point, so the three selected products can only come from the
  // whole list.
  click(findButton("Marcar todos"));
  click(findButton("Listo"));
  expect(document.body.textContent).toContain("3 productos seleccionados");
});

test("the Android shell hands the file on", async () => {
  const shell = openAndroidShell({ QuorviFileSaver: { shareBase64File: { shared: true } } });
  const { showNotification, onClose } = await openReport();
  generate();
  await act(() => vi.waitFor(() => expect(onClose).toHaveBeenCalled()));
  expect(showNotification).toHaveBeenCalledWith("Informe generado con 1 movimiento.", "success");
  const file = shell.calls.find(({ method }) => method === "shareBase64File")?.options;
  expect(file).toMatchObject({ mimeType: "application/pdf", dialogTitle: "Abrir o compartir informe" });
  // A PDF begins with %PDF, so the decoded start shows that a real file was handed over, whatever
  // its layout.
  expect(atob((file as { base64Content: string }).base64Content)).toMatch(/^%PDF/);
});

test("an Android shell that takes no files leaves the report undone, and the person knows", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Nothing here answers a request to share or save a file. Whichever step fails, the error ends
  // in the catch of generateInventoryMovementReport, which notifies the person and returns false,
  // and so the dialog stays open.
  openAndroidShell();
  const { showNotification, onClose } = await openReport();
  generate();
  const message = "No se pudo generar el informe de movimientos.";
  await act(() => vi.waitFor(() => expect(showNotification).toHaveBeenCalledWith(message, "error")));
  expect(onClose).not.toHaveBeenCalled();
});
