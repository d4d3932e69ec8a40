/*
 * Takes customer files through preview, restore and export against a store held in memory.
 * Questions of who a row speaks of end at the preview, which is the plan that applyCustomerRestore
 * carries out; questions of what is kept go on to a Map that the shell's onPersistCustomers fills.
 * The last tests replace the file picker or the reading of customers to see what the person is
 * told.
 */
import { expect, test, vi } from "vitest";
import type { CustomersShell } from "../screen/customersShell";
import { buildCustomerBaseFile, exportCustomerBase, nameCustomerBaseFile } from "./customerBaseFile";
import { applyCustomerRestore, previewCustomerRestore, readCustomerRestoreFile } from "./customerRestore";

// Keeps direct cloud writes out of the tests; they resolve at once and leave no trace.
vi.mock("../../core/backend/writeNow", () => ({ setNow: vi.fn(async () => {}) }));
/**
 * vi.mock is moved above the imports, so the function that its factory uses has to be hoisted too.
 */
const saveFile = vi.hoisted(() => vi.fn());
vi.mock("../../core/native/nativeFileDownloads", () => ({ saveTextFileWithNativePicker: saveFile }));

const STORE = { activeStoreId: "s1", storeName: "Café Luna", restaurantMode: false };
const CREATED = "2025-01-01T00:00:00.000Z";

/**
 * Ana and Luis share a phone, so a phone alone can't tell which of them is meant.
 */
const ana = { id: "ana", name: "Ana", document: "52", phone: "300", email: "ana@correo.co", address: "Calle 1" };
const luis = { id: "luis", name: "Luis", document: "79", phone: "300" };
/**
 * A document of "0" stands for none. The general customer has it too, and the two must not be
 * taken for each other.
 */
const eva = { id: "eva", name: "Eva", document: "0", phone: "301", notes: "Sin azúcar" };
const general = { id: "general-s1", name: "General", isGeneralCustomer: true, phone: "0", document: "0" };
const customers = [ana, luis, eva, general].map((customer) => ({ ...customer, storeId: "s1", createdAt: CREATED }));

const preview = (rows: readonly unknown[], known = customers) =>
  previewCustomerRestore({ ...STORE, customers: known }, "clientes.json", rows);

/** Restores a file and returns what the store holds afterwards. */
async function restore(rows: readonly unknown[], known = customers) {
  // Starts with the known customers. A Map keeps the order of insertion, so whoever is added comes
  // last.
  const saved = new Map<string, object>(known.map((customer) => [customer.id, customer]));
  const shell = {
    ...STORE,
    activeCustomers: known,
    readAllCustomers: async () => known,
    selectedProfile: { id: "ana", name: "Ana", role: "master" as const, storeId: "s1" },
    isMaster: true,
    showNotification: vi.fn(),
    setConfirmDialog: vi.fn(),
    queueDelete: vi.fn(),
    onCloudRecordsWritten: vi.fn(),
    onAuthorizationRequested: vi.fn(),
    onPersistCustomer: vi.fn(),
    // Merges over what is there, so a field that the restore leaves out keeps its value.
    async onPersistCustomers(given: readonly { id?: string }[]) {
      for (const { id = "", ...fields } of given) saved.set(id, { ...saved.get(id), ...fields, id });
    },
  };
  expect(await applyCustomerRestore(shell, preview(rows, known))).toBe(true);
  return { saved, told: shell.showNotification.mock.lastCall?.[0] };
}

// Letters outside plain ASCII drop out and blanks become hyphens. "ñ á" leaves nothing, so the
// general word "tienda" takes its place.
test.each([
  { storeName: "Café Luna", restaurantMode: false, name: "quorvi-clientes-Caf-Luna-2026-03-05.json" },
  { storeName: "ñ á", restaurantMode: true, name: "quorvi-comensales-tienda-2026-03-05.json" },
])("the base of $storeName is kept as $name", ({ name, ...store }) => {
  // Eleven at night local time can be the next day in UTC: five hours behind it, the text says 6
  // March. The name must still carry the local day.
  expect(nameCustomerBaseFile(store, new Date(2026, 2, 5, 23).toISOString())).toBe(name);
});

