/*
 * Drives the restaurant screens in real browser pages and checks that work done on one device
 * shows up correctly on another. Each test creates an owner with an address of its own and opens
 * one or more pages for it; pages of the same owner work on the same restaurant. Steps find
 * buttons and cards by role and Spanish label, and they build on each other, so a step usually
 * waits for the message or card that the one before it brings about. Checks that read the page
 * just once come after such a wait, since they do not retry.
 */
import type { Locator, Page, Route } from "playwright-core";
import { expect } from "vitest";
import { toFields } from "../src/core/rules/cloudValues";
import { asArray } from "../src/core/rules/text";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { createRestaurantOwner } from "./openKitchen";
import { openOwnerCloud } from "./ownerCloud";

/**
 * Returns the page it was given, so that opening a page and going to its kitchen fit into one
 * expression. Playwright refuses to click a locator that matches several elements, hence first().
 * The radio's pattern is bound to the start alone, so text after the word does no harm.
 */
async function openKitchenArea(page: Page): Promise<Page> {
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();
  await page
    .getByRole("radio", { name: /^Cocina/ })
    .first()
    .click();
  return page;
}

/**
 * A locator is looked up anew at each use, so one result stays usable after a reload. The order at
 * table 8 has to exist already; nothing here creates it.
 */
const findStew = (page: Page) =>
  page.getByRole("article", { name: "Mesa 8" }).getByRole("listitem").filter({ hasText: "Sancocho de gallina" });

test("a dish that is finished without a network stays finished, also after a reload, and the till hears of it once the network is back", async ({
  openTill,
}) => {
  const owner = await createRestaurantOwner("kitchen-offline@quorvi.test");
  const till = await openTill(owner);
  // Only the kitchen gets this option, because it alone has to load its page without a network.
  const kitchen = await openTill(owner, { serviceWorkers: "allow" });
  // Code that the worker has stored is available without a network.
  await kitchen.evaluate(() => navigator.serviceWorker.ready);
  // A page that was loaded before its worker became active is normally not served by it until the
  // next load, so the kitchen loads once more while the network is still there.
  await kitchen.reload();
  await openKitchenArea(kitchen);
  const stew = findStew(kitchen);
  await stew.waitFor();

  // This cuts off the kitchen's browser context alone. The till stays online and can later receive
  // the change.
  await kitchen.context().setOffline(true);
  await stew.getByRole("button", { name: "Lista" }).click();
  await kitchen.getByText("Cambio de cocina guardado localmente y pendiente de reconciliar.").waitFor();
  // Refreshing offline has to fall back to the device's copy without undoing the change. The
  // pattern below tells the two apart: "8:05 " matches, while in "8:05:09 " a colon follows the
  // minutes, where white space is required.
  await kitchen.getByRole("button", { name: "Actualizar pedidos" }).first().click();
  // The time of the device's copy is shown without seconds, that of the cloud's list with them.
  await kitchen.getByText(/Última actualización: \d+:\d\d\s/).waitFor();
  // count() reads the page at once, so the refresh above must have ended first.
  expect(await stew.getByRole("button", { name: "Lista" }).count()).toBe(0);

  // The network is still off, so both the code and the finished dish have to come from the device.
  await kitchen.reload();
  await openKitchenArea(kitchen);
  // Without this wait, the count of zero below would also pass on a page that has not drawn the
  // order yet.
  await stew.waitFor();
  expect(await stew.getByRole("button", { name: "Lista" }).count()).toBe(0);

  // Nothing is pressed in the kitchen from here on. The notice at the till shows that the waiting
  // change was sent by itself.
  await kitchen.context().setOffline(false);
  await till.getByText("Listo: Sancocho de gallina · Mesa 8.").waitFor();
  await till.locator("[data-quorvi-notice]").getByRole("button", { name: "Actualizar" }).click();
  const stewAtTill = findStew(await openKitchenArea(till));
  await stewAtTill.waitFor();
  expect(await stewAtTill.getByRole("button", { name: "Lista" }).count()).toBe(0);
});

