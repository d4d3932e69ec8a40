/*
 * One long browser test sells jam in dollars in every way that the till offers here: by two
 * methods, on credit, on delivery and through the catalog. It then checks the year's workbook
 * against the sum of it all. Each helper does one piece of the day on the same till and leaves it
 * where the next can go on. The currency has to be set before the price, and the price before
 * purchases and sales. A changed price, quantity or fee in one helper changes the totals at the
 * end.
 */
import { readFile } from "node:fs/promises";
import type { BrowserContext, Download, Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { readStoredZip } from "../src/core/runtime/testing/readStoredZip";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { catchChats } from "./catchChats";
import { addToCart } from "./counterPage";
import { createPublisher } from "./createPublisher";
import { openInventory } from "./inventoryPage";
import { type OwnerCloud, openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import type { Person } from "./signIn";
import { getCatalogPath } from "./storeAddress";

test("a day in dollars is right to the cent, from the price to the year's workbook", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("day-in-dollars@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Sales on credit, the catalog and the number for orders are set before the till opens, because
  // the helpers below expect them to be there.
  await cloud.write("stores", "la-esquina", { fiadosEnabled: true, catalogEnabled: true, whatsapp: "3001234567" });
  await cloud.write("customers", "cliente-1", { email: "marta@correo.co" });
  const page = await openTill(owner, { acceptDownloads: true });
  await chargeInDollars(page);
  await priceJam(page);
  await buyJars(page);
  await sellByTwoMethods(page);
  await sellOnCredit(page);
  await sendToCustomer(page, cloud);
  await publishCatalog(page);
  // The buyer has a phone of their own, apart from the owner's browser, so nothing of the owner's
  // session reaches the catalog.
  const chats = await orderTwoJars(await openDevice(PHONE), owner);
  // The chat is sent some time after the form, so the list is polled. Two jars at 12,50 are 25,00,
  // both for the line and for the whole order.
  await expect.poll(() => chats.join(), ONE_STEP).toMatch(/US\$ 25,00.*Total del pedido: US\$ 25,00/);
  await sellToBuyer(page);
  // The default sort compares as text, which is right here because each total has two digits
  // before the point. The jar sold on credit, 12,50, isn't among these sales, though the workbook
  // counts it.
  const totals = async () => (await cloud.list("sales")).map(({ total }) => Number(total)).sort();
  await expect.poll(totals, ONE_STEP).toEqual([17.25, 25, 34.23]);

  await openPage(page, "Finanzas");
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "1. Generar y Descargar Excel" }).click();
  // The four sales are 34,23, 12,50, 17,25 and 25,00, together 88,98 with shipping and surcharge.
  // Seven jars at 7,35 cost 51,45. Profit is 72.088,98 less 4,75, 0,48 and 50.551,45, which is
  // 21.532,30. The withdrawal of 24,45 is what the supplier was paid.
  const readAmount = await openSummary(await download);
  // These figures include the sample store's earlier sales of 72.000, whose goods had cost 50.500.
  expect(readAmount("Total de ventas contabilizadas")).toBe(72_088.98);
  expect(readAmount("Envios separados de la venta")).toBe(4.75);
  expect(readAmount("Recargos de tarjeta para terceros")).toBe(0.48);
  expect(readAmount("Capital o costo de ventas")).toBe(50_551.45);
  expect(readAmount("Ganancia estimada")).toBe(21_532.3);
  expect(readAmount("Retiros de capital")).toBe(24.45);

  // This is profit and cost of sales together, less what went to the supplier: 21.532,30 +
  // 50.551,45 − 24,45 = 72.059,30.
  await page.getByText("Ganancia + capital: US$\u00a072.059,30").waitFor();
  // The reset comes after the workbook has been read, since it changes the figures of the year.
  await page.getByRole("button", { name: "2. Resetear Datos del Año" }).click();
  await page.getByRole("button", { name: "Sí, confirmar" }).click();
  // The carrier still has 17,25, and 4,75 are for the courier.
  await page.getByText("Ganancia + capital: US$\u00a012,50").waitFor();
});

