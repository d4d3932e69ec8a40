/*
 * Presses the copy, send and print buttons of an open quotation and checks the notifications that
 * follow. The quote helper renders the dialogs around a sale that already has the quotation open,
 * waits for the wanted button, clicks it and returns the messages collected by the shell. Browser
 * features and the print function are replaced before quote runs, because drawing and pressing use
 * them straight away.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { printReceipt } from "../../sales/receipts/paper/printReceipt";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { stubCanvases } from "../testing/testCanvas";
import "./image/buildQuoteImage";
import "./QuotationDialog";

vi.mock("../../sales/receipts/paper/printReceipt", () => ({ printReceipt: vi.fn() }));
const picture = new Blob(["PNG"], { type: "image/png" });
const show = prepareTestPage();
// Runs ahead of a test's own setup, so a test that needs another outcome calls stubCanvases again,
// as the one without a picture does with null.
beforeEach(() => void stubCanvases(picture));

/** Quotes a coffee, presses a button, and returns what the person was told. */
async function quote(changes: Partial<PosSaleState>, button: string): Promise<string[]> {
  // Two coffees at 4_500 make the 9.000 that the expectations below look for.
  const cart = [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }];
  const messages: string[] = [];
  const shell = createTestShell({ actions: { showNotification: (text) => void messages.push(text) } });
  show(
    <PosSaleProvider sale={createPosSaleStore({ cart, dialog: "quotation", ...changes })} shell={shell}>
      <SaleDialogs />
    </PosSaleProvider>,
  );
  // The picture is drawn first.
  await vi.waitFor(async () => {
    // The copy button reads "Preparando" until the drawing settles, so looking for "Copiar" fails
    // and waitFor tries again. The empty act lets pending React updates through between attempts.
    await act(async () => {});
    findButton(button);
  });
  await act(async () => findButton(button).click());
  // The handlers finish asynchronously, possibly after act has returned. A press that tells
  // nothing times out here instead of returning an empty list.
  await expect.poll(() => messages).not.toEqual([]);
  return messages;
}

test("the quotation is copied as the picture that was drawn of it", async () => {
  const { written } = stubCanvases(picture);
  const copied: Record<string, Promise<Blob>>[] = [];
  vi.stubGlobal(
    "ClipboardItem",
    class {
      constructor(content: Record<string, Promise<Blob>>) {
        copied.push(content);
      }
    },
  );
  vi.stubGlobal("navigator", { clipboard: { write: async () => {} } });
  expect(await quote({}, "Copiar")).toEqual(["Imagen copiada al portapapeles"]);
  // The clipboard item holds a promise of the picture, hence the await; toBe then demands the very
  // blob that the canvas gave.
  expect(await copied[0]?.["image/png"]).toBe(picture);
  expect(written).toEqual(expect.arrayContaining(["Café Alma", "General", "2 x Café", "$\u00a09.000"]));
});

test("a device that copies no pictures gets the text that the customer is shown", async () => {
  const writeText = vi.fn(async (_text: string) => {});
  // Without ClipboardItem the picture can't be copied, which leads copyQuoteImage to its text
  // fallback.
  vi.stubGlobal("ClipboardItem", undefined);
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  expect(await quote({}, "Copiar")).toEqual([
    "Tu dispositivo no permite copiar imagen; copié la cotización como texto.",
  ]);
  expect(writeText.mock.calls[0]?.[0]).toContain("2 x Café - $\u00a09.000");
  // On the page, name and amount stand in separate elements, so textContent joins them without the
  // dash of the copied text.
  expect(document.body.textContent).toContain("2 x Café$\u00a09.000");
});

test("nobody is told that something was copied when there is no picture", async () => {
  stubCanvases(null);
  expect(await quote({}, "Copiar")).toEqual(["No se pudo copiar la cotizacion"]);
});

test.each([
  { name: "with a phone", phone: "300 123 4567", page: "https://wa.me/573001234567", says: "Chat del cliente abierto" },
  { name: "without one", phone: "0", page: undefined, says: "El cliente no tiene WhatsApp registrado." },
])("the chat of a customer $name", async ({ phone, page, says }) => {
  const open = vi.spyOn(window, "open").mockReturnValue({} as Window);
  expect(await quote({ selectedCustomer: { id: "ana", name: "Ana", phone } }, "Enviar")).toEqual([says]);
  // For the phone "0" the expected page is undefined: window.open was not called, so there is no
  // first call to read.
  expect(open.mock.calls[0]?.[0]).toBe(page);
});

test.each([
  { print: async () => ({ opened: true, native: false }), says: "Ventana de impresion abierta." },
  { print: () => Promise.reject(new Error("blocked")), says: "No se pudo abrir la impresion en este dispositivo." },
])("a printed quotation ends with «$says»", async ({ print, says }) => {
  vi.mocked(printReceipt).mockImplementationOnce(print);
  expect(await quote({}, "Imprimir")).toEqual([says]);
});