test("a delivery leaves with its courier, and a voided order comes back", async ({ openTill }) => {
  const page = await openTill(await createRestaurantOwner("dispatcher@quorvi.test"));
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();
  await page
    .getByRole("radio", { name: /^Domicilios/ })
    .first()
    .click();
  const delivery = page.getByRole("article", { name: "Iván Sarmiento" });
  // Without a courier, the order cannot leave. This is checked before one is assigned, as the same
  // button is used afterwards.
  expect(await delivery.getByRole("button", { name: "Marcar despachado" }).isDisabled()).toBe(true);
  await delivery.getByRole("button", { name: "Gestionar domicilio" }).click();
  await page.getByLabel("Nombre").fill("Wilmar");
  await page.getByRole("button", { name: "Asignar domiciliario" }).click();
  await page.getByText("Domiciliario asignado. La orden ya puede despacharse.").waitFor();
  await page.getByRole("dialog").getByRole("button", { name: "Cerrar" }).last().click();
  // Each click waits until its button is there and enabled, so the states of the delivery need no
  // waits of their own in between.
  await delivery.getByRole("button", { name: "Marcar despachado" }).click();
  await delivery.getByRole("button", { name: "Confirmar entrega" }).click();
  await delivery.getByText("Entregado").waitFor();

  await page.getByRole("radio", { name: /^Mesas/ }).click();
  await page.getByRole("button", { name: /^Mesa 3/ }).click();
  const table = page.getByRole("article", { name: "Mesa 3" });
  await table.getByRole("button", { name: "Anular orden" }).click();
  await page.getByLabel("Motivo de anulación").fill("Se fueron");
  await page.getByRole("button", { name: "Confirmar anulación" }).click();
  // The same locator finds the card again in the list of voided orders, so it must first be gone
  // from the open ones.
  await table.waitFor({ state: "detached" });
  // The voided order appears after the next refresh.
  await page.getByRole("button", { name: "Actualizar pedidos" }).first().click();
  await page.getByRole("button", { name: "Ver anuladas" }).click();
  await table.getByRole("button", { name: "Reabrir orden" }).click();
  await page.getByLabel("Motivo de reapertura").fill("Volvieron");
  await page.getByRole("button", { name: "Revalidar y reabrir" }).click();
  await page.getByRole("button", { name: "Volver a pendientes" }).click();
  await table.getByText("Recibido").waitFor();
});

test("a table that a finger moves on the plan stands there for the whole room, with what its guests wait for", async ({
  openTill,
}) => {
  const owner = await createRestaurantOwner("floor-plan@quorvi.test");
  const office = await openTill(owner);
  await office.getByRole("button", { name: "Administración" }).first().click();
  await office.getByRole("button", { name: /^Configurar restaurante/ }).click();
  await office.getByRole("button", { name: "Restaurante", exact: true }).click();
  await office.getByRole("button", { name: /^Mesas y códigos/ }).click();
  await office.getByRole("button", { name: /^Plano de mesas/ }).click();
  await office.getByRole("button", { name: "Editar plano" }).click();
  const finger = await createFinger(office);
  // The name also requires that table 1 has guests, which the second page relies on when it looks
  // for their waiting time.
  await finger.pullDown(office.getByRole("button", { name: /^Mesa 1, 2 personas, ocupada/ }), 150);
  // The plan is still being edited at this point and nobody ends it. The pull alone has to store
  // the new place for the page opened next.
  await office.getByRole("button", { name: "Terminar edición" }).waitFor();

  const room = await openTill(owner);
  await room.getByRole("button", { name: "Operación", exact: true }).first().click();
  await room
    .getByRole("radio", { name: /^Mesas/ })
    .first()
    .click();
  await room.getByRole("radio", { name: "Plano" }).click();
  // The first pattern checks the second half of the promise too: "Mesa 1, Servir, 12 min" matches,
  // a table without a waiting time does not.
  const [moved, neighbour] = await Promise.all(
    [/^Mesa 1, Servir, \d+ min/, /^Mesa 2,/].map((name) => room.getByRole("button", { name }).boundingBox()),
  );
  // The two tables are expected to start at about the same height. With table 2 at 300, table 1
  // has to stand below 400; the pull of 150 leaves some room for rounding.
  expect(moved?.y).toBeGreaterThan((neighbour?.y ?? 0) + 100);
});

/** Presses the button until it is gone. A button that has just replaced another one ignores presses at first. */
async function pressAway(button: Locator): Promise<void> {
  // A button that has not been drawn yet would otherwise count as gone, and the step would be
  // skipped.
  await button.waitFor();
  // Each round presses the button if it is visible and reports whether it still is. An ignored
  // press therefore leads to another round instead of a failure.
  const isThere = async () => {
    if (await button.isVisible()) await button.click();
    return button.isVisible();
  };
  await expect.poll(isThere, ONE_STEP).toBe(false);
}