test("a store's own file changes nobody into another and makes no doubles", async () => {
  const file = buildCustomerBaseFile({ ...STORE, customers }, CREATED);
  expect(file.metadata).toMatchObject({ storeName: "Café Luna", count: 4, exportedAt: CREATED });
  // The trip through JSON gives what a real file would hold, and the reversed order shows that
  // matching doesn't go by position.
  const { saved, told } = await restore(JSON.parse(JSON.stringify(file)).customers.reverse());
  expect([...saved.keys()]).toEqual(["ana", "luis", "eva", "general-s1"]);
  for (const customer of customers) expect(saved.get(customer.id)).toMatchObject(customer);
  expect(told).toBe("Base de clientes restaurada con combinación segura.");
});

// The document outweighs a foreign phone, and Ana's email outweighs Eva's phone. A shared phone
// needs the name as well, "0" is no phone, and the text "false" doesn't make a general customer.
test.each([
  { row: { cedula: "52.", telefono: "999" }, match: "ana" },
  { row: { correo: " ANA@correo.co", celular: "301" }, match: "ana" },
  { row: { name: "Luis", phone: "300" }, match: "luis" },
  { row: { name: "Pedro", phone: "300", document: "11" }, match: "" },
  { row: { name: "Sin Datos", phone: "0" }, match: "" },
  { row: { nombre: "general" }, match: "general-s1" },
  { row: { name: "Eva", phone: "301", isGeneralCustomer: "false" }, match: "eva" },
])("a row with $row speaks of «$match»", ({ row, match }) => {
  expect(preview([row]).rows).toMatchObject([{ matchId: match }]);
});

test("a list of names and phones leaves the rest as it is; what it empties is empty", async () => {
  // The email finds Ana. Her document isn't in the row and stays "52", while the address is there
  // but empty and is cleared.
  const { saved } = await restore([
    { nombre: "ana ruiz", telefono: "300 1", correo: "ana@correo.co", direccion: "" },
    { name: "Nuevo", phone: 302 },
  ]);
  expect(saved.get("ana")).toMatchObject({ name: "Ana Ruiz", phone: "3001", document: "52", address: "" });
  expect(saved.get("ana")).toMatchObject({ createdAt: CREATED });
  // A number becomes text, and a new customer gets "0" for a missing document.
  expect([...saved.values()].at(-1)).toMatchObject({ name: "Nuevo", phone: "302", document: "0", email: "" });
});

test("entries that can't be restored say why", () => {
  // The last entry is valid but new: a name alone doesn't make it the Ana who has a document and a
  // phone.
  const { rows, errors, total, newCount } = preview([null, "Ana", { name: "Ana", email: "ana@" }, { name: "Ana" }]);
  expect({ total, newCount, valid: rows.length }).toEqual({ total: 4, newCount: 1, valid: 1 });
  const nameless = "Fila sin nombre, telefono, documento ni correo.";
  expect(errors.map((row) => row.errors.join())).toEqual([nameless, nameless, "Correo invalido."]);
});

test("a row that leaves out what a customer is known by leaves them their own", async () => {
  // Unlike the address, an empty name, phone or email clears nothing, or the customer could no
  // longer be recognised.
  const { saved } = await restore([{ name: "", document: "52", phone: "", email: "", address: "Calle 2" }]);
  expect(saved.get("ana")).toMatchObject({ ...ana, address: "Calle 2" });
});

test("a phone is the same with its country in front, in the store and twice in a file", () => {
  const known = [{ ...eva, phone: "3094417720", storeId: "s1", createdAt: CREATED }];
  expect(preview([{ name: "Eva M.", phone: "+57 309 441 7720" }], known).rows).toMatchObject([{ matchId: "eva" }]);
  const twins = [
    { name: "Rosa", phone: "309 208 6514" },
    { name: "Rosa", phone: "+57 3092086514" },
  ];
  // Both phones come down to 3092086514, so the second row joins the first although neither is in
  // the store yet.
  expect(preview(twins)).toMatchObject({ newCount: 1 });
});

