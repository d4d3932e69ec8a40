import { expect, test, vi } from "vitest";
import { createPosSaleStore, emptyQuickCustomer } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { createQuickCustomer } from "./quickCustomer";

const luz = { id: "luz", name: "Luz Dary", document: "0", phone: "3097751036" };

test.each([
  { typed: { document: "0", phone: "3111111111" }, chosen: "new" },
  { typed: { document: "1020", phone: "3097751036" }, chosen: "luz" },
])("a customer typed as $typed is the $chosen one", async ({ typed, chosen }) => {
  const sale = createPosSaleStore({ quickCustomer: { ...emptyQuickCustomer, name: "Pedro", ...typed } });
  const onPersistCustomer = vi.fn(async () => ({ id: "new", name: "Pedro" }));
  await createQuickCustomer(
    sale,
    createTestShell({ data: { activeCustomers: [luz] }, actions: { onPersistCustomer } }),
  );
  expect(sale.getState().selectedCustomer?.id).toBe(chosen);
});
