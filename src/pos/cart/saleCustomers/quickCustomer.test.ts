import { expect, test, vi } from "vitest";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import { createPosSaleStore, emptyQuickCustomer } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { createQuickCustomer } from "./quickCustomer";

const luz = { id: "luz", name: "Luz Dary", document: "0", phone: "3097751036" };
const rosa = { id: "rosa", name: "Doña Rosa", document: "1", phone: "3200000000" };

test.each([
  { typed: { name: "Pedro", document: "0", phone: "3111111111" }, chosen: "new" },
  { typed: { name: "Luz", document: "1020", phone: "3097751036" }, chosen: "luz" },
  // Of one family: what he buys on credit isn't his mother's debt.
  { typed: { name: "Pedro", document: "1020", phone: "3200000000" }, chosen: "new" },
  { typed: { name: "Pedro", document: "1020", phone: "3097751036" }, asked: "teléfono es de Luz Dary", chosen: "new" },
  {
    typed: { name: "Doña Marta", document: "1", phone: "3111111111" },
    asked: "documento es de Doña Rosa",
    chosen: undefined,
    told: "Sin cédula, escribe 0.",
  },
])("a customer typed as $typed is the $chosen one", async ({ typed, asked, chosen, told }) => {
  const before = { quickCustomerOpen: true, quickCustomer: { ...emptyQuickCustomer, ...typed } };
  const sale = createPosSaleStore(before);
  const onPersistCustomer = vi.fn(async () => ({ id: "new", name: "Pedro" }));
  const setConfirmDialog = vi.fn<(question: ConfirmRequest) => void>();
  const showNotification = vi.fn();
  const actions = { onPersistCustomer, setConfirmDialog, showNotification };
  const shell = createTestShell({ data: { activeCustomers: [rosa, luz] }, actions });
  await createQuickCustomer(sale, shell);
  const question = setConfirmDialog.mock.lastCall?.[0];
  expect(question?.msg).toBe(asked && `Ese ${asked}. ¿Es la misma persona?`);
  await question?.cancelAction?.();
  expect(sale.getState().selectedCustomer?.id).toBe(chosen);
  if (told) {
    expect(sale.getState()).toMatchObject(before);
    expect(showNotification).toHaveBeenCalledWith(told, "error");
  }
  await question?.action?.();
  if (asked) expect(asked).toContain(sale.getState().selectedCustomer?.name);
});
