import { readFile } from "node:fs/promises";
import { strFromU8, unzipSync } from "fflate";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("goods bought on credit without a network are on every till's shelf, with what is still owed and its invoice", async ({
  openTill,
}) => {
  const owner = await createOwner("suppliers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const colours = ["Roja", "Azul"].map((name) => ({ id: name, name, stock: 2 }));
  const shirt = { storeId: "la-esquina", name: "Camiseta", price: 30_000, cost: 12_000, stock: 4, variants: colours };
  await cloud.write("inventory", "shirt", { id: "shirt", ...shirt, updatedAt: new Date().toISOString() });
  const [till, phone] = await Promise.all([openTill(owner, { acceptDownloads: true }), openTill(owner, PHONE)]);
  await Promise.all([openSuppliers(till), openInventory(phone)]);

  await chooseAction(till, "Nuevo proveedor");
  const editor = till.getByRole("dialog", { name: "Nuevo proveedor" });
  await editor.getByLabel("Nombre").fill("Textiles Ríos");
  await editor.getByRole("button", { name: "Guardar proveedor" }).click();
  const supplier = till.getByRole("article", { name: "Textiles Ríos" });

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
  await supplier.getByText(/Deuda: \$\s48\.000/).waitFor();
  await till.context().setOffline(false);

  const onPhone = await findProduct(phone, "Camiseta");
  await expect.poll(() => onPhone.textContent(), ONE_STEP).toMatch(/Stock 9/);
  const readColours = async () => (await cloud.list("inventory")).find(({ id }) => id === "shirt")?.variants;
  expect(await readColours()).toMatchObject([{ stock: 2 }, { stock: 7 }]);
  await phone.getByRole("main").getByRole("button", { name: "Proveedores" }).click();
  await pay(phone, "5000");
  await supplier.getByText(/Deuda: \$\s43\.000/).waitFor();

  await chooseAction(till, "Descargar facturas por periodo");
  const download = till.waitForEvent("download");
  await till.getByRole("button", { name: "Descargar ZIP" }).click();
  const files = unzipSync(await readFile(await (await download).path()));
  const invoicePath = Object.keys(files).find((path) => path.endsWith("Factura-71.pdf")) ?? "";
  expect(files[invoicePath]).toEqual(new Uint8Array(invoice.buffer));
  expect(strFromU8(files["indice.csv"] ?? new Uint8Array())).toContain(invoicePath);

  await supplier.getByRole("button", { name: "Crear producto" }).click();
  await till.getByRole("dialog", { name: "Nuevo Producto" }).getByText("Textiles Ríos").waitFor();
});

async function openSuppliers(page: Page): Promise<void> {
  await page.getByRole("complementary").getByRole("button", { name: "Proveedores" }).click();
  await page.getByText("Aun no hay proveedores").waitFor();
}

async function chooseAction(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Acciones de proveedores" }).click();
  await page.getByRole("menuitem", { name }).click();
}

/** Pays a part of the only debt. */
async function pay(page: Page, amount: string): Promise<void> {
  const debts = page.getByRole("region", { name: "Deudas a proveedor" });
  await debts.getByRole("button").click();
  const payment = page.getByRole("dialog", { name: "Pagar deuda a proveedor" });
  await payment.getByLabel("Monto a pagar").fill(amount);
  await payment.getByRole("button", { name: "Registrar pago" }).click();
  await payment.waitFor({ state: "detached" });
}
