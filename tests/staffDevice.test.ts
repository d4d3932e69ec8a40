/*
 * Takes a staff device through its stay in a store, with the owner on one page and the device on
 * another. The owner's page stays in the administration of profiles, where it hands out a code,
 * accepts the device and puts it out. The device asks for access with that code and then opens the
 * profile "Caja 1" with a PIN. Around these steps the tests cut and restore the device's network,
 * to see what it keeps and when its sales reach the owner's cloud.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, putOut, typePin } from "./staffAccess";

/** The beginning of every stored PIN. The application's code only contains the name without a digit after it. */
const CREDENTIAL_HASH = /pbkdf2-sha256\$\d/;

test("a device of the staff works in the store until the owner puts it out", async ({ page: owner, openDevice }) => {
  await openAdministration(owner, "staff-device@quorvi.test");
  const { device, page, answers } = await openStaffDevice(openDevice);
  await askForAccess(page, await createCode(owner));
  await page.getByText("Solicitud pendiente").waitFor();
  // The request has to outlast a reload, because the owner may take a while to answer it.
  await page.reload();
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);

  await openProfile(page, "1234");
  await profileAtWork(page).waitFor();
  expect(await page.getByRole("button", { name: "Administración" }).isVisible()).toBe(false);
  // Joins what the device received with what it stored, IndexedDB included. Finding "Caja 1" in it
  // first shows that something was collected; without that, the check for PIN hashes would also
  // pass on an empty text.
  const known = answers.join() + JSON.stringify(await device.storageState({ indexedDB: true }));
  expect(known).toContain("Caja 1");
  expect(known).not.toMatch(CREDENTIAL_HASH);
  await page.getByRole("button", { name: "Sincronizar" }).click();
  const pending = page.getByRole("dialog", { name: "Pendientes de este dispositivo" });
  await pending.getByText("No hay pendientes en este perfil.").waitFor();

  await page.reload();
  await profileAtWork(page).waitFor();
  // From here on the page has to come from the device itself. The profile button is clicked twice,
  // to return to work once by the button "Seguir como Caja 1" and once by going back.
  await device.setOffline(true);
  await page.reload();
  await profileAtWork(page).click();
  await page.getByRole("button", { name: "Seguir como Caja 1" }).click();
  await profileAtWork(page).click();
  await page.goBack();
  await profileAtWork(page).waitFor();
  await device.setOffline(false);

  await putOut(owner);
  await page.getByText("Este dispositivo necesita aprobación").waitFor();
  // The reload shows that the device stays out, and that the notice wasn't just a passing message.
  await page.reload();
  await page.getByText("Este dispositivo necesita aprobación").waitFor();
});

test("a wrong code or PIN can be typed again, and a lock outlasts a lost connection", async ({
  page: owner,
  openDevice,
}) => {
  await openAdministration(owner, "wrong-code@quorvi.test");
  const { device, page } = await openStaffDevice(openDevice);
  await askForAccess(page, "000000");
  await page.getByRole("dialog").getByText("El código no es válido o ya venció.").waitFor();
  await page.getByRole("button", { name: "Atrás" }).click();
  await page.getByLabel("Primer bloque del código").fill(await createCode(owner));
  await page.getByRole("button", { name: "Continuar" }).click();
  // The name isn't typed again: askForAccess has filled it in, and the form must have kept it
  // while the code was corrected.
  await page.getByRole("button", { name: "Enviar" }).click();
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);
  await openProfile(page, "1111");
  await page.getByText("La clave no es correcta.").waitFor();
  // After a wrong PIN the field is still open, so this types into it directly. openProfile would
  // look for the profile's button first.
  await typePin(page, "1234");
  await profileAtWork(page).waitFor();

  await device.setOffline(true);
  await page.getByRole("button", { name: "Salir del perfil actual" }).click();
  await page.getByText("este dispositivo no podrá vender hasta que regrese internet").waitFor();
  // Without the exact match, this name would also fit the button "Salir del perfil actual".
  await page.getByRole("button", { name: "Salir del perfil", exact: true }).click();
  await page.reload();
  await openProfile(page, "1234");
  await page.getByRole("dialog").getByText("No se pudo conectar con la tienda.").waitFor();
  // The wait begins before the network returns, or a quick answer could be missed. The PIN is
  // typed only after the answer has been received whole.
  const restored = page.waitForResponse(/profileInviteRestoreSession/);
  await device.setOffline(false);
  await (await restored).finished();
  await typePin(page, "1234");
  await profileAtWork(page).waitFor();
});

