import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { setAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../../core/rules/profiles";
import { readCustomerForm } from "../../../customers/customerEdit/customerForm";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { createPosSaleStore, type PosSaleState, type QuickCustomer } from "../../sale/posSaleState";
import type { PosSettings } from "../../sale/posShell";
import { createTestShell } from "../../testing/posShell";

const { session, cloud } = await openTestShop();
const { submitCustomerEdit } = await import("./customerEdit");
setAccountDataOwner(session.ownerUid);

const luz: TeamProfile = { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions: [] };
const ana: TeamProfile = { ...luz, id: "ana", name: "Ana", role: "master", isOwner: true };
const marta: CustomerRecord = {
  id: "marta",
  storeId: "store",
  name: "Marta Ruiz",
  phone: "3001234567",
  document: "1020",
  city: "Cali",
  createdByProfileId: "luz",
  createdAt: "2026-01-01T08:00:00.000Z",
};
const threeMinutesAgo = () => new Date(Date.now() - 3 * 60_000).toISOString();

let requestCount = 0;
beforeEach(() => void vi.restoreAllMocks());

async function edit(
  customer: CustomerRecord,
  typed: Partial<QuickCustomer>,
  settings: Partial<PosSettings> = {},
  state: Partial<PosSaleState> = {},
) {
  const told: string[] = [];
  const onPersistCustomer = vi.fn(async (saved: Partial<CustomerRecord>) => ({ ...saved, id: customer.id }));
  const shell = createTestShell({
    data: { activeCustomers: [customer] },
    settings: { selectedProfile: luz, ...settings },
    actions: { showNotification: (text) => void told.push(text), onPersistCustomer },
  });
  // After a reload the sale knows its customer by name.
  const sale = createPosSaleStore({ selectedCustomer: { id: customer.id, name: customer.name ?? "" }, ...state });
  const form = { ...readCustomerForm(customer, shell.settings.restaurantMode), ...typed };
  const isDone = await submitCustomerEdit(
    { sale, shell: createStore(() => shell) },
    { shown: customer, typed: form, requestId: `edit-${++requestCount}` },
  );
  return { isDone, told, saved: onPersistCustomer.mock.lastCall?.[0], selected: sale.getState().selectedCustomer };
}

const theirs = { id: "marta", storeId: "store" };

interface Correction {
  what: string;
  typed: Partial<QuickCustomer>;
  customer?: Partial<CustomerRecord>;
  settings?: Partial<PosSettings>;
  saved: Partial<CustomerRecord>;
}

test.each<Correction>([
  { what: "the city of an older customer", typed: { city: "cali norte" }, saved: { city: "Cali Norte" } },
  {
    what: "the name of one whom the same profile has just created",
    typed: { name: "marta rubio" },
    customer: { createdAt: threeMinutesAgo() },
    saved: { name: "Marta Rubio" },
  },
  {
    what: "everything, as an administrator",
    typed: { phone: "311 000 0000", email: " MARTA@correo.co" },
    settings: { selectedProfile: ana },
    saved: { phone: "3110000000", email: "marta@correo.co" },
  },
  {
    what: "a guest who takes their phone back",
    typed: { phone: "" },
    settings: { selectedProfile: ana, restaurantMode: true },
    saved: { phone: "0" },
  },
  {
    what: "the address of a guest who gave no phone",
    typed: { address: "Calle 1" },
    customer: { phone: "0" },
    settings: { restaurantMode: true },
    saved: { address: "Calle 1" },
  },
])("$what is saved at once, and nothing else", async ({ typed, customer, settings, saved }) => {
  const outcome = await edit({ ...marta, ...customer }, typed, settings);
  expect(outcome).toMatchObject({ isDone: true, selected: { ...marta, ...customer, ...saved } });
  expect(outcome.saved).toEqual({ ...theirs, ...saved });
});

test.each([
  { what: "phone", typed: { phone: "3110000000" }, customer: {} },
  {
    what: "name that a colleague typed",
    typed: { name: "Eva" },
    customer: { createdByProfileId: "eva", createdAt: threeMinutesAgo() },
  },
])("a cashier asks for another $what, and the customer stays", async ({ typed, customer }) => {
  const { isDone, told, saved, selected } = await edit({ ...marta, ...customer }, { ...typed, city: "Pasto" });
  expect({ isDone, told, saved }).toEqual({
    isDone: true,
    told: ["Solicitud enviada al administrador"],
    saved: undefined,
  });
  expect(selected).toEqual({ id: "marta", name: "Marta Ruiz" });
  const requests = await cloud((documents) => documents.list("authorization_logs"));
  const [, request] = requests.find(([id]) => id.startsWith(`edit-${requestCount}`)) ?? [];
  expect(request).toMatchObject({
    type: "customer_update",
    status: "pending",
    profileId: "luz",
    customerId: "marta",
    originalCustomer: { name: "Marta Ruiz" },
    requestedCustomer: { ...typed, city: "Pasto" },
  });
});

test("a parcel that goes to the buyer's mother still does once the buyer's phone is corrected", async () => {
  const mother = { id: "marta", name: "Rosa Ruiz", phone: "3001234567", address: "Calle 9", city: "Pasto" };
  const editingLayaway = { id: "o1", transactionKind: "order" } as const;
  const phone = "3110000000";
  const order = { selectedCustomer: mother, editingLayaway };
  const { saved, selected } = await edit(marta, { phone }, { selectedProfile: ana }, order);
  expect(saved).toEqual({ ...theirs, phone });
  expect(selected).toEqual({ ...mother, phone });
});

test("an order from before its buyer moved goes to the new home that the form shows", async () => {
  const editingLayaway = { id: "o1", transactionKind: "order" } as const;
  const order = { selectedCustomer: { ...marta, address: "Calle 9", city: "Pasto" }, editingLayaway };
  const moved = { ...marta, address: "Carrera 20" };
  expect((await edit(moved, {}, { selectedProfile: ana }, order)).selected).toMatchObject(moved);
});

test("without a network the request is refused at once", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect(await edit(marta, { document: "999" })).toMatchObject({
    isDone: false,
    told: ["No se pudo actualizar el cliente"],
  });
});
