/*
 * Checks the offer to pay in advance from asking for its price to putting it into the cart.
 * openSale builds a cash on delivery sale for which the offer is made, and the tests drive it
 * through the real stores with only the carriers' backend replaced. The tests read the outcome
 * through getAdvancePaymentQuote and buildQuotationSections, so they see what the dialog would
 * show and not the raw stored comparison.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { shippingCenterClient } from "../../core/backend/backendClients";
import type { CartLine } from "../../sales/records/cartLine";
import { getShippingOrigin } from "../../shipping/quotes/shippingOrigin";
import { rememberTransferAccount } from "../payment/transferAccountMemory";
import { createPosSaleStore } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { applyAdvancePaymentQuote, toggleAdvancePaymentComparison } from "./advancePayment";
import { getAdvancePaymentQuote } from "./advancePaymentState";
import { buildQuotationSections } from "./quotationSections";

vi.mock("../../core/backend/backendClients", () => ({ shippingCenterClient: { quote: vi.fn() } }));
const quote = vi.mocked(shippingCenterClient.quote);

const shirt: CartLine = { id: "shirt", name: "Camisa", price: 80_000, cost: 0, quantity: 1 };
/**
 * Provider, AplicaContrapago and a price above zero are all needed for the offer; without one of
 * them toggling would just clear the comparison. The declared 94_000 is the shirt's 80_000 plus
 * 14_000 of shipping, since here the shipping is collected too.
 */
const cashOnDelivery = {
  provider: "99envios",
  quoteId: "11",
  carrierName: "TCC",
  serviceName: "Normal",
  estimatedPrice: 14_000,
  baseDeclaredValue: 80_000,
  shippingChargeMode: "included_in_cod",
  quoteRequest: {
    AplicaContrapago: true,
    seguro99plus: true,
    destino: { nombre: "Pasto", codigo: "52001000", departamento: "Nariño" },
    valorDeclarado: 94_000,
    peso: 2,
    largo: 30,
    ancho: 20,
    alto: 10,
  },
};

function openSale(settings: Partial<PosSettings> = {}) {
  const shippingOrigin = getShippingOrigin({
    shippingOrigin: { address: "Calle 10 # 5-20", city: "Cali", code: "76001000" },
  });
  const showNotification = vi.fn();
  const shell = createTestShell({ settings: { shippingOrigin, ...settings }, actions: { showNotification } });
  const sale = createPosSaleStore({
    cart: [shirt],
    paymentMethod: "Contra entrega",
    hasShipping: true,
    shippingAmount: "14000",
    shippingQuoteSnapshot: cashOnDelivery,
    dialog: "quotation",
  });
  // Tests that need no more than the stores split off the helpers and pass on the rest, which has
  // the sale and shell that the functions under test expect.
  return {
    sale,
    shell: createStore(() => shell),
    showNotification,
    // Read anew at each call, because the result depends on the cart at that moment.
    getComparison: () => getAdvancePaymentQuote(sale.getState()),
    getTotals: () => buildQuotationSections(sale.getState(), shell).map(({ title, total }) => ({ title, total })),
  };
}

beforeEach(() => {
  // The cart's carrier is deliberately not the cheapest answer: 9_500 against 7_000. Picking by
  // price alone would fail the first test.
  quote.mockReset().mockResolvedValue({
    quotes: [
      { id: "20", carrierName: "Envia", serviceName: "Normal", estimatedPrice: 7_000 },
      { id: "21", carrierName: "TCC", serviceName: "Normal", estimatedPrice: 9_500 },
    ],
  });
});

test("the same parcel by the same carrier, paid in advance, stands beside the cart and can take its place", async () => {
  const { getTotals, getComparison, showNotification, ...stores } = openSale();
  expect(getTotals()).toEqual([{ title: "", total: 94_000 }]);

  // The request keeps the destination and the weight of the cart's quote, but declares just the
  // goods, 80_000, and turns off collecting.
  await toggleAdvancePaymentComparison(stores, true);
  expect(quote).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      mode: "real-backend",
      storeId: "store",
      ownerUid: "owner",
      orderId: "cart-preview",
      quoteRequest: expect.objectContaining({
        destino: cashOnDelivery.quoteRequest.destino,
        peso: 2,
        valorDeclarado: 80_000,
        shippingChargeMode: "deduct_from_cod",
        AplicaContrapago: false,
        seguro99plus: false,
      }),
    }),
  );
  // 80_000 plus 14_000 is 94_000 on delivery; 80_000 plus 9_500 is 89_500 in advance.
  expect(getTotals()).toEqual([
    { title: "Cotizacion para pago Contra Entrega", total: 94_000 },
    { title: "Cotizacion para pago adelantado", total: 89_500 },
  ]);

  // Has to come before the offer is applied, because choosing the transfer method there also picks
  // the account, and this is the one expected in financeWalletId.
  rememberTransferAccount("store", "nequi");
  applyAdvancePaymentQuote(stores);
  expect(stores.sale.getState()).toMatchObject({
    paymentMethod: "Transferencia",
    financeWalletId: "nequi",
    hasShipping: true,
    shippingAmount: "9500",
    shippingQuoteSnapshot: { quoteId: "21" },
    dialog: null,
  });
  // The sale is no longer cash on delivery, so the offer ends and a single untitled section
  // remains.
  expect(getTotals()).toEqual([{ title: "", total: 89_500 }]);
  expect(showNotification).toHaveBeenCalledWith("Carrito cambiado a cotizacion de pago adelantado.", "success");
});

test("a changed cart, or a switched off comparison, has none, also when the answer comes late", async () => {
  const { getComparison, ...stores } = openSale();
  // Not awaited on purpose: the loading state is set before the first wait, so it can be read
  // right after the call.
  const asked = toggleAdvancePaymentComparison(stores, true);
  expect(getComparison()?.loading).toBe(true);
  await toggleAdvancePaymentComparison(stores, false);
  // The late answer finds that its waiting state was replaced by null and is dropped.
  await asked;
  expect(getComparison()).toBeNull();

  await toggleAdvancePaymentComparison(stores, true);
  expect(getComparison()?.snapshot).toBeTruthy();
  // The stored comparison is still there, but its signature was made for one shirt and no longer
  // matches two.
  stores.sale.setState({ cart: [{ ...shirt, quantity: 2 }] });
  expect(getComparison()).toBeNull();
});

test.each([
  { name: "offline", settings: { isOnline: false }, errorMessage: "No pudimos conectar con 99Envios en este momento." },
  {
    name: "no warehouse",
    settings: { shippingOrigin: null },
    errorMessage: "Completa la direccion de bodega antes de cotizar.",
  },
  { name: "a failure", failure: new Error("Sin cobertura"), errorMessage: "Sin cobertura" },
  { name: "an unknown failure", failure: {}, errorMessage: "No se pudo cotizar el pago adelantado." },
])("says what went wrong: $name", async ({ settings, failure, errorMessage }) => {
  const { getComparison, ...stores } = openSale(settings);
  // Replaces the answer set before each test. The plain object is not an Error and has no message
  // to show, so the general text appears.
  if (failure) quote.mockRejectedValue(failure);
  await toggleAdvancePaymentComparison(stores, true);
  expect(getComparison()).toMatchObject({ loading: false, snapshot: null, errorMessage });
  // Being offline or lacking a warehouse is noticed before the carriers are asked, so those cases
  // make no call.
  expect(quote).toHaveBeenCalledTimes(failure ? 1 : 0);
});
