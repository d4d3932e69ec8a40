/*
 * Tests the review form by typing into its labelled fields and reading the findings, the button
 * states and what the callbacks receive. The base draft adds up, so a finding about amounts stems
 * from what a test typed. Together the tests cover which findings block confirming, how half-typed
 * numbers are kept, the limit on lines and when edits are discarded.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { type InvoiceDraft, normalizeInvoiceDraft } from "../invoiceReader/invoiceDraft";
import { InvoiceDraftReviewEditor } from "./InvoiceDraftReviewEditor";

const show = prepareTestPage();
const onChange = vi.fn();
const onConfirm = vi.fn();

/**
 * Consistent by itself: 2 × 10,000 = 20,000, which is also the subtotal and total of the draft
 * below.
 */
const line = { description: "Café", quantity: 2, unitPrice: 10_000, lineTotal: 20_000 };
const draft = normalizeInvoiceDraft({
  lines: [{ ...line, id: "1" }],
  totals: { subtotal: 20_000, total: 20_000 },
  originalFile: new File(["…"], "factura.pdf"),
});

beforeEach(() => {
  onChange.mockReset();
  onConfirm.mockReset();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

const showEditor = (shown: InvoiceDraft, props = {}) =>
  show(<InvoiceDraftReviewEditor draft={shown} onChange={onChange} onConfirm={onConfirm} {...props} />);
const field = (label: string) => find<HTMLInputElement>(`[aria-label="${label}"]`);
/**
 * Selecting first makes the new text replace the old one. An empty text therefore clears the
 * field.
 */
const retype = (label: string, text: string) => {
  field(label).select();
  insert(field(label), text);
};
const confirmButton = () => findButton("Confirmar borrador revisado");
/**
 * Takes the direct children of the status area, one text per finding, in the order shown.
 */
const findings = () => [...document.querySelectorAll('[role="status"] > *')].map(({ textContent }) => textContent);

test("what doesn't add up is said and keeps the invoice from being confirmed until it is corrected", () => {
  showEditor(draft);
  retype("Total línea 1", "30000");
  // 2 × 10,000 without a discount gives 20,000, against the 30,000 typed.
  const message =
    "La linea 1 no coincide: cantidad por costo menos descuento da 20000.00, pero el documento indica 30000.00.";
  // The missing number is listed too but doesn't block: the same draft, still without a number, is
  // confirmed further down.
  expect(findings()).toEqual([message, "No se detecto el numero de factura."]);
  expect(confirmButton().disabled).toBe(true);
  // A finding is also a button that moves the focus to the field at fault.
  click(findButton(message));
  expect(document.activeElement).toBe(field("Total línea 1"));

  // A line without a total can't contradict its own amounts.
  retype("Total línea 1", "");
  expect(onChange.mock.lastCall?.[0].lines[0].lineTotal).toBeNull();
  click(confirmButton());
  // The draft was given a file, but the confirmed one carries null in its place.
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ originalFile: null, lines: [expect.objectContaining({ lineTotal: null })] }),
    expect.objectContaining({ valid: true }),
  );
});

test("a credit note says what it is, what it moves, and that the debt stays", () => {
  const lowered = "Esta nota rebaja el precio: no sale mercancía. La deuda con el proveedor no cambia aquí: réstala en";
  const returned = "Esta nota devuelve mercancía al proveedor. La deuda con el proveedor no cambia aquí: réstala en";
  const note = { ...draft, documentType: "credit-note" } as const;
  showEditor(note);
  expect(document.body.textContent).toContain("Nota crédito");
  expect(document.body.textContent).toContain(returned);
  // The same note with only `lowersPrice` changed, so the other sentence depends on that flag
  // alone.
  showEditor({ ...note, lowersPrice: true });
  expect(document.body.textContent).toContain(lowered);
});

test("decimals can be typed, and an emptied discount stays empty", () => {
  showEditor(draft);
  retype("Cantidad 1", "2,");
  // "2," isn't a complete number yet. If the field were rewritten from the parsed value, the comma
  // would vanish before the decimals could be typed.
  expect(field("Cantidad 1").value).toBe("2,");
  // Inserted without selecting, so "2," becomes "2,5", which is reported as 2.5.
  insert(field("Cantidad 1"), "5");
  expect(onChange.mock.lastCall?.[0].lines[0].quantity).toBe(2.5);
  retype("Descuento 1", "");
  // The emptied field must not jump back to a 0.
  expect(field("Descuento 1").value).toBe("");
});

test("a line is added by hand up to the reader's limit", () => {
  // One line short of the limit, so a single addition reaches 100.
  const lines = Array.from({ length: 99 }, (_, index) => ({ ...line, id: `${index}` }));
  // The totals are emptied because 99 lines of 20,000 make 1,980,000, which would contradict the
  // draft's 20,000.
  showEditor(normalizeInvoiceDraft({ ...draft, lines, totals: {} }));
  click(findButton("Agregar producto"));
  expect(findings()).toContain("La linea 100 necesita una descripcion.");
  expect(field("Cantidad 100").value).toBe("1");
  expect(findButton("Agregar producto").disabled).toBe(true);
  expect(document.body.textContent).toContain("Limite de 100 lineas alcanzado.");
  // Removing the line without a description also removes the finding that blocked confirming.
  click(findButton("Eliminar línea 100"));
  expect(findButton("Agregar producto").disabled).toBe(false);
  expect(confirmButton().disabled).toBe(false);
});

test("edits last as long as the draft is the same, and another one replaces them", () => {
  showEditor(draft);
  retype("Producto 1", "Panela");
  // The same draft object with another prop: the form renders again but keeps what was typed.
  showEditor(draft, { confirmDisabled: true });
  expect(field("Producto 1").value).toBe("Panela");
  expect(confirmButton().disabled).toBe(true);
  // A copy with equal values counts as another draft, since the object's identity decides.
  showEditor({ ...draft });
  expect(field("Producto 1").value).toBe("Café");
});

test("a restaurant reads its own words", () => {
  showEditor(normalizeInvoiceDraft({}), { restaurantMode: true });
  expect(findings()).toContain(
    "No se detectaron ingredientes o preparaciones. Agregalos manualmente antes de continuar.",
  );
  click(findButton("Agregar ingrediente o preparación"));
  expect(field("Ingrediente o preparación 1").value).toBe("");
});
