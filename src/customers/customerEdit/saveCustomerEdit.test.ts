/*
 * Runs the saving of a customer's correction and the registering of a diner against a pretended
 * shell, without a cloud or a screen. The shell's callbacks write into three lists: what was
 * saved, what was asked of the administrators and what the person was told. The tests compare
 * these lists and the returned value. For a correction, the form is first read from the stored
 * customer and then overlaid with the case's change, so that whatever else turns up in the lists
 * comes from the code under test.
 */
import { expect, test, vi } from "vitest";
import type { AuthorizationLog } from "../authorizations/authorizationLog";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { readCustomerForm } from "./customerForm";
import { registerDiner } from "./registerDiner";
import { saveCustomerEdit } from "./saveCustomerEdit";

// Every read in this transaction finds no document and every `set` is dropped, so code that looks
// for an earlier document goes on as if there were none. The place isn't used, which is why an
// empty object is enough for `accountDoc` below.
vi.mock("../../core/backend/writeNow", () => ({
  transactNow: (_place: unknown, run: (transaction: object) => unknown) =>
    run({ get: async () => ({ data: () => undefined }), set() {} }),
}));
vi.mock("../../core/backend/accountPaths", () => ({ accountDoc: () => ({}) }));

/**
 * Written like the stored creation times, so its first ten characters are the UTC day that
 * `isWrittenToday` compares.
 */
const NOW = new Date().toISOString();
/**
 * Neither the author nor the day fits the selected profile "luz", so these customers count as
 * registered by somebody else long ago unless a case overrides both.
 */
const known = { storeId: "s1", createdAt: "2025-01-01T00:00:00.000Z", createdByProfileId: "eva" };
/**
 * All customers here share the document "0", and "General" also has the phone "0". Saving must not
 * take that for two people with the same number.
 */
const marta = { ...known, id: "marta", name: "Marta", phone: "300", document: "0", email: "", address: "Calle 1" };
const others: CustomerRecord[] = [
  { ...known, id: "luis", name: "Luis", phone: "301", document: "0", email: "luis@correo.co" },
  { ...known, id: "general", name: "General", phone: "0", document: "0" },
];

/**
 * Each call makes its own lists, so cases don't see each other's entries. `settings` are spread
 * last and can replace any member, even a callback; a replaced `onPersistCustomer` no longer fills
 * `saved`.
 */
function openPage(settings: Partial<CustomersShell> = {}) {
  const [saved, asked, told]: [Partial<CustomerRecord>[], AuthorizationLog[], string[]] = [[], [], []];
  const shell: CustomersShell = {
    activeStoreId: "s1",
    storeName: "La Esquina",
    activeCustomers: [marta, ...others],
    isMaster: false,
    restaurantMode: false,
    readAllCustomers: async () => [],
    selectedProfile: { id: "luz", name: "Luz", storeId: "s1", role: "sales" },
    showNotification: (message) => told.push(message),
    // Keeps the bare argument instead of the merged customer, so that a test can tell which fields
    // were sent.
    async onPersistCustomer(customer) {
      saved.push(customer);
      return { ...marta, ...customer };
    },
    onCloudRecordsWritten: (_collection, logs) => asked.push(...logs),
    async onPersistCustomers() {},
    setConfirmDialog() {},
    queueDelete() {},
    onAuthorizationRequested() {},
    ...settings,
  };
  return { shell, saved, asked, told };
}

/**
 * `shown` changes only the record with which the form was opened. The shell's list still holds the
 * plain Marta, unless a case passes other `activeCustomers`.
 */
async function edit(change: object, { shown = {}, ...settings }: Partial<CustomersShell> & { shown?: object } = {}) {
  const page = openPage(settings);
  const customer = { ...marta, ...shown };
  const typed = { ...readCustomerForm(customer, page.shell.restaurantMode), ...change };
  const isDone = await saveCustomerEdit(page.shell, { shown: customer, typed, requestId: "form" });
  return { ...page, isDone };
}

