// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ReceiptPrompt } from "../afterSale/ReceiptPrompt";
import { describeRefusedArticles } from "../cart/refusedArticles";
import { QuickCustomerForm } from "../cart/saleCustomers/QuickCustomerForm";
import { CartPromptDialogs } from "../products/configurator/CartPromptDialogs";
import { createPosSaleStore, type PosSaleState, type ReceiptJob } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { CodeReader } from "./CodeReader";

const show = prepareTestPage();
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

const soap: InventoryProduct = { id: "soap", name: "Jabón", price: 3_000, stock: 3, barcode: "77020" };
const cheese: InventoryProduct = { id: "cheese", name: "Queso", price: 8_000, stock: 9, weightPricingEnabled: true };

/** As the browser does it: each key is heard first, and then stands in the field that has the focus, if one has. */
function scan(code: string): void {
  for (const key of [...code, "Enter"]) {
    const focused = document.activeElement ?? document.body;
    act(() => void focused.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })));
    if (key !== "Enter" && focused instanceof HTMLInputElement) insert(focused, key);
    vi.advanceTimersByTime(10);
  }
}

test("the next customer's first article ends the question about the last receipt, and no key charges it by itself", () => {
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory: [soap] } })}>
      <button type="button">Procesar</button>
      <CodeReader />
      <ReceiptPrompt />
    </PosSaleProvider>,
  );
  findButton("Procesar").focus();
  act(() => sale.setState({ isProcessing: true }));
  scan("77020");
  act(() => sale.setState({ pendingReceipt: { orderNumber: "QV-1" } as ReceiptJob }));
  expect(document.querySelector("[role=dialog]")).not.toBeNull();
  act(() => sale.setState({ isProcessing: false }));
  expect(document.querySelector("[role=dialog]")).toBeNull();
  expect(sale.getState()).toMatchObject({ cart: [{ name: "Jabón" }], pendingReceipt: null });
  expect(document.activeElement).toBe(document.body);
});

test("of two unknown codes in a row, the second is asked about after the first", () => {
  show(
    <PosSaleProvider sale={createPosSaleStore()} shell={createTestShell()}>
      <CodeReader />
    </PosSaleProvider>,
  );
  for (const code of ["90001", "90002"]) scan(code);
  for (const code of ["90001", "90002"]) {
    expect(find("[role=dialog]").textContent).toContain(code);
    click(findButton("Cancelar"));
  }
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("a code that was first read or typed in part isn't an article that is missing in the sale", () => {
  const sale = createPosSaleStore();
  const shell = { data: { activeInventory: [soap] }, settings: { canCreateInventoryFromScan: false } };
  show(
    <PosSaleProvider sale={sale} shell={createTestShell(shell)}>
      <CodeReader />
    </PosSaleProvider>,
  );
  for (const code of ["90001", "7020", "77020"]) scan(code);
  expect(describeRefusedArticles(sale.getState())).toBe("No entró: 90001.");
  scan("77020");
  expect(describeRefusedArticles(sale.getState())).toBe("No entró: 90001.");
});

test.each<{ where: string; state: Partial<PosSaleState>; field: string; typed: string; kept: object }>([
  {
    where: "a weight",
    state: { prompt: { kind: "weight", product: cheese, selection: null, cartKey: "", weightInput: "" } },
    field: "[role='dialog'] input",
    typed: "0,5",
    kept: { prompt: { weightInput: "0.5" } },
  },
  {
    where: "a new customer's document",
    state: { quickCustomerOpen: true },
    field: "[placeholder='Cédula']",
    typed: "1020",
    kept: { quickCustomer: { document: "1020" } },
  },
])("an article that is scanned while somebody types $where is sold, and changes nothing there", (form) => {
  const sale = createPosSaleStore(form.state);
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory: [soap, cheese] } })}>
      <CodeReader />
      {form.state.quickCustomerOpen && <QuickCustomerForm />}
      <CartPromptDialogs />
    </PosSaleProvider>,
  );
  const field = find<HTMLInputElement>(form.field);
  act(() => field.focus());
  insert(field, form.typed);
  vi.advanceTimersByTime(1_000);
  scan("77020");
  expect(sale.getState()).toMatchObject({ cart: [{ name: "Jabón" }], ...form.kept });
});
