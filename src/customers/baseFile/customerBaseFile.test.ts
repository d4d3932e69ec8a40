import { expect, test, vi } from "vitest";
import { buildCustomerBaseFile, nameCustomerBaseFile } from "./customerBaseFile";
import { applyCustomerRestore, previewCustomerRestore } from "./customerRestore";

vi.mock("../../core/backend/writeNow", () => ({ setNow: vi.fn(async () => {}) }));

const STORE = { activeStoreId: "s1", storeName: "Café Luna", restaurantMode: false };
const CREATED = "2025-01-01T00:00:00.000Z";

const ana = { id: "ana", name: "Ana", document: "52", phone: "300", email: "ana@correo.co", address: "Calle 1" };
const luis = { id: "luis", name: "Luis", document: "79", phone: "300" };
const eva = { id: "eva", name: "Eva", document: "0", phone: "301", notes: "Sin azúcar" };
const general = { id: "general-s1", name: "General", isGeneralCustomer: true, phone: "0", document: "0" };
const customers = [ana, luis, eva, general].map((customer) => ({ ...customer, storeId: "s1", createdAt: CREATED }));

const preview = (rows: readonly unknown[], known = customers) =>
  previewCustomerRestore({ ...STORE, activeCustomers: known }, "clientes.json", rows);

/** What the store holds after a file was restored. */
async function restore(rows: readonly unknown[], known = customers) {
  const saved = new Map<string, object>(known.map((customer) => [customer.id, customer]));
  const shell = {
    ...STORE,
    activeCustomers: known,
    selectedProfile: { id: "ana", name: "Ana", role: "master" as const, storeId: "s1" },
    isMaster: true,
    showNotification: vi.fn(),
    setConfirmDialog: vi.fn(),
    queueDelete: vi.fn(),
    onCloudRecordsWritten: vi.fn(),
    onAuthorizationRequested: vi.fn(),
    onPersistCustomer: vi.fn(),
    async onPersistCustomers(given: readonly { id?: string }[]) {
      for (const { id = "", ...fields } of given) saved.set(id, { ...saved.get(id), ...fields, id });
    },
  };
  expect(await applyCustomerRestore(shell, preview(rows, known))).toBe(true);
  return { saved, told: shell.showNotification.mock.lastCall?.[0] };
}

test.each([
  { storeName: "Café Luna", restaurantMode: false, name: "quorvi-clientes-Caf-Luna-2026-03-05.json" },
  { storeName: "ñ á", restaurantMode: true, name: "quorvi-comensales-tienda-2026-03-05.json" },
])("the base of $storeName is kept as $name", ({ name, ...store }) => {
  expect(nameCustomerBaseFile(store, "2026-03-05T23:00:00.000Z")).toBe(name);
});

test("a store's own file changes nobody into another and makes no doubles", async () => {
  const file = buildCustomerBaseFile({ ...STORE, activeCustomers: customers }, CREATED);
  expect(file.metadata).toMatchObject({ storeName: "Café Luna", count: 4, exportedAt: CREATED });
  const { saved, told } = await restore(JSON.parse(JSON.stringify(file)).customers.reverse());
  expect([...saved.keys()]).toEqual(["ana", "luis", "eva", "general-s1"]);
  for (const customer of customers) expect(saved.get(customer.id)).toMatchObject(customer);
  expect(told).toBe("Base de clientes restaurada con combinación segura.");
});

test.each([
  { row: { cedula: "52.", telefono: "999" }, match: "ana" },
  { row: { correo: " ANA@correo.co", celular: "301" }, match: "ana" },
  { row: { name: "Luis", phone: "300" }, match: "luis" },
  { row: { name: "Pedro", phone: "300", document: "11" }, match: "" },
  { row: { name: "Sin Datos", phone: "0" }, match: "" },
  { row: { nombre: "general" }, match: "general-s1" },
])("a row with $row speaks of «$match»", ({ row, match }) => {
  expect(preview([row]).rows).toMatchObject([{ matchId: match }]);
});

test("a list of names and phones leaves the rest as it is; what it empties is empty", async () => {
  const { saved } = await restore([
    { nombre: "ana ruiz", telefono: "300 1", correo: "ana@correo.co", direccion: "" },
    { name: "Nuevo", phone: 302 },
  ]);
  expect(saved.get("ana")).toMatchObject({ name: "Ana Ruiz", phone: "3001", document: "52", address: "" });
  expect(saved.get("ana")).toMatchObject({ createdAt: CREATED });
  expect([...saved.values()].at(-1)).toMatchObject({ name: "Nuevo", phone: "302", document: "0", email: "" });
});

test("entries that can't be restored say why", () => {
  const { rows, errors, total, newCount } = preview([null, "Ana", { name: "Ana", email: "ana@" }, { name: "Ana" }]);
  expect({ total, newCount, valid: rows.length }).toEqual({ total: 4, newCount: 1, valid: 1 });
  const nameless = "Fila sin nombre, telefono, documento ni correo.";
  expect(errors.map((row) => row.errors.join())).toEqual([nameless, nameless, "Correo invalido."]);
});