// `who` serves the title alone, and what remains beside `change` and `saved` goes to `edit`. The
// mother has Luis's phone 301, but only her name changes, so the phone isn't compared. The same
// holds for the diner whose phone "0" is also General's.
test.each([
  { who: "a cashier", change: { address: "Calle 2" }, saved: { address: "Calle 2" } },
  { who: "an administrator", isMaster: true, change: { phone: "302" }, saved: { phone: "302" } },
  {
    who: "whoever wrote her down today",
    shown: { createdByProfileId: "luz", createdAt: NOW },
    change: { name: "marta ruiz", city: "cali" },
    saved: { name: "Marta Ruiz", city: "Cali" },
  },
  {
    who: "an administrator, of a mother who shares her phone,",
    isMaster: true,
    shown: { phone: "301" },
    change: { name: "Marta Ruiz" },
    saved: { name: "Marta Ruiz" },
  },
  {
    who: "a waiter, of a diner without a number",
    restaurantMode: true,
    shown: { phone: "0" },
    change: { address: "Calle 2" },
    saved: { address: "Calle 2" },
  },
])("$who changes $change and nothing else", async ({ who, change, saved, ...settings }) => {
  const page = await edit(change, settings);
  // An exact comparison: a field that was sent without having changed would fail here. The id and
  // the store go along with every save.
  expect(page.saved).toEqual([{ ...saved, id: "marta", storeId: "s1" }]);
  expect(page).toMatchObject({ isDone: true, asked: [] });
});

// Marta is missing from the shell's customers, so the whole shown record is sent with the new
// address over it. The changed field alone would bring back a customer without name or phone.
test("a customer whom somebody has deleted while the form was open comes back whole", async () => {
  const { saved } = await edit({ address: "Calle 2" }, { activeCustomers: others });
  expect(saved).toEqual([{ ...marta, address: "Calle 2" }]);
});

// The phone goes from 300 to 302, which a cashier may not change on a customer that "eva"
// registered earlier. The address alone could be saved, but it waits inside the request together
// with the phone.
test("another phone is for the administrators to allow, and nothing of the form is saved before", async () => {
  const { isDone, saved, asked, told } = await edit({ phone: "302", address: "Calle 2" });
  expect({ isDone, saved, told }).toEqual({ isDone: true, saved: [], told: ["Solicitud enviada al administrador"] });
  expect(asked).toMatchObject([
    {
      type: "customer_update",
      status: "pending",
      storeId: "s1",
      customerId: "marta",
      profileId: "luz",
      description: "Solicitud de actualización de datos sensibles del cliente.",
      originalCustomer: marta,
      requestedCustomer: { ...marta, phone: "302", address: "Calle 2" },
    },
  ]);
});

// Luis's e-mail address counts as taken only in restaurant mode, where it is among the compared
// fields. "marta@" belongs to nobody else, so it gets past that check and fails the one for
// validity.
test.each([
  { change: { phone: "301" }, told: "Cédula o teléfono ya en uso por otro cliente" },
  {
    restaurantMode: true,
    change: { email: "luis@correo.co" },
    told: "Cédula o teléfono ya en uso por otro comensal",
  },
  { change: { email: "marta@" }, told: "Correo de cliente inválido" },
  {
    change: { address: "Calle 2" },
    // A rejected write has to end in a message and `false`, not in an error that reaches the form.
    onPersistCustomer: async () => Promise.reject(new Error("full")),
    told: "Error actualizando",
  },
])("the form stays open: $told", async ({ change, told, ...settings }) => {
  expect(await edit(change, settings)).toMatchObject({ isDone: false, saved: [], told: [told] });
});

const laura = { name: "laura gómez", phone: "", document: "", email: "" };

// With Luis's phone 301 the existing diner is returned and nothing is written. The two refused
// forms return no diner at all, hence the undefined id.
test.each([
  { typed: laura, id: "new", told: "Comensal registrado" },
  { typed: { ...laura, phone: "301" }, id: "luis", told: "Este comensal ya estaba registrado. Lo seleccionamos." },
  { typed: { ...laura, name: " " }, id: undefined, told: "Escribe el nombre del comensal." },
  { typed: { ...laura, email: "laura@" }, id: undefined, told: "Correo del comensal inválido." },
])("a restaurant writes $typed down: $told", async ({ typed, id, told }) => {
  const page = openPage({ restaurantMode: true });
  const diner = await registerDiner(page.shell, typed, "new");
  expect(diner?.id).toBe(id);
  expect(page.told).toEqual([told]);
  // An empty phone or document is stored as "0", and the name gets its capitals.
  const written = { id, name: "Laura Gómez", phone: "0", document: "0", storeId: "s1", createdByProfileId: "luz" };
  expect(page.saved).toMatchObject(id === "new" ? [written] : []);
});