/** Takes the order of a guest who has sat down at table 4. */
async function orderDish(phone: Page, dish: string): Promise<void> {
  await phone.getByRole("button", { name: "Tomar pedido" }).last().click();
  await phone.getByRole("button", { name: "Buscar en el menú" }).click();
  await phone.getByRole("dialog").getByRole("button", { name: dish }).click();
  await phone.getByRole("button", { name: "Cerrar búsqueda" }).click();
  await phone.getByRole("button", { name: "Elegir mesa y enviar" }).click();
  await phone.getByRole("button", { name: "Mesa 4" }).click();
  await phone.getByRole("button", { name: "Enviar comanda" }).click();
}

test("what a waiter sends is cooked, served and paid once, also where the page was closed before the answer", async ({
  openTill,
}) => {
  const owner = await createRestaurantOwner("waiter@quorvi.test");
  const [phone, kitchen] = [await openTill(owner, PHONE), await openKitchenArea(await openTill(owner))];
  // The request reaches the server, but its answer is dropped and the page reloads, so the phone
  // never learns from it that the order was taken.
  const reload = async (route: Route) => {
    await route.fetch();
    await phone.reload();
  };
  // Only the first order loses its answer; the second one passes through untouched.
  await phone.route(/restaurantStaffCreateOrder/, reload, { times: 1 });
  await orderDish(phone, "Limonada de coco");
  await orderDish(phone, "Cerveza de la casa");
  await phone.getByText(/^Comanda .* enviada a caja y cocina\.$/).waitFor();

  // Only cards near the screen are drawn.
  await kitchen.setViewportSize({ width: 1280, height: 6_000 });
  // The exact name keeps "Actualizar pedidos" from matching as well.
  const news = kitchen.getByRole("button", { name: "Actualizar", exact: true });
  const cards = kitchen.getByRole("article", { name: "Mesa 4" });
  await news.click();
  // Two orders must give two cards. A third would mean that the interrupted order was created
  // twice, a single one that an order was lost.
  await expect.poll(() => cards.count(), ONE_STEP).toBe(2);
  for (const dish of ["Limonada de coco", "Cerveza de la casa"]) {
    // Both cards are named after the table, so only the dish tells them apart.
    const card = cards.filter({ hasText: dish });
    // Each step's button takes the place of the one before, so the order of the names matters.
    for (const step of ["Iniciar", "Lista", "Marcar terminado"]) {
      await pressAway(card.getByRole("button", { name: step, exact: true }));
    }
  }

  // Names may differ at their end alone.
  await phone.route(/restaurantStaffListTables/, async (route) => {
    // The answer is changed on its way to this phone only; the stored table keeps its name. The
    // quotes limit the replacement to whole values, so "Mesa 80" would stay as it is.
    const answer = await (await route.fetch()).text();
    await route.fulfill({ json: JSON.parse(answer.replaceAll('"Mesa 8"', '"Terraza 12"')) });
  });
  await phone.getByRole("button", { name: "Mis mesas" }).click();
  // Text that is cut off needs more width than it gets: 96 in a box of 80 fails. The function runs
  // inside the page, so it cannot use variables of the test.
  const isWhole = ({ scrollWidth, clientWidth }: Element) => scrollWidth <= clientWidth;
  expect(await phone.getByText("Terraza 12", { exact: true }).evaluate(isWhole)).toBe(true);
  const ready = phone.getByRole("button", { name: /^Mesa 4 ?Servir/ });
  // Refreshes in every round, so the check does not depend on the phone hearing of the finished
  // dishes by itself.
  const isReady = async () => {
    await phone.getByRole("button", { name: "Actualizar", exact: true }).click();
    return ready.isVisible();
  };
  await expect.poll(isReady, ONE_STEP).toBe(true);
  await ready.click();
  const served = phone.getByRole("button", { name: "Marcar entregada" });
  await served.first().click();
  // The count has to drop from two to one first, because the next click has no first() and fails
  // while two buttons match.
  await expect.poll(() => served.count(), ONE_STEP).toBe(1);
  await served.click();
  await expect.poll(() => served.count(), ONE_STEP).toBe(0);

  await kitchen
    .getByRole("radio", { name: /^Pedidos/ })
    .first()
    .click();
  // Both orders belong to table 4, so either card can open the bill. Settling it once has to free
  // the table on the phone.
  await cards
    .first()
    .getByRole("button", { name: /^Cuenta · / })
    .click();
  await kitchen.getByRole("dialog").getByRole("button", { name: "Liquidar cuenta" }).click();
  await kitchen
    .getByRole("region", { name: /^Liquidación/ })
    .getByRole("button", { name: "Liquidar cuenta" })
    .click();
  await kitchen.getByText("Cuenta liquidada sin descontar inventario nuevamente.").waitFor();
  await phone.getByRole("button", { name: "Actualizar", exact: true }).click();
  await phone.getByRole("button", { name: /^Mesa 4 ?Libre/ }).waitFor();
});

