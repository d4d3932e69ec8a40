/*
 * Runs the quick sale form against an in-memory IndexedDB, which the first import installs as the
 * global one, and checks the notices, the stored sales and the outbox. The tests open the form
 * with their own settings and sale state, fill the fields by position, press the button and wait
 * for its notice. Each test has a store id of its own, by which sales and outbox are read, so
 * records of one test aren't counted in another.
 */
import "fake-indexeddb/auto";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { listLocalDbRecords } from "../../../local-first/localDatabase";
import * as localTransaction from "../../../local-first/localTransaction";
import { listOutboxOperations } from "../../../local-first/outbox";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import { click, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createPosSaleStore, type PosSaleState } from "../../sale/posSaleState";
import type { PosSettings } from "../../sale/posShell";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { QuickSaleForm } from "./QuickSaleForm";

const show = prepareTestPage();
let storeNumber = 0;
let activeStoreId = "";
beforeEach(() => {
  // Gives store-1, store-2 and so on. openForm and listSales read the variable when they are
  // called, so it has to be set before the test body runs.
  activeStoreId = `store-${++storeNumber}`;
});

function openForm(settings: Partial<PosSettings> = {}, state: Partial<PosSaleState> = {}) {
  // Keeps the texts in the order they were shown. The same array is returned to the test and grows
  // while the form works, which is what save polls.
  const notices: string[] = [];
  const sale = createPosSaleStore(state);
  const shell = createTestShell({
    settings: {
      activeStoreId,
      inventoryEnabled: false,
      cardSurchargeEnabled: true,
      cardSurchargePercent: 5,
      ...settings,
    },
    actions: { showNotification: (text) => notices.push(text) },
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <QuickSaleForm />
    </PosSaleProvider>,
  );
  return notices;
}

/** What was sold, for how much, with what profit. */
const getFields = () => [...document.querySelectorAll<HTMLInputElement>("input:not([role])")];
/**
 * Fills name, price and profit in the order of the page; inputs with a role are left out by
 * getFields. A text that isn't given counts as empty, so type("Arreglo", "20000") leaves no
 * profit.
 */
function type(...texts: string[]): void {
  getFields().forEach((field, index) => {
    insert(field, texts[index] ?? "");
  });
}

/** Presses the form's button and waits for what it says. */
async function save(notices: string[], buttonName = "Guardar movimiento"): Promise<string | undefined> {
  // Counted before the click, since the notice may come at any time after it. With one notice
  // already there, save waits until there are two, and returns the newest.
  const count = notices.length + 1;
  await act(async () => {
    findButton(buttonName).click();
    await expect.poll(() => notices).toHaveLength(count);
  });
  return notices.at(-1);
}

const listSales = () => listLocalDbRecords<SaleRecord>("sales", ({ storeId }) => storeId === activeStoreId);

test("a charge is a sale at the price that was typed, and leaves the cart on the device alone", async () => {
  const cart = [{ id: "coffee", name: "Café", price: 9_000, cost: 0, quantity: 1 }];
  // None of this may reach the charge: 10% off, shipping and the coffee belong to the cart, and
  // the expected sale has no discount, no shipping and a single line.
  const forCart = { cart, discountPercent: 10, hasShipping: true, customerSearch: "Luz" };
  const notices = openForm({ backdatedSaleDate: "2026-03-01" }, forCart);
  // The profit is higher than the price here. 20,000 less 25,000 would be a cost of -5,000, and
  // the expected cost is 0.
  type("corte de pelo", "20000", "25000");
  // openForm switches on a card surcharge of 5%, which would add 1,000 to 20,000. The total must
  // stay at the price that was typed.
  click(findButton("Tarjeta"));
  const notice = await save(notices);
  const [sale, ...others] = await listSales();
  expect(others).toEqual([]);
  expect(notice).toBe(`Movimiento ${sale?.orderNumber} guardado. Sincronizando...`);
  expect(sale).toMatchObject({
    id: expect.stringMatching(/^manual-sale-/),
    items: [{ name: "Corte De Pelo", price: 20_000, cost: 0, quantity: 1, manual: true }],
    subtotal: 20_000,
    total: 20_000,
    discountAmount: 0,
    cardSurchargeAmount: 0,
    manualMode: true,
    customerId: "anonymous",
    customerName: "General",
    paymentMethod: "Tarjeta",
    financeWalletId: "card",
    shipping: { enabled: false, amount: 0 },
    localFirst: { status: "pending", operation: "create" },
  });
  // Equal times show that the backdated day from the settings, 2026-03-01, wasn't applied to this
  // sale.
  expect(sale?.operationalDate).toBe(sale?.createdAt);
  expect(await listOutboxOperations({ storeId: activeStoreId })).toMatchObject([{ entityType: "sale" }]);
  expect(getFields().map(({ value }) => value)).toEqual(["", "", ""]);
});

test("the customer of a charge isn't the next one's", async () => {
  const notices = openForm({}, { selectedCustomer: { id: "luz", name: "Luz Marina", email: "luz@example.com" } });
  click(findButton("Contra entrega"));
  // The first round is saved for Luz and clears the selected customer, while the payment method
  // stays. The second round therefore asks for cash on delivery without a customer and is refused,
  // which leaves one sale.
  for (const name of ["Arreglo", "Costura"]) {
    type(name, "20000");
    await save(notices);
  }
  expect(notices.at(-1)).toBe("Contra entrega requiere un cliente registrado.");
  expect(await listSales()).toMatchObject([{ customerId: "luz", paymentMethod: "Contra entrega" }]);
});

test("the general customer has no door to pay at", async () => {
  // An id alone doesn't make a registered customer: this one has an id but bears the general name,
  // and the charge is refused before anything is stored.
  const notices = openForm({}, { selectedCustomer: { id: "g", name: "General" }, paymentMethod: "Contra entrega" });
  type("Arreglo", "20000");
  expect(await save(notices)).toBe("Contra entrega requiere un cliente registrado.");
  expect(await listSales()).toEqual([]);
});

test("without the cloud it stays on the device", async () => {
  const notices = openForm({ cloudSyncEnabled: false, restaurantMode: true });
  // Without a typed profit the whole price becomes the cost, so 500 is expected as cost below and
  // no profit is claimed.
  type("Descorche", "500");
  expect(await save(notices, "Registrar cobro")).toMatch(/^Cobro QV-\S+ guardado en este dispositivo$/);
  expect(await listSales()).toMatchObject([{ items: [{ cost: 500 }], localFirst: { status: "local_only" } }]);
  expect(await listOutboxOperations({ storeId: activeStoreId })).toEqual([]);
});

test("what failed stays typed, and is stored once however often it is tried", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const notices = openForm();
  // Nothing is typed yet, so this is refused by the check of name and price and never reaches the
  // database.
  expect(await save(notices)).toBe("Completa item y valor de venta");
  type("Fotocopias", "2000");
  // It was stored, but the answer was lost.
  const { writeLocalDb } = localTransaction;
  // Replaces one call only: it writes for real and then throws, so the form sees a failure
  // although the sale is there. The next try gets the real function again.
  vi.spyOn(localTransaction, "writeLocalDb").mockImplementationOnce(async (...write) => {
    await writeLocalDb(...write);
    throw new Error("too late");
  });
  expect(await save(notices)).toBe("No se pudo guardar el movimiento");
  // Nothing was changed since the failure, so the form sends the same attempt. The stored sale is
  // found by its id and reported as saved, and the list still holds one sale.
  expect(await save(notices)).toMatch(/^Movimiento/);
  expect(await listSales()).toHaveLength(1);
});
