/*
 * Tests buying from suppliers, from the delivery to the debt, the invoice and the cancelled
 * purchase. Each test stores products with known stock and cost, so that units and debts can be
 * worked out by hand. One device acts, and the result is then read from another device or straight
 * from the cloud, which shows that the change was really shared. The small helpers open the
 * suppliers, choose from their menu and pay a debt, and each waits until its step has visibly
 * happened.
 */
import { readFile } from "node:fs/promises";
import { strFromU8, unzipSync } from "fflate";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test, WIDE_SCREEN } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { isInSight } from "./isInSight";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("goods bought on credit without a network are on every till's shelf, with what is still owed and its invoice", async ({
  openTill,
}) => {
  const owner = await createOwner("suppliers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Two units of each colour make up the shirt's total of 4, and a purchase of one colour has to
  // raise both figures.
  const colours = ["Roja", "Azul"].map((name) => ({ id: name, name, stock: 2 }));
  const shirt = { storeId: "la-esquina", name: "Camiseta", price: 30_000, cost: 12_000, stock: 4, variants: colours };
  await cloud.write("inventory", "shirt", { id: "shirt", ...shirt, updatedAt: new Date().toISOString() });
  const computer = { ...WIDE_SCREEN, acceptDownloads: true };
  // Both devices are open before anything is bought, so the phone has to learn of the purchase
  // while it is running.
  const [till, phone] = await Promise.all([openTill(owner, computer), openTill(owner, PHONE)]);
  await Promise.all([openSuppliers(till), openInventory(phone)]);

  await chooseAction(till, "Nuevo proveedor");
  const editor = till.getByRole("dialog", { name: "Nuevo proveedor" });
  await editor.getByLabel("Nombre").fill("Textiles Ríos");
  await editor.getByRole("button", { name: "Guardar proveedor" }).click();
  const supplier = till.getByRole("article", { name: "Textiles Ríos" });

  // From here to the payment the till has no network. The purchase, its invoice and the first
  // payment must all be kept on the device and sent later.
  await till.context().setOffline(true);
  await supplier.getByRole("button", { name: "Entrada" }).click();
  const purchase = till.getByRole("dialog", { name: "Entrada de mercancía" });
  await purchase.getByRole("button", { name: "Seleccionar producto" }).click();
  const picker = till.getByRole("dialog", { name: "Seleccionar producto" });
  await picker.getByRole("searchbox").fill("camiseta azul");
  await picker.getByRole("button", { name: /Azul/ }).click();
  await purchase.getByLabel("Cantidad").fill("5");
  await purchase.getByRole("radio", { name: "A crédito" }).click();
  const invoice = { name: "Factura 71.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.7 Ríos") };
  await purchase.getByLabel("Factura de compra").setInputFiles(invoice);
  await purchase.getByRole("button", { name: "Registrar entrada" }).click();
  await pay(till, "12000");
  // Five units at a cost of 12,000 make 60,000, and the 12,000 paid at once leave 48,000. The till
  // has to work this out while it is still offline.
  await supplier.getByText(/Deuda: \$\s48\.000/).waitFor();
  await till.context().setOffline(false);

  const onPhone = await findProduct(phone, "Camiseta");
  // The 4 units in stock and the 5 bought make 9, which the phone can show once the till is
  // connected again.
  await expect.poll(() => onPhone.textContent(), ONE_STEP).toMatch(/Stock 9/);
  const readColours = async () => (await cloud.list("inventory")).find(({ id }) => id === "shirt")?.variants;
  // All five units belong to the blue shirt, which goes from 2 to 7, and the red one keeps its 2.
  expect(await readColours()).toMatchObject([{ stock: 2 }, { stock: 7 }]);
  await phone.getByRole("main").getByRole("button", { name: "Proveedores" }).click();
  await pay(phone, "5000");
  // The phone paid 5,000 of the 48,000, and the till must show the rest without being touched.
  await supplier.getByText(/Deuda: \$\s43\.000/).waitFor();

  await chooseAction(till, "Descargar facturas por periodo");
  // Waits for the download from before the click, so that a fast one isn't missed.
  const download = till.waitForEvent("download");
  await till.getByRole("button", { name: "Descargar ZIP" }).click();
  const files = unzipSync(await readFile(await (await download).path()));
  // The space in the file's name has become a hyphen, and the folder before it is left open. If no
  // path matches, the empty one finds no file and the next check fails.
  const invoicePath = Object.keys(files).find((path) => path.endsWith("Factura-71.pdf")) ?? "";
  // Compares the bytes themselves, so an invoice that was damaged on its way through the offline
  // storage would be noticed.
  expect(files[invoicePath]).toEqual(new Uint8Array(invoice.buffer));
  expect(strFromU8(files["indice.csv"] ?? new Uint8Array())).toContain(invoicePath);

  // Starting from the supplier must carry its name over into the new product.
  await supplier.getByRole("button", { name: "Crear producto" }).click();
  await till.getByRole("dialog", { name: "Nuevo Producto" }).getByText("Textiles Ríos").waitFor();
});