test("a sale that waits on a device which is put out is told of, and goes up once the device is let in again", async ({
  page: owner,
  openDevice,
}) => {
  const { device, page } = await openStaffDevice(openDevice);
  await openAdministration(owner, "waiting-sale@quorvi.test");
  await comeIn(page, owner);
  // The product must have reached the device before the network goes, since the sale is made from
  // what the device already holds.
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
  await device.setOffline(true);
  await sell(page, "Almojábana", 2);
  // The device is put out while it has no network, so its sale can't go up before it loses its
  // access.
  await putOut(owner);
  await device.setOffline(false);
  const told = page.getByRole("status").getByText("1 venta de La Esquina está solo en este dispositivo.");
  await told.waitFor();
  await page.getByRole("button", { name: "Salir y desconectar dispositivo" }).click();
  await page.getByRole("dialog", { name: "Cerrar Sesión General" }).getByText("Venta #").waitFor();
  await page.getByRole("button", { name: "Sí, confirmar" }).click();
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
  // The notice must still be there after signing out: leaving the store doesn't delete the waiting
  // sale.
  await told.waitFor();
  await page.getByRole("button", { name: "Iniciar en cuenta creada" }).click();
  await comeIn(page, owner);
  await told.waitFor({ state: "hidden" });
  const cloud = await openOwnerCloud({ name: "Ana Torres", email: "waiting-sale@quorvi.test" });
  // Expects one sale exactly, so this check relies on a sample store that begins without sales.
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);
});

test("who works on a device of the staff reads why a sale didn't go up, and gives it up once it is old", async ({
  page: owner,
  openDevice,
}) => {
  const { device, page } = await openStaffDevice(openDevice);
  await openAdministration(owner, "old-failure@quorvi.test");
  await comeIn(page, owner);
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
  await device.setOffline(true);
  await sell(page, "Almojábana", 2);
  const cloud = await openOwnerCloud({ name: "Ana Torres", email: "old-failure@quorvi.test" });
  const stock = (await cloud.list("inventory")).find(({ name }) => name === "Almojábana")?.stock;
  // Brings the stock in the cloud down to 1, whatever it was: with 24 units, it receives 1 - 24 =
  // -23. The device has no network and has already sold 2, so its sale fails when it goes up.
  await cloud.receiveStock("Almojábana", 1 - Number(stock));
  await device.setOffline(false);

  await page.getByRole("button", { name: "Revisar" }).click();
  const review = page.getByRole("dialog", { name: "Pendientes de este dispositivo" });
  await review.getByText("No alcanza el stock de Almojábana: se necesitan 2 y hay 1.").waitFor();
  // A fresh failure can't be discarded yet. This is checked before the clock moves, to show that
  // it is the age that brings the button.
  expect(await review.getByRole("button", { name: "Descartar pendiente antiguo" }).count()).toBe(0);
  await review.getByRole("button", { name: "Cerrar" }).last().click();
  // Puts the page's date 31 minutes ahead of now. A fixed time only holds the date still, while
  // the page's timers keep running.
  await page.clock.setFixedTime(Date.now() + 31 * 60_000);
  await page.getByRole("button", { name: "Revisar" }).click();
  await review.getByRole("button", { name: "Descartar pendiente antiguo" }).click();
  await review.getByRole("button", { name: "Descartar este pendiente" }).click();
  await review.getByText("No hay pendientes en este perfil.").waitFor();
  await review.getByRole("button", { name: "Cerrar" }).last().click();
  await page.getByRole("button", { name: "Revisar" }).waitFor({ state: "hidden" });
});

/**
 * Leaves the owner's page in "Gestión de perfiles", where createCode, acceptDevice and putOut find
 * their buttons.
 */
async function openAdministration(owner: Page, email: string): Promise<void> {
  await signIn(owner, await createOwner(email));
  await owner.getByRole("button", { name: "Administración" }).click();
  await owner.getByRole("button", { name: "Gestión de perfiles" }).click();
}

/**
 * Expects the device at the entry of the code and the owner in "Gestión de perfiles". It also lets
 * a device in again after it was put out.
 */
async function comeIn(page: Page, owner: Page): Promise<void> {
  await askForAccess(page, await createCode(owner));
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);
  await openProfile(page, "1234");
  await profileAtWork(page).waitFor();
}

/**
 * Doesn't wait for the profile to open, so that callers can also type a wrong PIN or try without a
 * network, and wait for the message themselves.
 */
async function openProfile(page: Page, pin: string): Promise<void> {
  await page.getByRole("button", { name: "Caja 1" }).click();
  await typePin(page, pin);
}

/** Finds the name of the profile in the open store's menu. */
const profileAtWork = (page: Page) => page.getByTitle("Cambiar perfil operativo").filter({ hasText: "Caja 1" });

/**
 * Puts the units into the cart one click at a time. The empty cart at the end shows that the sale
 * was taken on the device, not that it reached the cloud.
 */
async function sell(page: Page, productName: string, units: number): Promise<void> {
  await page.getByLabel("Buscar producto").fill(productName);
  for (let unit = 0; unit < units; unit++) {
    await page.getByRole("button", { name: `Agregar ${productName} al carrito` }).click();
  }
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
}
