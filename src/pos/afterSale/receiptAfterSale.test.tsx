import { act } from "react";
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { printReceipt } from "../../sales/receipts/paper/printReceipt";
import { normalizeReceiptPrintSettings } from "../../sales/receipts/paper/printSettings";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { clearedCart, createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { ReceiptPrompt } from "./ReceiptPrompt";
import { showReceiptAfterCommit } from "./receiptAfterSale";

vi.mock("../../sales/receipts/paper/printReceipt", () => ({ printReceipt: vi.fn() }));
const show = prepareTestPage();

/** A counter that sells a coffee, and the messages that its cashier got. */
function openCounter(storeSettings: object) {
  const print = vi.mocked(printReceipt).mockReset().mockResolvedValue({ opened: true, native: false });
  const sale = createPosSaleStore();
  const messages: string[] = [];
  const shell = createTestShell({
    settings: { receiptPrintSettings: normalizeReceiptPrintSettings(storeSettings) },
    actions: { showNotification: (text) => void messages.push(text) },
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <ReceiptPrompt />
    </PosSaleProvider>,
  );
  const sell = (orderNumber: string) =>
    act(async () => {
      sale.setState({ cart: [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }] });
      showReceiptAfterCommit({ sale, shell: createStore(() => shell) }, orderNumber);
      sale.setState(clearedCart);
    });
  return { print, messages, sell };
}

const coffeeReceipt = {
  storeName: "Café Alma",
  sections: [{ total: 9_000, items: [{ name: "Café", quantity: 2, lineTotal: 9_000 }] }],
};

test("the store's wish to print at once goes before its wish to be asked", async () => {
  const { print, sell } = openCounter({
    receiptAutoPrintEnabled: true,
    receiptAskBeforePrintEnabled: true,
    receiptPrinterLabel: "Caja",
  });
  await sell("V-1");
  const job = { orderNumber: "V-1", printerTarget: "Caja" };
  expect(print).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(job));
  expect(print.mock.calls[0]?.[0]).toMatchObject(coffeeReceipt);
  expect(print.mock.calls[0]?.[0].sections[0]?.title).toBe("Pedido #V-1");
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("whoever is asked prints the sale that was made, or nothing, and is asked again the next time", async () => {
  const { print, sell } = openCounter({ receiptAskBeforePrintEnabled: true });
  await sell("V-1");
  click(findButton("Ahora no"));
  expect(document.querySelector("[role=dialog]")).toBeNull();
  expect(print).not.toHaveBeenCalled();
  await sell("V-2");
  expect(document.body.textContent).toContain("Orden V-2");
  await act(async () => findButton("Imprimir").click());
  expect(print.mock.calls[0]?.[0]).toMatchObject({ ...coffeeReceipt, orderNumber: "V-2" });
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("a store that prints nothing isn't asked", async () => {
  const { print, sell } = openCounter({});
  await sell("V-1");
  expect(print).not.toHaveBeenCalled();
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("each sale's receipt prints in its turn, also after one that failed", async () => {
  const { print, messages, sell } = openCounter({ receiptAutoPrintEnabled: true });
  let fail: (error: Error) => void = () => {};
  print.mockImplementationOnce(() => new Promise((_resolve, reject) => (fail = reject)));
  await sell("V-1");
  await sell("V-2");
  expect(print).toHaveBeenCalledTimes(1);
  print.mockRejectedValueOnce(new Error("no paper"));
  await act(async () => fail(new Error("native-printer-plugin-unavailable")));
  expect(print).toHaveBeenLastCalledWith(expect.objectContaining({ orderNumber: "V-2" }));
  expect(messages).toEqual([
    "Actualiza la APK para habilitar la impresion nativa.",
    "La orden se guardo, pero no se pudo abrir la impresion.",
  ]);
});
