/*
 * Renders the suppliers page against a made-up shell and reads what stands on the screen, in
 * Spanish, as a user would. Test data goes in through createTestSuppliers, the page is shown in
 * the document, and the helpers below read cards by their aria-label and sections by their text.
 * The expected texts and orders therefore cover the page together with the list, the sums and the
 * texts behind it. Cases run from search, counting and folding to broken records, a store that is
 * still loading, permissions and restaurant wording.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { normalizeSupplierPurchase } from "../purchases";
import { normalizeSupplier } from "../supplierRecord";
import { createTestSuppliers } from "../testing/suppliersPanel";
import { SuppliersPage } from "./SuppliersPage";

const show = prepareTestPage();
// No media query matches in these tests, so code that asks about the screen gets the same answer
// each time. The listener methods do nothing but must exist for code that subscribes.
beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
});

/**
 * The names come in document order, so an equality check covers the sorting as well as the
 * filtering.
 */
const readNames = () => [...document.querySelectorAll("article")].map((card) => card.getAttribute("aria-label"));
/**
 * textContent joins neighbouring elements without a space. That is why an expected text below can
 * read "2999Arroz", where a due date ends and the goods begin.
 */
const readSection = (name: string) => find(`section[aria-label="${name}"]`).textContent;

/**
 * The deleted supplier is named Marta on purpose: the search below uses that word, yet only the
 * live supplier with a contact called Marta may appear.
 */
const suppliers = [
  normalizeSupplier({ id: "sol", name: "El Sol", contactName: "Marta Gil", notes: "Lácteos los martes" }),
  normalizeSupplier({ id: "alba", name: "Alba" }),
  normalizeSupplier({ id: "gone", name: "Marta", status: "deleted" }),
];
/**
 * The id doubles as the supplier name, so the order of the debts can be read from the section's
 * text. The given fields come last and replace the defaults, even with undefined.
 */
const owe = (id: string, fields: object) => ({
  id,
  supplierId: "sol",
  supplierNameSnapshot: id,
  balance: 1_000,
  status: "open",
  ...fields,
});
/**
 * "marzo" clears balance, so its 500 has to come from remainingBalance. The status of "pagada" has
 * a space and capitals and must still count as paid, although its due date is the earliest.
 */
const payables = [
  owe("mayo", { dueDate: "2025-05-01" }),
  owe("sin fecha", { createdAt: "2025-02-01T10:00:00.000Z" }),
  owe("marzo", { dueDate: "2025-03-01", balance: undefined, remainingBalance: 500 }),
  owe("pagada", { dueDate: "2025-01-01", status: " PAID" }),
];

test("suppliers are found by any of their words, and the most urgent debts stand first", async () => {
  const { shell } = createTestSuppliers({ data: { suppliers, payables } });
  show(<SuppliersPage shell={shell} />);
  // The suppliers go in as El Sol, Alba, Marta; the page sorts them by name and leaves out the
  // deleted one.
  expect(readNames()).toEqual(["Alba", "El Sol"]);
  // The undated debt was created in February, so it stands before the ones due in March and May.
  expect(readSection("Deudas a proveedor")).toMatch(/sin fecha.*1\.000.*marzo.*500.*mayo/);
  expect(readSection("Deudas a proveedor")).not.toContain("pagada");
  // 1.000 for "mayo", 1.000 for "sin fecha" and 500 for "marzo" make 2.500; the paid debt adds
  // nothing.
  expect(find("article:is([aria-label='El Sol'])").textContent).toMatch(/Deuda: \$\s2\.500/);
  // The words match different fields, the contact and the notes, and "lacteos" finds "Lácteos"
  // without its accent. The list filters by a deferred value, so the async act lets that later
  // render finish before the names are read.
  await act(async () => insert(find<HTMLInputElement>("input[type=search]"), "marta lacteos"));
  expect(readNames()).toEqual(["El Sol"]);
});

test("a supplier's card counts the products of its list and those that name it, each once", () => {
  // "queso" names the supplier in two fields and must count once. "sal" has null where a list
  // belongs, which must neither count nor throw.
  const inventory = [
    { id: "leche", name: "Leche", supplierIds: ["sol"] },
    { id: "queso", name: "Queso", primarySupplierId: "sol", supplierIds: ["sol"] },
    { id: "pan", name: "Pan", supplierIds: ["alba"] },
    { id: "sal", name: "Sal", supplierIds: null as never },
  ];
  const listed = normalizeSupplier({ id: "sol", name: "El Sol", productIds: ["leche", "kumis"] });
  const { shell } = createTestSuppliers({ data: { suppliers: [listed], inventory } });
  show(<SuppliersPage shell={shell} />);
  // The supplier's own list gives leche and kumis, and the inventory gives leche and queso.
  // Together that is three different ids; kumis counts although no inventory record has it.
  expect(find("article").textContent).toContain("3 producto(s)");
});

