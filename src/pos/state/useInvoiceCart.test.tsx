/*
 * Checks that the lines of a scanned invoice reach the cart once, and not during a charge. A small
 * component runs the hook against a real sale store, while a mocked onInvoiceCartTaken decides
 * whether the invoice is still there to be taken.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { PosSaleProvider } from "./PosSaleProvider";
import { useInvoiceCart } from "./useInvoiceCart";

const show = prepareTestPage();

function Counter() {
  useInvoiceCart();
  return null;
}

const lines = [{ id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 2, cartKey: "soap::::::::" }];
const invoiceCart = { documentNumber: "FE-1", lines };

// The invoice waits in the shell while isProcessing is set. Clearing the flag runs the hook's
// effect again, which then claims the invoice and adds its lines.
test("a scanned invoice comes into the cart after what is being charged", () => {
  const onInvoiceCartTaken = vi.fn(() => true);
  const shell = createTestShell({ data: { invoiceCart }, actions: { onInvoiceCartTaken } });
  const sale = createPosSaleStore({ isProcessing: true });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <Counter />
    </PosSaleProvider>,
  );
  expect(sale.getState().cart).toEqual([]);
  act(() => sale.setState({ isProcessing: false }));
  expect(sale.getState().cart).toMatchObject([{ quantity: 2 }]);
  expect(onInvoiceCartTaken).toHaveBeenCalledExactlyOnceWith(invoiceCart);
});

// The effect asks twice here. The first answer is true and adds 2 units; the second is false and
// must add nothing, or there would be 4.
test("it comes once, however often the sale screen looks for it", () => {
  const onInvoiceCartTaken = vi.fn().mockReturnValueOnce(true).mockReturnValue(false);
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { invoiceCart }, actions: { onInvoiceCartTaken } })}>
      <Counter />
    </PosSaleProvider>,
  );
  expect(onInvoiceCartTaken).toHaveBeenCalledTimes(2);
  expect(sale.getState().cart).toMatchObject([{ quantity: 2 }]);
});
