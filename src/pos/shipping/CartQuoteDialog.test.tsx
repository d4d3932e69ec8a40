/*
 * Tests the quote dialog of the cart with the carriers' answer replaced by one fixed offer. The
 * first two groups check what the dialog says about free shipping and about a missing warehouse
 * address. The last one goes the whole way from quoting to adding the shipping, and compares the
 * amount announced to the buyer with the total of the settled cart.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { formatMoney } from "../../core/rules/money";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";
import { settleSale } from "../sale/saleRules";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { addQuotedShippingToCart } from "./addQuotedShippingToCart";
import CartQuoteDialog from "./CartQuoteDialog";
import { quoteCartShipping } from "./cartQuote";
import { updateCartQuoteForm } from "./updateCartQuoteForm";

const offer = { id: "tcc", carrierName: "TCC", serviceName: "Normal", estimatedPrice: 23_563 };
// Vitest lifts this call above the imports. That works although the offer is a constant further
// down the module, because the offer is read only when carriers are asked, not when the mock is
// set up.
vi.mock("../../shipping/quotes/askCarriers", () => ({
  askCarriers: async () => ({ realRequest: true, dryRun: false, quotes: [offer] }),
}));

const show = prepareTestPage();

test.each([
  { isFree: false, says: "Sumar valor de envío" },
  { isFree: true, says: "Envío gratis para el cliente" },
])("nobody is told to collect a shipping that is free: $isFree", async ({ isFree, says }) => {
  const cart = [{ id: "blender", name: "Licuadora", price: 95_000, cost: 0, quantity: 1 }];
  const sale = createPosSaleStore({ cart, cartFreeShippingEnabled: isFree, dialog: "shipping-quote" });
  await act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={createTestShell({ settings: { envios99Enabled: true } })}>
        <CartQuoteDialog />
      </PosSaleProvider>,
    ),
  );
  // The notice about cash on delivery opens two frames after mounting. Without this wait the free
  // case would pass even if the notice were about to appear.
  await act(waitTwoFrames);
  expect(document.body.textContent).toContain(says);
  expect(document.body.textContent?.includes("Aviso contra entrega")).toBe(!isFree);
});

// The edit action decides between the two cases: with it the user may complete the address and
// gets a button, without it the text sends them to an administrator.
test.each([
  { who: "an administrator", edit: () => {}, button: "Completar", says: "Quorvi necesita el origen guardado" },
  { who: "a cashier", edit: undefined, says: "Solicita a un administrador completar la Direccion de Bodega." },
])("without the warehouse's address, $who reads what to do about it", async ({ edit, button, says }) => {
  const sale = createPosSaleStore({ cartFreeShippingEnabled: true, dialog: "shipping-quote" });
  const shell = createTestShell({ settings: { envios99Enabled: true }, actions: { onEditShippingOrigin: edit } });
  await act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <CartQuoteDialog />
      </PosSaleProvider>,
    ),
  );
  await act(waitTwoFrames);
  expect(document.body.textContent).toContain(says);
  const buttons = [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  // Comparing the whole list also proves that the administrator sees exactly one such button and
  // the cashier none.
  expect(buttons.filter((text) => text === "Completar")).toEqual(button ? [button] : []);
  expect(document.body.textContent).not.toContain("Direccion completa bodega");
});

const UNPAID = "Se mantiene el total acordado. La diferencia del envío la asume el comercio.";
const pays = (total: number) => `El comprador pagará ${formatMoney(total)} al recibir: productos y envío.`;
// The goods cost 165,900 and the offer 23,563. Declaring the goods alone gives 165,900 + 23,563 =
// 189,463. Declaring 250,000 is already more than that sum, so 250,000 stays the total. With free
// shipping the buyer pays just the 165,900.
test.each([
  { what: "pays the shipping", isFree: false, declared: "165900", total: 189_463, says: pays(189_463) },
  { what: "pays what was declared", isFree: false, declared: "250000", total: 250_000, says: pays(250_000) },
  { what: "pays the goods alone", isFree: true, declared: "165900", total: 165_900, says: UNPAID },
])(
  "a buyer who $what at the door costs the cart as much as the quote says",
  async ({ isFree, declared, total, says }) => {
    const selectedCustomer = { id: "marta", name: "Marta", city: "Pasto", cityCode: "52001000" };
    const shippingOrigin = { address: "Calle 10 # 5-20", city: "Cali", code: "76001000" };
    const cart = [{ id: "blender", name: "Licuadora", price: 165_900, cost: 0, quantity: 1 }];
    const paid = { paymentMethod: "Contra entrega", cartFreeShippingEnabled: isFree };
    const sale = createPosSaleStore({ cart, selectedCustomer, dialog: "shipping-quote", ...paid });
    const shell = createTestShell({ settings: { envios99Enabled: true, isEnvios99Connected: true, shippingOrigin } });
    // The functions under test take the shell as a store, while the provider takes the plain
    // object. Both share the same sale store, so what the functions change shows up in the dialog.
    const stores = { sale, shell: createStore(() => shell) };
    // Mounting comes first, because the dialog's layout effect begins the quote that the next
    // steps fill in.
    await act(async () =>
      show(
        <PosSaleProvider sale={sale} shell={shell}>
          <CartQuoteDialog />
        </PosSaleProvider>,
      ),
    );
    act(() => updateCartQuoteForm(stores, "valorDeclarado", declared));
    await act(() => quoteCartShipping(stores));
    expect(document.body.textContent).toContain(says);
    // The state before the shipping is added, which the settling rules need to see what has
    // changed. It has to be taken before the next line.
    const before = sale.getState();
    await act(() => addQuotedShippingToCart(stores));
    expect(getPosTotals(settleSale(sale.getState(), before, shell), shell).cartTotal).toBe(total);
  },
);