test("a purchase that was typed wrong is taken back on a phone, with its units and its expense", async ({
  openTill,
}) => {
  const owner = await createOwner("wrong-purchase@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const stored = { storeId: "la-esquina", updatedAt: new Date().toISOString() };
  await cloud.write("inventory", "rice", {
    ...stored,
    id: "rice",
    name: "Quinua",
    price: 5_000,
    cost: 3_000,
    stock: 6,
  });
  // Stored directly, since this test is about the purchase and not about the supplier's form.
  await cloud.write("suppliers", "rios", { ...stored, id: "rios", name: "Granos Ríos", status: "active" });
  const phone = await openTill(owner, PHONE);
  await openInventory(phone);
  await phone.getByRole("main").getByRole("button", { name: "Proveedores" }).click();
  await phone.getByRole("article", { name: "Granos Ríos" }).getByRole("button", { name: "Entrada" }).click();
  const purchase = phone.getByRole("dialog", { name: "Entrada de mercancía" });
  await purchase.getByRole("button", { name: "Seleccionar producto" }).click();
  const picker = phone.getByRole("dialog", { name: "Seleccionar producto" });
  await picker.getByRole("searchbox").fill("quinua");
  await picker.getByRole("button", { name: /^Quinua/ }).click();
  await purchase.getByLabel("Cantidad").fill("100");
  await purchase.getByRole("button", { name: "Registrar entrada" }).click();
  const readStock = async () => (await cloud.list("inventory")).find(({ id }) => id === "rice")?.stock;
  // The 6 units in stock and the 100 typed by mistake make 106. The purchase must have reached the
  // cloud before it is cancelled, or the 6 below would prove nothing.
  await expect.poll(readStock, ONE_STEP).toBe(106);

  const recent = phone.getByRole("region", { name: "Compras recientes" });
  await recent.getByRole("button", { name: "Acciones de la compra a Granos Ríos" }).click();
  await phone.getByRole("menuitem", { name: "Anular compra" }).click();
  const question = phone.getByRole("dialog", { name: "Anular compra" });
  // The question names what will be taken back: 100 units at a cost of 3,000 are 300,000.
  await question.getByText(/\$\s300\.000/).waitFor();
  await question.getByRole("button", { name: "Anular compra" }).click();
  await recent.getByText("Sin compras registradas.").waitFor();
  // Read once, without polling: when the list is empty, the units must already be gone from the
  // cloud as well.
  expect(await readStock()).toBe(6);
  // Entries that come from a purchase carry its id. None may be left, while other entries in the
  // finances wouldn't matter here.
  expect((await cloud.list("finances")).filter(({ supplierPurchaseId }) => supplierPurchaseId)).toEqual([]);
});

/**
 * Goes through the side bar of a wide screen, so the phones take another way. It also waits for
 * the text of an empty list, which means that it suits an owner without suppliers.
 */
async function openSuppliers(page: Page): Promise<void> {
  await page.getByRole("complementary").getByRole("button", { name: "Inventario" }).click();
  await page.getByRole("main").getByRole("button", { name: "Proveedores" }).click();
  await page.getByText("Aun no hay proveedores").waitFor();
}

async function chooseAction(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Acciones de proveedores" }).click();
  const entry = page.getByRole("menuitem", { name });
  // A click would scroll to the entry by itself and so hide that the menu opens partly off the
  // screen. That is why its place is checked first.
  await expect.poll(() => isInSight(entry)).toBe(true);
  await entry.click();
}

/** Pays a part of the only debt. */
async function pay(page: Page, amount: string): Promise<void> {
  const debts = page.getByRole("region", { name: "Deudas a proveedor" });
  // No name is given, so this fails as soon as the region holds a second button, which keeps a
  // payment from going to the wrong debt.
  await debts.getByRole("button").click();
  const payment = page.getByRole("dialog", { name: "Pagar deuda a proveedor" });
  await payment.getByLabel("Monto a pagar").fill(amount);
  await payment.getByRole("button", { name: "Registrar pago" }).click();
  // The dialog closing is the sign that the payment was accepted, also on a till without a
  // network.
  await payment.waitFor({ state: "detached" });
}