/**
 * This has to run first: the prices below have cents, and they need a currency with decimals.
 */
async function chargeInDollars(page: Page): Promise<void> {
  await openPage(page, "Administración");
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("button", { name: "Carrito", exact: true }).click();
  await page.getByLabel("Moneda", { exact: true }).fill("USD");
  await page.getByLabel("Simbolo de moneda").fill("US$");
  await page.getByLabel("Activar decimales").check();
  // Switching decimals on has to propose two by itself, as the test doesn't fill in a number.
  expect(await page.getByLabel("Cantidad de decimales").inputValue()).toBe("2");
  await page.getByLabel("Recargo para pagos con tarjeta").check();
  // The rate has a decimal comma too. It gives 0,48 on the 13,75 that are paid by card.
  await page.getByLabel("Porcentaje de recargo (%)").fill("3,5");
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();
}

async function priceJam(page: Page): Promise<void> {
  await openInventory(page);
  await page.getByRole("button", { name: "Nuevo", exact: true }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  // The cost of 7,35 and the price of 12,50 are the basis of every later figure. Their difference,
  // 5,15, is the profit that the form has to show before the product is saved.
  const values = { Nombre: "Mermelada de mora", Costo: "7,35", Venta: "12,50", "Stock del producto": "20" };
  for (const [label, value] of Object.entries(values)) await type(findField(form, label), value);
  await form.getByText("US$\u00a05,15").waitFor();
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.waitFor({ state: "hidden" });
}

/**
 * Sells three jars with a discount of ten percent: 37,50 less 3,75. Of the remaining 33,75, the buyer pays 13,75 by
 * card, with a surcharge of 0,48.
 */
async function sellByTwoMethods(page: Page): Promise<void> {
  await openPage(page, "Ventas");
  // The product was entered as "Mermelada de mora" and is found with capitals, which is how the
  // till shows it from here on.
  await addToCart(page, "Mermelada De Mora", 3);
  await page.getByRole("button", { name: /^Descuento/ }).click();
  await page.getByRole("menuitemradio", { name: "10%" }).click();
  await page.getByRole("button", { name: /^Pago/ }).click();
  await page.getByRole("menuitemradio", { name: "Mixto" }).click();
  const split = page.getByRole("dialog", { name: "Pago mixto" });
  // 20 in cash and 13,70 by card make 33,70, so 0,05 of the 33,75 is missing. The dialog has to
  // notice even so small a gap before the amount is corrected.
  await share(page, split, "Efectivo", "20");
  await share(page, split, "Tarjeta", "13,7");
  await split.getByText("Falta asignar US$\u00a00,05.").waitFor();
  await type(split.getByLabel("Valor en tarjeta"), "13,75");
  await split.getByRole("button", { name: "Guardar" }).click();
  // The total now includes the surcharge: 33,75 + 0,48 = 34,23.
  await expect.poll(() => page.getByRole("status", { name: "Total" }).textContent()).toBe("US$\u00a034,23");
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
}

/** Buys ten more jars at the same cost as before: 73,50, of which 49,05 remain to be paid. */
async function buyJars(page: Page): Promise<void> {
  await openPage(page, "Proveedores");
  await page.getByRole("button", { name: "Acciones de proveedores" }).click();
  await page.getByRole("menuitem", { name: "Nuevo proveedor" }).click();
  const editor = page.getByRole("dialog", { name: "Nuevo proveedor" });
  await editor.getByLabel("Nombre").fill("Moras del Valle");
  await editor.getByRole("button", { name: "Guardar proveedor" }).click();
  const supplier = page.getByRole("article", { name: "Moras Del Valle" });
  await supplier.getByRole("button", { name: "Entrada" }).click();
  const purchase = page.getByRole("dialog", { name: "Entrada de mercancía" });
  await purchase.getByRole("button", { name: "Seleccionar producto" }).click();
  const picker = page.getByRole("dialog", { name: "Seleccionar producto" });
  await picker.getByRole("searchbox").fill("mermelada");
  await picker.getByRole("button", { name: /Mermelada/ }).click();
  await purchase.getByLabel("Cantidad").fill("10");
  await type(purchase.getByLabel("Costo unitario"), "7,35");
  // Ten times 7,35 must give exactly 73,50.
  await purchase.getByText("US$\u00a073,50").waitFor();
  await purchase.getByRole("radio", { name: "A crédito" }).click();
  await purchase.getByRole("button", { name: "Registrar entrada" }).click();
  await page.getByRole("region", { name: "Deudas a proveedor" }).getByRole("button").click();
  const payment = page.getByRole("dialog", { name: "Pagar deuda a proveedor" });
  await type(payment.getByLabel("Monto a pagar"), "24,45");
  await payment.getByRole("button", { name: "Registrar pago" }).click();
  // 73,50 less the 24,45 just paid leaves 49,05. The pattern accepts any kind of space after the
  // sign.
  await supplier.getByText(/Deuda: US\$\s49,05/).waitFor();
}

/** Sells one jar in three instalments of 4,17, 4,17 and 4,16. */
async function sellOnCredit(page: Page): Promise<void> {
  // No page is opened first: the till is still on "Ventas", where sellByTwoMethods left it.
  await addToCart(page, "Mermelada De Mora", 1);
  await chooseMarta(page);
  await page.getByRole("button", { name: /^Pago/ }).click();
  await page.getByRole("menuitemradio", { name: "Fiado" }).click();
  const terms = page.getByRole("dialog", { name: "Configurar fiado" });
  await terms.getByLabel("# abonos").fill("3");
  // A third of 12,50 is 4,1666…, which is rounded up to 4,17.
  expect(await terms.getByLabel("Valor c/u").inputValue()).toBe("4,17");
  await terms.getByRole("button", { name: "Aplicar fiado" }).click();
  await page.getByRole("button", { name: "Crear Fiado" }).click();
  await page.getByText("Carrito vacío").waitFor();

  await openPage(page, "Fiados");
  const credit = page.getByRole("article").filter({ hasText: "Marta Rincón" });
  // 12,50 − 4,17 = 8,33, and 8,33 − 4,17 = 4,16. Waiting for each balance keeps the next payment
  // from starting too early. The last instalment is the 4,16 that remain, a cent less than the
  // others.
  for (const left of ["8,33", "4,16"]) {
    await credit.getByRole("button", { name: "Pago Cuota" }).click();
    await credit.getByText(`US$\u00a0${left}`).first().waitFor();
  }
  await credit.getByRole("button", { name: "Pago Cuota" }).click();
  // A credit that is paid in full leaves the list, which shows that no cent was left over.
  await credit.waitFor({ state: "detached" });
}

/** Sells one jar that is paid on delivery, with 4,75 for shipping. */
async function sendToCustomer(page: Page, cloud: OwnerCloud): Promise<void> {
  await openPage(page, "Ventas");
  await addToCart(page, "Mermelada De Mora", 1);
  // An order for delivery needs someone to receive it, and Marta's name is how the order is found
  // again below.
  await chooseMarta(page);
  await page.getByRole("button", { name: /^Pago/ }).click();
  await page.getByRole("menuitemradio", { name: "Contra entrega" }).click();
  await type(page.getByPlaceholder("valor envío"), "4,75");
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
  // Until the cloud has the order, nobody can send it.
  const totals = async () => (await cloud.list("orders")).map(({ total }) => Number(total));
  // The jar at 12,50 and the shipping of 4,75 make 17,25.
  await expect.poll(totals, ONE_STEP).toContain(17.25);
  // The search is limited to the side menu, and the name may have something after it, so only its
  // start is compared.
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await page.getByRole("button", { name: "Enviado a entrega" }).click();
  await page.getByText(/^Pedido enviado\./).waitFor();
  await page.getByRole("tab", { name: "Pedidos contra entrega" }).click();
  const order = page.getByRole("article").filter({ hasText: "Marta Rincón" });
  await order.getByText("US$\u00a017,25").first().waitFor();
  await order.getByRole("button", { name: "Completar entrega" }).click();
  await page.getByRole("button", { name: "Sí, confirmar" }).click();
  // The number of the order isn't known beforehand, so any will do after "QV-".
  await page.getByText(/^Pedido QV-\S+ completado$/).waitFor();
}

async function chooseMarta(page: Page): Promise<void> {
  await page.getByLabel("Cliente", { exact: true }).fill("Marta");
  await page.getByText("Marta Rincón").click();
}

/** Orders two jars, and returns what the buyer writes to the store. */
async function orderTwoJars(phone: BrowserContext, owner: Person): Promise<string[]> {
  // The chats are caught before the page exists, so that none can be missed. The function returns
  // right after the last tap, so the caller has to poll the list for the message.
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  await page.goto(getCatalogPath(owner));
  await page.getByRole("searchbox").fill("mermelada");
  // The price shows that the published jam has been found. Before that, the first "Agregar" could
  // belong to another product.
  await page.getByText("US$\u00a012,50").first().waitFor();
  await page.getByRole("button", { name: "Agregar", exact: true }).first().tap();
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  // The cart holds one jar, and this tap makes it two.
  await page.getByRole("button", { name: "Agregar una unidad de Mermelada De Mora" }).tap();
  await page.getByRole("button", { name: "Crear pedido por WhatsApp" }).tap();
  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  await form.getByLabel("Nombre completo").fill("Ana Gil");
  await form.getByLabel("Telefono").fill("300 555 1234");
  await form.getByRole("button", { name: /enviar$/ }).tap();
  return chats;
}

async function sellToBuyer(page: Page): Promise<void> {
  await openPage(page, "Ventas");
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name: "Pedidos por catálogo y formulario" }).click();
  const order = page.getByRole("dialog").getByRole("listitem").filter({ hasText: "Ana Gil" });
  await order.getByRole("button", { name: "Cargar a caja" }).click();
  // The order has to be in the cart before it is processed. Its total is the 25,00 that the buyer
  // saw, without surcharge or shipping.
  await expect.poll(() => page.getByRole("status", { name: "Total" }).textContent()).toBe("US$\u00a025,00");
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
}

