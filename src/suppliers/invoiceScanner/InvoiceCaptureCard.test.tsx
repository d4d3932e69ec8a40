/*
 * Tests the capture card through the page, with a fake reader whose promise stays open until the
 * test settles it. Before each test the card is shown anew with fresh mocks; a test then chooses a
 * file, starts the reading and ends it through `running`. This makes the states in between, such
 * as progress, cancelling and a second file, observable.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ReadingOptions } from "../invoiceReader/invoiceAnalyzer";
import { type InvoiceDraft, normalizeInvoiceDraft } from "../invoiceReader/invoiceDraft";
import { InvoiceCaptureCard } from "./InvoiceCaptureCard";

const show = prepareTestPage();
const onDraftReady = vi.fn();
const onError = vi.fn();
const invoice = new File(["<Invoice/>"], "factura.xml", { type: "application/xml" });
const draft = normalizeInvoiceDraft({ fingerprint: "abc" });

/** The current reading, which the test finishes. */
let running: ReadingOptions & { file: File; finish: (draft: InvoiceDraft) => void; fail: (failure: Error) => void };
const service = {
  // Each call replaces `running`, so after a second reading starts, `finish` settles that one and
  // no longer the first.
  analyze: (file: File, options: ReadingOptions = {}) =>
    new Promise<InvoiceDraft>((finish, fail) => {
      running = { ...options, file, finish, fail };
      // Rejects on abort as a cancelled reader would, so the cancel test also proves that this
      // rejection isn't reported as an error.
      options.signal?.addEventListener("abort", () => fail(new DOMException("Operación cancelada.", "AbortError")));
    }),
  dispose: vi.fn(),
};
/**
 * Defined once, outside the render, because a new function would make the card create another
 * reader and cancel the reading.
 */
const serviceFactory = () => service;

// The known fingerprint has spaces and capitals on purpose: the draft with "known" further down
// must still match it.
beforeEach(async () => {
  onDraftReady.mockReset();
  onError.mockReset();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  await act(async () =>
    show(
      <InvoiceCaptureCard
        onDraftReady={onDraftReady}
        onError={onError}
        serviceFactory={serviceFactory}
        existingFingerprints={[" KNOWN "]}
      />,
    ),
  );
});

function choose(file: File): void {
  const picker = find<HTMLInputElement>('[aria-label="Seleccionar factura"]');
  // A script can't fill a file input with a plain array, so the property is overridden on the
  // element. `configurable` allows it to be overridden again.
  Object.defineProperty(picker, "files", { value: [file], configurable: true });
  act(() => picker.dispatchEvent(new Event("change", { bubbles: true })));
}

const read = (file = invoice) => {
  choose(file);
  click(findButton("Leer y preparar revisión"));
};
/**
 * The async `act` also waits for the promise callbacks and the renders that follow from settling
 * the reading.
 */
const end = (finish: () => void) => act(async () => finish());
const page = () => document.body.textContent;

test("a chosen invoice is read, and its draft handed over", async () => {
  read();
  expect(page()).toContain("Preparando factura");
  act(() => running.onProgress?.({ label: "Leyendo página", current: 5, total: 3 }));
  // The reader reported 5 of 3, and the card caps the count at the total.
  expect(page()).toContain("Leyendo página · 3 de 3");
  await end(() => running.finish(draft));
  expect(onDraftReady).toHaveBeenCalledExactlyOnceWith(draft);
  expect(findButton("Borrador preparado").disabled).toBe(true);
});

test("who cancels a reading hears nothing more of it, and can begin again", async () => {
  read();
  await end(() => click(findButton("Cancelar lectura")));
  expect(onError).not.toHaveBeenCalled();
  expect(document.querySelector('[role="alert"]')).toBeNull();
  expect(page()).toContain("factura.xml");
  click(findButton("Leer y preparar revisión"));
  // This finishes the second reading. Exactly one call shows that the cancelled one delivered
  // nothing.
  await end(() => running.finish(draft));
  expect(onDraftReady).toHaveBeenCalledOnce();
});

test("a file that is dropped while another one is read is ignored", async () => {
  read();
  // A plain Event has no `dataTransfer`, so the dropped files are attached by hand.
  const drop = Object.assign(new Event("drop", { bubbles: true, cancelable: true }), {
    dataTransfer: { files: [new File(["2"], "otra.pdf")] },
  });
  act(() => find(".border-dashed").dispatchEvent(drop));
  // Without this, the browser would open the file in place of the application.
  expect(drop.defaultPrevented).toBe(true);
  expect(page()).not.toContain("otra.pdf");
  await end(() => running.finish(draft));
  expect(onDraftReady).toHaveBeenCalledOnce();
});

// An invoice that was read but is already known takes the same path as a failure: an alert, one
// call of `onError` and no draft. An error with an empty message falls back to a general sentence.
test.each([
  ["a known invoice", () => running.finish({ ...draft, fingerprint: "known" }), "Esta factura ya fue escaneada."],
  ["a failure", () => running.fail(new Error("El PDF está dañado.")), "El PDF está dañado."],
  ["a failure without words", () => running.fail(new Error()), "No fue posible leer la factura."],
])("%s is said, and the card stays usable", async (_, finish, message) => {
  read();
  await end(finish);
  expect(find('[role="alert"]').textContent).toContain(message);
  expect(onError).toHaveBeenCalledOnce();
  expect(onDraftReady).not.toHaveBeenCalled();
  expect(findButton("Leer y preparar revisión").disabled).toBe(false);
});

// The refusal comes on choosing, before any reading, and the file isn't kept, so the read button
// stays disabled.
test("an empty file isn't taken", () => {
  choose(new File([], "vacia.pdf"));
  expect(find('[role="alert"]').textContent).toBe("El archivo está vacío.");
  expect(findButton("Leer y preparar revisión").disabled).toBe(true);
  expect(onError).toHaveBeenCalledOnce();
});
