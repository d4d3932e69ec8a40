/*
 * Checks a store's settings on real tills: how a save reaches another device, what happens without
 * a network, how settings change the counter, and how the pages behave on a phone. Each test
 * creates its own owner, so nothing that one saves shows up in another. Most of them go through
 * the administration's menu to a section, change fields there and wait for the text that confirms
 * the save before relying on it. Where two sides change the same store, the order of edit, foreign
 * write and save is what is being tested.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("what one device saves shows on the other, where somebody is still typing", async ({ openTill }) => {
  const owner = await createOwner("store-settings@quorvi.test");
  // Two tills of the same owner stand for two devices.
  const [page, other] = [await openTill(owner), await openTill(owner)];
  for (const device of [page, other]) await openSettings(device, "Carrito");
  // Stays unsaved on purpose, so that the other device's save arrives in the middle of an edit.
  await other.getByLabel("Máximo descuento del cajero").fill("12");

  await page.getByLabel("Recargo para pagos con tarjeta").check();
  await page.getByLabel("Porcentaje de recargo (%)").fill("4,5");
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();

  // This switch turning on is the sign that the save has arrived. After it, reading each field
  // once is enough.
  await other.getByRole("switch", { name: "Recargo para pagos con tarjeta", checked: true }).waitFor();
  expect(await other.getByLabel("Porcentaje de recargo (%)").inputValue()).toBe("4,5");
  // What arrives must be merged field by field. Replacing the whole form would put the stored 0
  // back in place of the 12.
  expect(await other.getByLabel("Máximo descuento del cajero").inputValue()).toBe("12");

  // The browser's back button and the page's own button must both ask before they drop the edit.
  // Cancelling keeps the 12, and confirming discards it.
  await other.goBack();
  await other.getByRole("dialog", { name: "Salir sin guardar" }).getByRole("button", { name: "Cancelar" }).click();
  expect(await other.getByLabel("Máximo descuento del cajero").inputValue()).toBe("12");
  await other.getByRole("button", { name: "Volver a administración" }).click();
  await other.getByRole("dialog", { name: "Salir sin guardar" }).getByRole("button", { name: "Confirmar" }).click();
  await other.getByRole("button", { name: "Configuración de tienda" }).click();
  // The 12 was never saved, so the field is back at its stored value, and the page reports nothing
  // left to save.
  expect(await other.getByLabel("Máximo descuento del cajero").inputValue()).toBe("0");
  await other.getByText("La configuración está guardada.").waitFor();
});

test("without a network a save is refused, and can be tried again", async ({ openTill }) => {
  const page = await openTill(await createOwner("offline-settings@quorvi.test"));
  await openSettings(page, "Modulos");
  await page.getByLabel("Importaciones").check();
  await page.context().setOffline(true);
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("Sin conexión a internet.").waitFor();
  // A refused save must leave the change pending. Otherwise the second press would have nothing to
  // send once the network is back.
  await page.getByText("Hay cambios pendientes por guardar.").waitFor();
  await page.context().setOffline(false);
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();
});

test("a sale by card leads to the surcharge that it lacks", async ({ openTill }) => {
  const page = await openTill(await createOwner("card-surcharge@quorvi.test"), PHONE);
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  await page.getByRole("button", { name: /^Agua 600 ml/ }).tap();
  // Back leads from the search to the sale, where the way of paying is chosen.
  await page.goBack();
  await page.getByRole("region", { name: "Venta" }).locator('[aria-haspopup="menu"]', { hasText: "Pago" }).tap();
  await page.getByRole("menuitemradio", { name: "Tarjeta" }).tap();
  await page.getByRole("button", { name: "Ir a configurar" }).tap();
  // This field is far down among the settings, so the page must have scrolled to it.
  const field = page.getByLabel("Porcentaje de recargo (%)");
  // The box is measured from the top of the screen, so a field that is still below it has a y
  // beyond the screen's height. While the field doesn't exist, y is undefined, the comparison
  // fails and the poll goes on.
  await expect.poll(async () => (await field.boundingBox())?.y).toBeLessThan(PHONE.viewport.height);
});

test("the counter charges in the store's money, and asks whether to print", async ({ openTill }) => {
  const page = await openTill(await createOwner("dollars@quorvi.test"));
  await openSettings(page, "Carrito");
  await page.getByLabel("Preguntar en cada orden si desea imprimir recibo").check();
  await page.getByLabel("Simbolo de moneda").fill("US$");
  await page.getByLabel("Activar decimales").check();
  await page.getByLabel("Cantidad de decimales").fill("2");
  await page.getByRole("button", { name: /^Separador decimal/ }).click();
  // With the point as the decimal separator, the comma is left to group the thousands.
  await page.getByRole("button", { name: "Punto" }).click();
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();

  await page.getByRole("button", { name: "Ventas", exact: true }).click();
  await page.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  // A price of 2,200 with two decimals becomes 2,200.00. The text is compared exactly, so the
  // space after the symbol has to be the one that doesn't break a line.
  await expect.poll(() => page.getByRole("status", { name: "Total" }).textContent()).toBe("US$\u00a02,200.00");
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByRole("dialog", { name: "Imprimir recibo" }).waitFor();
});

test("turning the phone leaves the cursor where somebody types", async ({ openTill }) => {
  const page = await openTill(await createOwner("turned-phone@quorvi.test"), PHONE);
  await openSettings(page, "Carrito");
  await page.getByLabel("Máximo descuento del cajero").fill("1");
  // Width and height now describe a phone lying on its side, which may bring up another layout.
  // The wait below lets that layout settle before anything is typed.
  await page.setViewportSize({ width: 844, height: 390 });
  await page.locator("main [data-quorvi-store-settings-shell]").waitFor();
  // Types into whatever has the focus, without choosing a field. With the cursor still behind the
  // 1, the 5 makes it 15, and with the focus lost the field would stay at 1.
  await page.keyboard.type("5");
  expect(await page.getByLabel("Máximo descuento del cajero").inputValue()).toBe("15");
});

test("a part of the administration that is still on its way says so where it is seen", async ({ openTill }) => {
  const page = await openTill(await createOwner("slow-section@quorvi.test"), PHONE);
  // A handler that neither answers nor passes on the request leaves it hanging, so the loading
  // text stays up long enough to be measured. It has to be in place before the section is opened.
  await page.route(/ProfilesWindow/, () => {});
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Gestión de perfiles" }).tap();
  const place = await page.getByText("Cargando administración...").boundingBox();
  // The lower edge of the text must be on the screen, not just its beginning. If the text has no
  // box, the null fails the comparison.
  expect(place && place.y + place.height).toBeLessThan(PHONE.viewport.height);
});

/**
 * Expects a till that shows the "Administración" button. It clicks instead of tapping, so it
 * serves computers and phones alike, and the exact name keeps other buttons that contain the
 * section's name out.
 */