/** Opens the first sheet of the year's workbook. Returns a function that reads the amount after a name. */
async function openSummary(file: Download): Promise<(concept: string) => number> {
  const sheets = await readStoredZip(new Blob([await readFile(await file.path())]));
  const summary = sheets.find(({ name }) => name === "xl/worksheets/sheet1.xml")?.text ?? "";
  // Takes the first value after the first place where the name appears. When the name or the sheet
  // is missing, the result is NaN, which equals no expected amount, so the check fails instead of
  // passing unnoticed.
  return (concept) => Number(summary.split(concept)[1]?.match(/<v>(.*?)<\/v>/)?.[1]);
}

async function share(page: Page, split: Locator, method: string, amount: string): Promise<void> {
  await split.getByRole("button", { name: "Agregar" }).click();
  // The methods are looked up on the whole page, not in the dialog, and a method's name can appear
  // more than once there. The last one is taken.
  await page.getByRole("button", { name: method, exact: true }).last().click();
  await type(split.getByLabel(`Valor en ${method.toLowerCase()}`), amount);
}

/**
 * The name can appear on several buttons, so the first exact match is pressed.
 */
const openPage = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).first().click();

/**
 * A label may go on after the word, but the word has to stand whole at its start.
 */
const findField = (form: Locator, label: string) => form.getByLabel(new RegExp(`^${label}\\b`)).first();

/** Types key by key, as a person does. */
async function type(field: Locator, text: string): Promise<void> {
  // Typing adds to what a field already holds, so it is emptied first.
  await field.fill("");
  await field.pressSequentially(text);
}
