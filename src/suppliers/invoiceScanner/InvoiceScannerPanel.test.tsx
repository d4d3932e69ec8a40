/*
 * Tests the whole scanner panel with a replaced invoice reader and a backend that knows a single
 * method. A photo is chosen and read as a person would do it, after which the tests change one
 * prop at a time: the network, the store or the profile. They check which actions remain and when
 * a draft is dropped.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import InvoiceScannerPanel from "./InvoiceScannerPanel";
import type { InvoiceScannerPanelProps } from "./scannerPanel";
import { createTestDraft, createTestScannerShell } from "./testing/openTestScanner";

// Every photo is read as the same invoice, with a low confidence.
vi.mock("../invoiceReader/invoiceReader", () => ({
  createInvoiceAnalyzer: () => ({ analyze: async () => createTestDraft(), dispose() {} }),
}));

const show = prepareTestPage();
/**
 * The cast hides that only this method exists, so a test that leads to another backend call has to
 * add it here.
 */
const backendClient = {
  listProductMatchKnowledge: async () => ({}),
} as unknown as InvoiceScannerPanelProps["backendClient"];
const shell = createTestScannerShell({ backendClient });
const page = () => document.body.textContent;

beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Scrolling is replaced with a function that does nothing, so components can call it in the test
  // page.
  Element.prototype.scrollIntoView = () => {};
});

async function readPhoto(): Promise<void> {
  const picker = find<HTMLInputElement>('[aria-label="Seleccionar factura"]');
  const photo = new File(["photo"], "factura.jpg", { type: "image/jpeg" });
  Object.defineProperty(picker, "files", { value: [photo], configurable: true });
  act(() => picker.dispatchEvent(new Event("change", { bubbles: true })));
  // The async `act` lets the reading and the renders after it finish before the test goes on.
  await act(async () => findButton("Leer y preparar revisión").click());
}

test("a photo that was read poorly can be read anew in the cloud, until somebody corrects it", async () => {
  await act(async () => show(<InvoiceScannerPanel {...shell} />));
  await readPhoto();
  findButton("Mejorar con Cloud Vision");
  // A single added character, "Arroz" to "Arroz!", counts as a correction. The cloud offer then
  // disappears, and the typed text stays.
  insert(find('[aria-label="Producto 1"]'), "!");
  expect(page()).not.toContain("Mejorar con Cloud Vision");
  expect(find<HTMLInputElement>('[aria-label="Producto 1"]').value).toBe("Arroz!");
});

test("another store begins anew, and without a network an invoice is looked through and no more", async () => {
  await act(async () => show(<InvoiceScannerPanel {...shell} />));
  await readPhoto();
  // Rendered in place with only `isOnline` changed, so the draft that was read is still there to
  // look through.
  show(<InvoiceScannerPanel {...shell} isOnline={false} />);
  expect(page()).toContain("Puedes revisar sin conexion.");
  expect(findButton("Conectate para continuar").disabled).toBe(true);
  expect(findButton("Mejorar con Cloud Vision").disabled).toBe(true);
  // Another store id discards the draft, and the panel is back at choosing a file.
  await act(async () => show(<InvoiceScannerPanel {...shell} activeStoreId="s2" />));
  expect(page()).not.toContain("Revisión obligatoria");
  findButton("Elegir archivo");
});

test.each([
  [["orders"], "Permiso del escaner requerido"],
  [["invoice_scanner_use"], "Elegir archivo"],
  [["invoice_scanner_manage"], "Historial de originales"],
])("a profile with %s finds: %s", async (permissions, shown) => {
  // The role is the same in each case, so what differs on the page comes from the permissions.
  const actorProfile: TeamProfile = { id: "p", storeId: "s1", name: "P", role: "sales", permissions };
  await act(async () => show(<InvoiceScannerPanel {...shell} actorProfile={actorProfile} />));
  expect(page()).toContain(shown);
  // Also checks the absence: the history of originals must be missing for the two profiles that
  // lack the manage permission.
  expect(page()?.includes("Historial de originales")).toBe(permissions.includes("invoice_scanner_manage"));
});