async function openSettings(page: Page, section: string): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("button", { name: section, exact: true }).click();
}

test("a cook sets hours and a table on a phone, while another device pauses the orders", async ({ openTill }) => {
  const owner = await createOwner("restaurant-settings@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.openCatalog();
  const restaurant = { enabled: true, onlineOrdering: { status: "open" } };
  const published = { catalogPublishedAt: new Date().toISOString() };
  // Has to be stored before the till opens, since the test starts from a restaurant that already
  // takes orders.
  await cloud.write("stores", "la-esquina", { businessType: "restaurant", restaurant, ...published });
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Configurar restaurante" }).tap();
  await page.getByRole("button", { name: "Restaurante", exact: true }).tap();

  await page.getByRole("button", { name: "Crear primera mesa" }).tap();
  await page.getByLabel("Número o código").fill("Terraza 2");
  await page.getByRole("button", { name: "Crear y generar QR" }).tap();
  await page.getByRole("dialog", { name: "QR de Mesa Terraza 2" }).getByRole("button", { name: "Salir" }).tap();

  await page.getByRole("button", { name: /^Servicio y horarios/ }).tap();
  await page.getByRole("button", { name: /^Horarios semanales/ }).tap();
  await page.getByLabel("Apertura Lunes").fill("11:30");
  // The week ends with Sunday, so the last box is the one that closes it.
  await page.getByRole("checkbox", { name: "Abierto" }).last().tap();
  await page.getByRole("button", { name: "Cerrar", exact: true }).tap();
  // Comes after the phone's edits and before its save, so the phone still holds changes made while
  // orders were open. The path in the list limits the write to this one field.
  await cloud.write("stores", "la-esquina", { restaurant: { onlineOrdering: { status: "paused" } } }, [
    "restaurant.onlineOrdering.status",
  ]);
  await page.getByRole("button", { name: "Guardar cambios" }).tap();
  await page.getByText("La configuración está guardada.").waitFor();

  const [store] = (await cloud.list("stores")).filter(({ id }) => id === "la-esquina");
  // Both sides must survive: the pause from the other device and the hours from the phone. A save
  // that sent the whole restaurant as the phone first knew it would open the orders again.
  expect(store?.restaurant).toMatchObject({
    onlineOrdering: { status: "paused" },
    weeklyHours: { monday: { open: "11:30" }, sunday: { enabled: false } },
  });
  await page.getByText("1 mesa está lista para operar.").waitFor();
});
