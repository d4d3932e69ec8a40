import { expect, test, vi } from "vitest";
import { createPosSaleStore, emptyQuickCustomer } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { createQuickCustomer } from "./quickCustomer";

const luz = { id: "luz", name: "Luz Dary", document: "0", phone: "3097751036" };
const rosa = { id: "rosa", name: "Rosa", document: "51", phone: "3200000000" };

test.each([
  { typed: { document: "0", phone: "3111111111" }, chosen: "new" },
  { typed: { document: "1020", phone: "3097751036" }, chosen: "luz" },
  // Of one family: what he buys on credit isn't his mother's debt.
  { typed: { document: "1020", phone: "3200000000" }, chosen: "new" },
])("a customer typed as $typed is the $chosen one", async ({ typed, chosen }) => {
  const sale = createPosSaleStore({ quickCustomer: { ...emptyQuickCustomer, name: "Pedro", ...typed } });
  const onPersistCustomer = vi.fn(async () => ({ id: "new", name: "Pedro" }));
  await createQuickCustomer(
    sale,
    createTestShell({ data: { activeCustomers: [rosa, luz] }, actions: { onPersistCustomer } }),
  );
  expect(sale.getState().selectedCustomer?.id).toBe(chosen);
});
