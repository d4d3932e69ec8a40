import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "../browserTest";
import { catchChats } from "../catchChats";
import { readOffer, sell } from "../counterPage";
import { fillProduct } from "../inventoryPage";
import { openOwnerCloud } from "../ownerCloud";
import { publishCatalog } from "../publishCatalog";
import { openStore, signIn } from "../signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, putOut, typePin } from "../staffAccess";
import { getStoreAddress } from "../storeAddress";
import { addProfile } from "../teamPage";

const PICTURE = "public/pwa-icon-192-v10.png";

test("a shop's first day on a Firebase project comes out right to the unit and the peso", async ({
  page: till,
  openDevice,
}) => {
  const owner = { name: "Rosa Díaz", email: `rosa-${crypto.randomUUID()}@quorvi.test` };
  await signIn(till, owner);
  await openNewStore(till);
  await addProduct(till, { Nombre: "Café", Costo: "3000", Venta: "5200", "Stock del producto": "20" }, PICTURE);
  await addProduct(till, { Nombre: "Panela", Costo: "2100", Venta: "3350", "Stock del producto": "9" });
  await setUpStore(till);

  await addProfile(till, "Luis", "2468");
  await till.getByRole("button", { name: "Editar Luis" }).waitFor();
  const { device, page: phone } = await openStaffDevice(openDevice);
  await askForAccess(phone, await createCode(till));
  await phone.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(till);
  await phone.getByRole("button", { name: "Luis" }).click();
  await typePin(phone, "2468");
  await beginTurn(phone, "50000");

  await till.getByRole("button", { name: "Cerrar", exact: true }).click();
  await openPage(till, "Ventas");
  await beginTurn(till, "100000");
  for (const each of [till, phone]) {
    const noReceipt = each.getByRole("button", { name: "Ahora no" });
    await each.addLocatorHandler(noReceipt, () => noReceipt.click());
  }
  await sell(till, "Café", 2);
  await sell(phone, "Panela", 1);
  const devices = [till.context(), device];
  for (const each of devices) await each.setOffline(true);
  await sell(till, "Café", 3);
  await sell(phone, "Café", 4);
  await sell(phone, "Panela", 2);
  for (const each of devices) await each.setOffline(false);
  for (const each of [till, phone]) {
    await expect.poll(() => readOffer(each, "Café"), ONE_STEP).toMatch(/5\.200.*Stock: 11/);
    await expect.poll(() => readOffer(each, "Panela"), ONE_STEP).toMatch(/3\.350.*Stock: 6/);
  }

  await publishCatalog(till);
  const buyerDevice = await openDevice(PHONE);
  const chats = await catchChats(buyerDevice);
  const buyer = await buyerDevice.newPage();
  await buyer.goto(getStoreAddress("el-faro"));
  await buyer.getByRole("searchbox").fill("café");
  await buyer.getByRole("button", { name: "Agregar", exact: true }).first().tap();
  await buyer.getByRole("button", { name: "Ver carrito 1" }).tap();
  await buyer.getByRole("button", { name: "Crear pedido por WhatsApp" }).tap();
  const form = buyer.getByRole("dialog", { name: "Tus datos para el pedido" });
  await form.getByLabel("Nombre completo").fill("Eva Ruiz");
  await form.getByLabel("Telefono").fill("300 555 1234");
  await form.getByRole("button", { name: /enviar$/ }).tap();
  await expect.poll(() => chats.join(), ONE_STEP).toMatch(/1 x Café .*5\.200/);

  await openPage(till, "Ventas");
  await till.getByRole("button", { name: "Listas" }).click();
  await till.getByRole("menuitem", { name: "Pedidos por catálogo y formulario" }).click();
  const order = till.getByRole("listitem").filter({ hasText: "Eva Ruiz" });
  await order.getByRole("button", { name: "Cargar a caja" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Café").waitFor();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  await till.getByText("$\u00a0131.200").waitFor();
  await phone.getByText("$\u00a080.850").waitFor();

  await openPage(till, "Administración");
  await till.getByRole("button", { name: "Gestión de perfiles" }).click();
  await putOut(till);
  await phone.getByText("Este dispositivo necesita aprobación").waitFor();

  const cloud = await openOwnerCloud(owner);
  const readDay = async () => {
    const [sales, products] = [await cloud.list("sales"), await cloud.list("inventory")];
    return {
      sales: sales.map(({ total }) => Number(total)).sort((a, b) => a - b),
      stock: Object.fromEntries(products.map(({ name, stock }) => [name, stock])),
    };
  };
  await expect.poll(readDay, ONE_STEP).toEqual({
    sales: [3_350, 5_200, 6_700, 10_400, 15_600, 20_800],
    stock: { Café: 10, Panela: 6 },
  });
});

async function openNewStore(page: Page): Promise<void> {
  await page.getByLabel("Nombre del local").fill("El Faro");
  await page.getByLabel("Nombre del administrador").fill("Rosa Díaz");
  await page.getByLabel("PIN de seguridad").fill("4321");
  await page.getByRole("button", { name: "Comenzar" }).click();
  await page.getByRole("button", { name: /Tiendas y minimercados/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("button", { name: "Preparar mi negocio" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
  await openStore(page, "El Faro").waitFor();
  await openPage(page, "Inventario");
  await page.getByRole("dialog", { name: "Bienvenido al inventario" }).getByText("Entendido").click();
}

async function addProduct(page: Page, fields: Record<string, string>, photo?: string): Promise<void> {
  await page.getByRole("button", { name: "Nuevo", exact: true }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  // In a new store, the first product leads to a question about the shape of photos.
  const shape = page.getByRole("button", { name: /Cuadrada/ });
  await shape.or(form).first().waitFor();
  if (await shape.isVisible()) await shape.click();
  await fillProduct(form, fields);
  if (photo) {
    const picker = page.waitForEvent("filechooser");
    await form.getByRole("button", { name: /^Subir/ }).click();
    await (await picker).setFiles(photo);
    await page.getByRole("button", { name: "Usar foto", exact: true }).click();
    await page.getByTitle("Editar foto").waitFor();
  }
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.waitFor({ state: "hidden" });
}

/** Turns on the mode with cashiers, and adds a number to which buyers can write. */
async function setUpStore(owner: Page): Promise<void> {
  await openPage(owner, "Administración");
  await owner.getByRole("button", { name: "Configuración de tienda" }).click();
  await owner.getByRole("button", { name: "Modulos" }).click();
  await owner.getByLabel("Modo cajeros y apertura de caja").check();
  await owner.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();
  await owner.getByLabel("Número").first().fill("300 123 4567");
  await owner.getByRole("button", { name: "Guardar cambios" }).click();
  await owner.getByText("La configuración está guardada.").waitFor();
  await owner.getByRole("button", { name: "Volver a administración" }).click();
}

async function beginTurn(page: Page, cash: string): Promise<void> {
  await page.getByLabel("Base en efectivo").fill(cash);
  await page.getByRole("button", { name: "Iniciar Turno" }).click();
  await page.getByText("Saldo actual:").waitFor();
}

const openPage = (page: Page, name: string) =>
  page.getByRole("complementary").getByRole("button", { name, exact: true }).click();