test("a meal for an event is quoted, confirmed, and becomes an order that waits for its day", async ({ openTill }) => {
  const page = await openTill(await createRestaurantOwner("caterer@quorvi.test"));
  await page.getByRole("button", { name: "Administración" }).first().click();
  await page.getByRole("button", { name: /^Configurar restaurante/ }).click();
  await page.getByRole("button", { name: "Restaurante", exact: true }).click();
  await page.getByRole("button", { name: /^Más herramientas/ }).click();
  await page.getByRole("button", { name: /^Eventos y catering/ }).click();
  await page.getByRole("button", { name: "Nueva cotización" }).click();
  await page.getByLabel("Nombre del evento").fill("Grado de Inés");
  await page.getByRole("button", { name: /^Plato o bebida/ }).click();
  await page.getByRole("button", { name: "Ajiaco santafereño" }).click();
  await page.getByLabel("Cantidad").fill("20");
  await page.getByRole("checkbox", { name: /^Aguacate/ }).check();
  await page.getByRole("button", { name: "Guardar cotización" }).click();
  const event = page.getByRole("listitem").filter({ hasText: "Grado de Inés" });
  // One item means one line of the quote, not its 20 portions. The total comes to 36.000 for each
  // portion, with the extra ticked.
  await event.getByText("1 ítem · $ 720.000").waitFor();
  await event.getByRole("button", { name: "Confirmar cotización" }).click();
  await event.getByRole("button", { name: "Crear pedido" }).click();
  await page.getByRole("button", { name: "Crear y enviar pedido" }).click();
  await event.getByText("Pedido creado").waitFor();

  await page.getByRole("dialog").getByRole("button", { name: "Cerrar" }).click();
  await openKitchenArea(page);
  // Another order has to be visible first, or the missing event could just be a list that is still
  // loading.
  await page.getByRole("article", { name: "Mesa 8" }).waitFor();
  const order = page.getByRole("article", { name: "Grado de Inés" });
  expect(await order.count()).toBe(0);
  await page
    .getByRole("radio", { name: /^Para llevar/ })
    .first()
    .click();
  await order.getByText("Programado").waitFor();
});

test("a dish is cooked by the recipe that its cook has written on a phone", async ({ openTill }) => {
  const owner = await createRestaurantOwner("recipe@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Reads the stock from the cloud and not from a page, so it shows what was really stored.
  const countEggs = async () => {
    const pantry = (await cloud.list("inventory")).find(({ name }) => name === "Despensa del fogón");
    return asArray(pantry?.componentItems)
      .map(toFields)
      .find(({ id }) => id === "huevo")?.stock as number;
  };
  const eggs = await countEggs();
  const phone = await openTill(owner, PHONE);
  await phone.getByRole("button", { name: "Administración" }).first().tap();
  await phone.getByRole("button", { name: /^Configurar restaurante/ }).tap();
  await phone.getByRole("button", { name: "Restaurante", exact: true }).tap();
  await phone.getByRole("button", { name: /^Cocina y producción/ }).tap();
  await phone.getByRole("button", { name: /^Menú, recetas/ }).tap();
  await phone.getByRole("button", { name: "Editar Flan de café" }).tap();
  const editor = phone.getByRole("dialog", { name: "Configuración gastronómica" });
  await editor.getByText(`${eggs} porciones disponibles`).waitFor();
  await editor.getByRole("button", { name: "Traer esos insumos" }).tap();
  await editor.getByRole("button", { name: /^Huevos/ }).tap();
  await editor.getByLabel("Cantidad").fill("3");
  // Only whole portions count: 31 eggs at 3 each make 10, and the egg left over makes none.
  await editor.getByText(`${Math.floor(eggs / 3)} porciones disponibles`).waitFor();
  await editor.getByRole("button", { name: "Guardar receta y menú" }).tap();
  await phone.getByText(/^Receta guardada/).waitFor();
  // The editor lies on top of another dialog, so it is closed first, and both must be gone before
  // the way back can be tapped.
  await editor.getByRole("button", { name: "Cerrar" }).last().tap();
  await phone.getByRole("dialog").getByRole("button", { name: "Cerrar" }).tap();
  await phone.getByRole("button", { name: "Volver a administración" }).tap();

  await orderDish(phone, "Flan de café");
  await phone.getByText(/^Comanda .* enviada a caja y cocina\.$/).waitFor();
  // One flan takes three eggs, so 31 become 28. The stock is compared just once, which is why the
  // confirmation is awaited before.
  expect(await countEggs()).toBe(eggs - 3);
});
