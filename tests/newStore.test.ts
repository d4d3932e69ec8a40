/*
 * Covers the first minutes of a new account: setting up a store, locking its profile, making a
 * restaurant's first sale, and two failures of the cloud during set-up. The failures are staged by
 * routing the page's requests, so the application meets them as it would meet a bad network. In
 * both cases the aim is that an account doesn't end up with a store too many.
 */
import type { Locator } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openNewRestaurant } from "./restaurantPage";
import { createOwner, openStore, signIn } from "./signIn";

const PICTURE = "public/pwa-icon-192-v10.png";

test("a new owner makes a store, locks the profile, and finds both again without a network", async ({ openDevice }) => {
  // The reload without a network further down can be answered only by a service worker, so this
  // device allows them, and the test waits until one is active before it goes on.
  const device = await openDevice({ serviceWorkers: "allow" });
  const page = await device.newPage();
  await page.goto("/login");
  await page.evaluate(() => navigator.serviceWorker.ready);
  await signIn(page, { name: "Rosa Díaz", email: "new-store@quorvi.test" });
  // Typed in small letters here and for the administrator below, but expected later as "El Faro"
  // and "Rosa Díaz".
  await page.getByLabel("Nombre del local").fill("el faro");
  // Going back in the middle of the form asks first, and staying must keep what was typed.
  await page.goBack();
  await page.getByRole("button", { name: "Permanecer" }).click();
  await page.getByLabel("Subir logo").setInputFiles(PICTURE);
  await page.getByRole("button", { name: "Usar logo" }).waitFor();
  // The network drops while the logo is being chosen. Once it returns, the picture must still be
  // there to confirm, without being picked again.
  await device.setOffline(true);
  await page.getByRole("heading", { name: "Sin datos locales" }).waitFor();
  await device.setOffline(false);
  await page.getByRole("button", { name: "Usar logo" }).click();
  await page.getByLabel("Nombre del administrador").fill("rosa díaz");
  await page.getByLabel("PIN de seguridad").fill("4321");
  // Two quick clicks must lead on just as one does.
  await page.getByRole("button", { name: "Comenzar" }).dblclick();
  await page.getByRole("button", { name: /Tiendas y minimercados/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("button", { name: "Preparar mi negocio" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
  await openStore(page, "El Faro").waitFor();

  await page.getByTitle("Cambiar perfil operativo").click();
  await page.getByRole("heading", { name: "¿Qué perfil vas a usar?" }).waitFor();
  await page.goBack();
  await page.getByTitle("Cambiar perfil operativo").click();
  await page.getByLabel("Cambiar foto de perfil").setInputFiles(PICTURE);
  await page.getByRole("button", { name: "Usar foto" }).click();
  await page.getByText("Foto de perfil actualizada").waitFor();
  // The list of profiles is opened again, as it doesn't stay open after the photo is saved.
  await page.getByTitle("Cambiar perfil operativo").click();
  await page.getByRole("button", { name: "Bloquear perfil" }).click();
  await page.getByRole("button", { name: "Rosa Díaz" }).waitFor();
  // From here on there is no network: the profile, its PIN and the store have to come from the
  // device.
  await device.setOffline(true);
  await page.reload();
  await page.getByRole("button", { name: "Rosa Díaz" }).click();
  const pin = page.getByLabel("Clave del perfil");
  // No button is pressed after the PIN: four digits are enough to have it checked. The second fill
  // replaces the wrong digits.
  await pin.fill("1111");
  await page.getByText("PIN Incorrecto").waitFor();
  await pin.fill("4321");
  await openStore(page, "El Faro").waitFor();
});

test("a new restaurant sells at its counter as soon as it has a dish", async ({ page }) => {
  // The dish is named here because a counter without one would have nothing to add to the order.
  await openNewRestaurant(page, { name: "Rosa Díaz", email: "new-restaurant@quorvi.test" }, "Ajiaco");
  await page.getByRole("button", { name: "Tomar pedido" }).first().click();
  await page.getByRole("radio", { name: "Cobro inmediato" }).click();
  await page.getByRole("button", { name: "Agregar Ajiaco al pedido" }).click();
  await page.getByRole("button", { name: "Registrar cobro" }).click();
  await page.getByText(/^Venta QV-/).waitFor();
});

test("a set-up whose answer is lost makes no second store, and each step begins at its top", async ({ openDevice }) => {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto("/login");
  await signIn(page, { name: "Iván Soto", email: "lost-answer@quorvi.test" });
  await page.getByLabel("Nombre del local").fill("La Loma");
  await page.getByLabel("Nombre del administrador").fill("Iván");
  const storeIds: unknown[] = [];
  // The first request does reach the server, but its answer is thrown away: the store is made
  // while the page believes that it failed. The id is pushed before the length is checked, so the
  // first request sees 1 and the later ones pass through untouched.
  await page.route("**/accountStoreCreate", async (route) => {
    storeIds.push(route.request().postDataJSON().data?.storeId);
    if (storeIds.length > 1) return route.continue();
    await route.fetch();
    await route.abort();
  });
  await page.getByRole("button", { name: "Comenzar" }).click();
  await page.getByText("No se pudo crear la tienda.").waitFor();
  // The form keeps its text after the failure, so a second press is enough to try again.
  expect(await page.getByLabel("Nombre del local").inputValue()).toBe("La Loma");
  await page.getByRole("button", { name: "Comenzar" }).click();
  await page.getByRole("button", { name: /Tiendas y minimercados/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  const beginning = page.getByText("Paso 2 de 2");
  const heading = page.getByRole("heading", { name: "Personaliza tu experiencia" });
  // The position is measured from the top of the viewport, so a larger number stands lower. An
  // element that isn't visible has no box and counts as 0.
  const getTop = async (place: Locator) => (await place.boundingBox())?.y ?? 0;
  expect(await getTop(beginning)).toBeGreaterThan(await getTop(heading));
  // Both attempts must carry the same id, which makes the second a repetition and not another
  // store. If no request had an id, the size would be 0 and the check would fail.
  expect(new Set(storeIds.filter(Boolean)).size).toBe(1);
});

test("while the cloud can't say what an account has, no new store is offered", async ({ page }) => {
  // Blocks the database's reads, both single fetches and the live channel, before the sign-in, so
  // that the account's contents can't be known from the start. The account does have a store, as
  // the last step shows once the routes are lifted.
  await page.route(/documents:batchGet|Listen\/channel/, (route) => route.abort());
  await signIn(page, await createOwner("unreadable@quorvi.test"));
  await page.getByText("No se creó ninguna tienda nueva.").waitFor();
  await page.unrouteAll();
  await page.getByRole("button", { name: "Reintentar" }).click();
  await openStore(page, "La Esquina").waitFor();
});