test("numbers that older records hold with dots and blanks are the same numbers", () => {
  // Stored values are compared by their digits too: "1.020.304" becomes 1020304.
  const old = [{ ...ana, document: "1.020.304", phone: "300 111", storeId: "s1", createdAt: CREATED }];
  expect(preview([{ name: "Ana", document: "1020304" }], old).rows).toMatchObject([{ matchId: "ana" }]);
});

test("the same customer twice in a file is one, with what both rows say", async () => {
  // The later row adds its email, but its empty address doesn't wipe out the one from the earlier
  // row.
  const twins = [
    { name: "Rosa", document: "88", address: "Calle 8" },
    { name: "rosa", document: "88", address: "", email: "rosa@correo.co" },
  ];
  expect(preview(twins)).toMatchObject({ newCount: 1, updateCount: 0 });
  const { saved } = await restore([
    ...twins,
    { name: "Ana", document: "52", notes: "VIP" },
    { name: "Ana", document: "52" },
  ]);
  // Five customers in all: the two rows for Rosa add one, and the two for Ana none.
  expect(saved.size).toBe(customers.length + 1);
  expect([...saved.values()].at(-1)).toMatchObject({ document: "88", address: "Calle 8", email: "rosa@correo.co" });
  expect(saved.get("ana")).toMatchObject({ notes: "VIP" });
});

test("who has nothing but a name isn't added again by a file that is restored twice", async () => {
  // With no phone, document or email, only the whole content can show that a row was restored
  // before.
  const rosa = { name: "Doña Rosa", phone: "", notes: "La de la esquina" };
  const rows = [rosa, rosa, { ...rosa, notes: "La del tercer piso" }];
  const once = [...(await restore(rows)).saved.values()] as typeof customers;
  // Within one file even the two equal rows stay apart, since nothing proves that they are one
  // person.
  expect(once).toHaveLength(customers.length + 3);
  expect(preview(rows, once)).toMatchObject({ newCount: 0, updateCount: 3 });
  // Each stored customer answers for one row. The third plain Rosa finds both equals taken and is
  // new.
  expect(preview([...rows, rosa], once)).toMatchObject({ newCount: 1, updateCount: 3 });
});

test("a store that knows its general customer by the id alone gets no second one", () => {
  // Neither the flag nor the usual name is there, so the id "general" has to be enough.
  const known = [{ ...eva, id: "general", name: "Mostrador", phone: "0", storeId: "s1", createdAt: CREATED }];
  const file = buildCustomerBaseFile({ ...STORE, customers: known }, CREATED);
  expect(preview(file.customers, known)).toMatchObject({ newCount: 0, updateCount: 1 });
});

// A picker that the person closed arrives as a rejection and is told as information, not as an
// error.
test.each([
  { outcome: async () => ({ saved: true }), told: ["Base de clientes exportada."] },
  { outcome: async () => ({ saved: false }), told: ["No se pudo exportar la base de clientes.", "error"] },
  { outcome: () => Promise.reject(new Error("file_save_cancelled")), told: ["Guardado cancelado.", "info"] },
])("after an export the person reads $told", async ({ outcome, told }) => {
  saveFile.mockImplementationOnce(outcome);
  const showNotification = vi.fn();
  const shell: Partial<CustomersShell> = { ...STORE, showNotification, readAllCustomers: async () => customers };
  await exportCustomerBase(shell as CustomersShell);
  expect(showNotification.mock.calls).toEqual([told]);
});

test("while the device has only some of the customers, none are exported nor restored", async () => {
  const told = vi.fn();
  // Reading fails instead of giving a part of the list. From a part, an export would lack
  // customers and a restore would add known ones again.
  const readAllCustomers = () => Promise.reject(new Error("incomplete"));
  const shell = { ...STORE, isMaster: true, showNotification: told, readAllCustomers } as Partial<CustomersShell>;
  await exportCustomerBase(shell as CustomersShell);
  const file = new File([JSON.stringify([ana])], "clientes.json");
  // Null means that there is no preview to show; the reason has already been told.
  expect(await readCustomerRestoreFile(shell as CustomersShell, file)).toBeNull();
  const notice = "Este dispositivo aún no tiene todos los clientes. Intenta de nuevo con conexión.";
  expect(told.mock.calls).toEqual([
    [notice, "error"],
    [notice, "error"],
  ]);
});