test("all that is owed can be paid, and says until when, and for what", () => {
  const bought = normalizeSupplierPurchase({
    id: "bought",
    items: ["Arroz", "Panela", "Sal"].map((productName) => ({ productId: productName, productName, quantity: 1 })),
  });
  // Eight overdue debts fill the short list exactly, so the ninth and tenth show only after the
  // button is pressed. Their dates in 2999 keep them from ever falling due while the tests run.
  const debts = [
    ...Array.from({ length: 8 }, (_, place) => owe(`deuda ${place}`, { dueDate: "2020-01-01" })),
    owe("novena", { dueDate: "2999-03-05", purchaseId: "bought" }),
    owe("décima", { dueDate: "", createdAt: "2999-04-01T12:00:00.000Z" }),
  ];
  const { shell } = createTestSuppliers({ data: { payables: debts, purchases: [bought] } });
  show(<SuppliersPage shell={shell} />);
  // "deuda 7" is the eighth and last debt of the folded list.
  expect(readSection("Deudas a proveedor")).toMatch(/deuda 7.*Venció el .*2020/);
  click(findButton("Ver las 10 deudas"));
  // The purchase has three products, so the text names the first and counts the other two.
  expect(readSection("Deudas a proveedor")).toMatch(/novena.*Vence el .*2999Arroz y 2 más/);
  // Without a due date and a purchase, the text falls back to the day the debt was created. The $
  // also proves that the button under the list is gone, since its label would otherwise end the
  // section.
  expect(readSection("Deudas a proveedor")).toMatch(/décima.*Sin fecha de pagoCompra del .*2999$/);
});

test("a purchase that was typed wrong can also be taken back when many others have followed", () => {
  // The day is built with a fixed leading zero, so this works for up to nine purchases; a tenth
  // would give "010".
  const purchases = Array.from({ length: 9 }, (_, place) =>
    normalizeSupplierPurchase({
      id: `bought ${place}`,
      items: [{ productId: "chair", productName: `Silla ${place}`, quantity: 1, unitCost: 30_000 }],
      createdAt: `2026-03-0${place + 1}T12:00:00.000Z`,
    }),
  );
  const { shell } = createTestSuppliers({ data: { purchases } });
  show(<SuppliersPage shell={shell} />);
  // The purchases go in oldest first and come out newest first. Six stand there at the start,
  // Silla 8 down to Silla 3.
  expect(readSection("Compras recientes")).toMatch(/Silla 8.*Silla 3/);
  expect(readSection("Compras recientes")).not.toContain("Silla 2");
  click(findButton("Ver compras anteriores"));
  expect(readSection("Compras recientes")).toMatch(/Silla 2.*Silla 0$/);
});

test("a purchase with records in place of its texts and goods takes nobody's page down", () => {
  // Turning this object into text throws, because its toString isn't a function and the inherited
  // valueOf returns the object itself. It is no array either, so it tests both fields below.
  const wrong = { toString: "" } as never;
  // The broken fields come after the spread, so they replace what normalizeSupplierPurchase made.
  // There are two purchases because an ordering by date has nothing to compare with only one.
  const purchases = ["one", "two"].map((id) => ({
    ...normalizeSupplierPurchase({ id, supplierId: "sol" }),
    items: wrong,
    createdAt: wrong,
  }));
  // The debt points at a broken purchase, so the text about its goods has to cope with it too.
  const { shell } = createTestSuppliers({ data: { payables: [owe("mayo", { purchaseId: "one" })], purchases } });
  show(<SuppliersPage shell={shell} />);
  expect(readSection("Deudas a proveedor")).toContain("mayo");
});

test("while the store isn't read yet, nobody is told that nothing is owed", () => {
  const { shell } = createTestSuppliers({ data: { debtsOnDevice: "arriving" } });
  show(<SuppliersPage shell={shell} />);
  // Covers the empty text of the debts as well as the amounts in the figures and on the cards,
  // which would all read as "no debt".
  expect(document.body.textContent).not.toMatch(/Sin deudas activas|\$\s0/);
});

test("whoever may read no invoices isn't offered to", () => {
  const { shell } = createTestSuppliers({ permissions: [] });
  show(<SuppliersPage shell={shell} />);
  click(findButton("Acciones de proveedores"));
  const entries = [...document.querySelectorAll("[role=menuitem]")].map(({ textContent }) => textContent);
  // With the default permissions the invoice scanner comes first, as the next test shows. Here the
  // goods entry has moved up to its place.
  expect(entries[0]).toBe("Entrada de mercancía");
});

test.each([
  { restaurantMode: false, entry: "Entrada de mercancía", count: "0 producto(s)" },
  { restaurantMode: true, entry: "Registrar compra de insumos", count: "0 insumos o preparaciones" },
])("what a restaurant reads: $restaurantMode", ({ restaurantMode, entry, count }) => {
  const { shell } = createTestSuppliers({ restaurantMode });
  show(<SuppliersPage shell={shell} />);
  expect(find("article").textContent).toContain(count);
  click(findButton(restaurantMode ? "Acciones de compras y proveedores" : "Acciones de proveedores"));
  // The whole menu is compared, so a missing, added or moved entry fails for either kind of store.
  expect([...document.querySelectorAll("[role=menuitem]")].map(({ textContent }) => textContent)).toEqual([
    ...["Escaner inteligente de facturas", entry, "Guardar factura sin proveedor"],
    ...["Descargar facturas por periodo", "Nuevo proveedor"],
  ]);
});
