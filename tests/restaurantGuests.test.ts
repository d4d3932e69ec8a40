/*
 * Four tests bring guests' phones and the restaurant's till together: delivery and pick-up orders,
 * a shared order at a table, a menu on a slow line, and a reservation. In each, an owner is
 * created and the menu is published from a till before a phone opens it. The tests at tables and
 * for reservations get their menu paths from a cloud function, while the delivery test uses the
 * link that the owner copies. What a guest sends is then looked for on the till, and in the first
 * two tests what the staff change is looked for on the phone.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { type BrowserTools, ONE_STEP, PHONE, test, WIDE_SCREEN } from "./browserTest";
import { catchChats } from "./catchChats";
import { callFunction, openSession } from "./cloudSession";
import { createPublisher } from "./createPublisher";
import { isInSight } from "./isInSight";
import { createRestaurantOwner } from "./openKitchen";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import type { Person } from "./signIn";
import { getCatalogPath } from "./storeAddress";

/**
 * Deliveries start switched off and without a location, because the test sets both up through the
 * interface.
 */
const restaurant = {
  enabled: true,
  deliveryOrderingEnabled: false,
  onlineOrdering: { status: "busy", busyPrepMinutes: 50 },
};

test("a restaurant shares the link for deliveries, a guest orders at the price for their address, and the kitchen has it at once", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("restaurant-delivery@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const store = { catalogEnabled: true, catalogWhatsapp: "3001234567", businessType: "restaurant", restaurant };
  await cloud.write("stores", "la-esquina", store);
  // The location is for "Usar GPS" and the clipboard for "Copiar enlace", both used while
  // deliveries are switched on.
  const till = await openTill(owner, {
    permissions: ["geolocation", "clipboard-read", "clipboard-write"],
    geolocation: { latitude: 4.65, longitude: -74.06 },
  });
  await publishCatalog(till);
  // The menu has to be published first. Its path then comes from the owner's copied link, so the
  // test also proves that this link works.
  const menuPath = await switchDeliveryOn(till);

  const phone = await openDevice({ ...PHONE, permissions: ["notifications"] });
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  await page.goto(menuPath);
  await page.getByText("La preparación estimada es de 50 minutos.").waitFor();
  await fillCart(page);
  const order = page.getByRole("dialog", { name: "Pedido" });
  await order.getByLabel("Dirección exacta / nomenclatura").fill("Calle 60 # 13-20");
  await order.getByRole("button", { name: "Ubicar esta dirección" }).tap();
  await order.getByText("Estimación preliminar").waitFor();
  const orderByWhatsApp = order.getByRole("button", { name: "Crear pedido por WhatsApp" });
  // An estimate alone doesn't allow an order. isDisabled reads the state at once, which is why the
  // estimate is awaited first.
  expect(await orderByWhatsApp.isDisabled()).toBe(true);
  await order.getByRole("button", { name: "Confirmar ruta y precio final" }).tap();
  await order.getByText("Tarifa firmada por Quorvi con ruta real.").waitFor();
  // Phones reload pages by themselves. The guest must not have to type or confirm anything again.
  await page.reload();
  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  // After the reload the order is open again with its confirmed price, so the guest goes straight
  // on to confirm it.
  await order.getByRole("button", { name: "Confirmar pedido y pago" }).tap();
  await form.getByLabel("Nombre completo").fill("Luis Paz");
  await form.getByLabel("Telefono").fill("300 555 1234");
  await form.getByRole("button", { name: "Continuar al pago" }).tap();
  await payAtDoor(page);

  await fillCart(page);
  // Ana's order reuses the address and the price that were confirmed for Luis's.
  await orderByWhatsApp.tap();
  await form.getByLabel("Nombre completo").fill("Ana Gil");
  await form.getByLabel("Telefono").fill("300 555 4321");
  await form.getByRole("button", { name: /enviar$/ }).tap();
  // 10,900 for the food + 4,000 for the delivery = 14,900.
  await expect
    .poll(() => chats[0], ONE_STEP)
    .toMatch(/Entregar en: Calle 60 # 13-20 Hora: lo antes posible Domicilio: \$ 4.000 Total del pedido: \$ 14.900$/);

  // Who comes for the food needs no price for a delivery, although the form still has an address.
  await fillCart(page);
  await order.getByRole("radio", { name: "Recoger en el restaurante" }).tap();
  // The button can be used without confirming a route again, since nothing is delivered.
  await orderByWhatsApp.tap();
  await form.getByLabel("Nombre completo").fill("Eva Ríos");
  await form.getByLabel("Direccion completa").fill("Calle 60 # 13-20");
  await form.getByRole("button", { name: /enviar$/ }).tap();
  // Luis confirmed his order in the page and Ana's chat was the first, so Eva's is the second. Her
  // total is the food alone: 10,900, without the 4,000.
  await expect.poll(() => chats[1], ONE_STEP).toMatch(/Recoger en el restaurante Total del pedido: \$ 10.900$/);

  await till.getByRole("button", { name: "Operación" }).first().click();
  await till.getByRole("radio", { name: /^Cocina/ }).click();
  // The cast tells TypeScript that both locators exist, which it can't know from an array made by
  // map.
  const [paidAtDoor, talkedOver] = ["Luis Paz", "Ana Gil"].map((guest) => {
    return till.getByRole("article").filter({ hasText: guest });
  }) as [Locator, Locator];
  await talkedOver.getByText("Domicilio").waitFor();
  await till.getByRole("article").filter({ hasText: "Eva Ríos" }).getByText("Para llevar").waitFor();
  await paidAtDoor.getByText(/14\.900/).waitFor();
  await paidAtDoor.getByRole("button", { name: "Iniciar preparación" }).click();
  await page.goto(`${getCatalogPath(owner)}?consultar_pedido=1`);
  await page.getByText("En preparación").first().waitFor();
  await till.getByRole("radio", { name: /^Domicilios/ }).click();
  await paidAtDoor.getByRole("button", { name: "Gestionar domicilio" }).click();
  // The staff see the same 4,000 that the guest agreed to. \s also matches a no-break space after
  // the sign.
  await till.getByText(/^1,5 km · 30–60 min · \$\s4\.000$/).waitFor();
});

/**
 * Turns on deliveries from the owner's present location. Returns the link that the owner shares, on the tests' site.
 */
async function switchDeliveryOn(till: Page): Promise<string> {
  await till.getByRole("button", { name: "Administración" }).first().click();
  await till
    .getByRole("button", { name: /^Configurar restaurante/ })
    .first()
    .click();
  await till.getByRole("button", { name: "Restaurante", exact: true }).click();
  await till.getByRole("button", { name: /^Domicilios/ }).click();
  await till.getByRole("button", { name: /^Canal y enlace público/ }).click();
  await till.getByRole("switch", { name: /^Aceptar pedidos a domicilio/ }).click();
  await till.getByRole("button", { name: "Copiar enlace" }).click();
  // The message has to appear before the clipboard is read. Until then the clipboard may not hold
  // the link, and new URL throws on text that isn't an address.
  await till.getByText("Enlace de domicilios copiado.").waitFor();
  const { pathname, search } = new URL(await till.evaluate(() => navigator.clipboard.readText()));
  // This one locator leads back to the options from each of the settings' pages, as it is looked
  // up at every click.
  const goBack = till.getByRole("button", { name: "Volver a las opciones" });
  await goBack.click();
  await till.getByRole("button", { name: /^Ubicación del restaurante/ }).click();
  await till.getByRole("button", { name: "Usar GPS" }).click();
  // The position arrives some time after the click. The wait makes sure it is there, written with
  // a decimal comma, before the page is left.
  await till.getByText("Longitud: -74,06").waitFor();
  await till.getByLabel("Dirección / nomenclatura").fill("Calle 45 # 13-20, Bogotá");
  await goBack.click();
  await till.getByRole("button", { name: /^Cobertura y tarifas/ }).click();
  await till.getByRole("switch", { name: /^Cotización por ubicación/ }).click();
  await till.getByRole("button", { name: "Cerrar", exact: true }).click();
  // Everything set above is saved together here. The link is returned only after the message, so a
  // guest can't open it before the settings hold.
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("La configuración está guardada.").waitFor();
  return pathname + search;
}

async function fillCart(page: Page): Promise<void> {
  // The order of the patterns matters: first a dish is added, then the order with it is opened.
  for (const name of [/^Agregar/, /Pedido/]) await page.getByRole("button", { name }).first().tap();
}

/** Chooses to pay on delivery, and allows notices about the order. */
async function payAtDoor(page: Page): Promise<void> {
  const payment = page.getByRole("dialog", { name: "Confirmar pedido" });
  // Notices are allowed before the order is confirmed, so that they can be tied to it. The last
  // message shows that this has happened.
  await payment.getByRole("button", { name: "Permitir avisos de este pedido" }).tap();
  await payment.getByText("El permiso está listo. Se vinculará únicamente a este pedido.").waitFor();
  await payment.getByRole("radio", { name: "Al recibir" }).tap();
  await payment.getByRole("button", { name: /^Confirmar al recibir \$\s14\.900$/ }).tap();
  await payment.getByText("Te avisaremos cuando cambie el estado de este pedido.").waitFor();
  await payment.getByRole("button", { name: "Aceptar" }).tap();
}

test("guests who scan a table's code order together, and the next round reaches the kitchen, too", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createRestaurantOwner("table-guests@quorvi.test");
  const till = await openTill(owner);
  await publishCatalog(till);
  const menuPath = await findMenuPath(owner, "4");

  // Both guests are at the table before anyone chooses, which the counts "1 de 2" and "2 de 2"
  // rely on.
  const [eva, leo] = await Promise.all([scan(openDevice, menuPath), scan(openDevice, menuPath)]);
  // Listening starts after Leo's first visit, so it covers what his page loads from the reload on.
  // The first phrase belongs to the guests' page: finding it proves that the search works, while
  // the others must stay absent.
  const words = findInCode(leo, /Finalizar mi elección|Preparaciones en curso|Liquidar cuenta|restaurant_orders_\w+/g);
  expect(eva.url()).not.toContain("acceso");
  const ready = eva.getByRole("dialog", { name: "Tu elección está lista" });
  await choose(eva, "Empanadas x 3");
  await eva.getByRole("button", { name: "Finalizar mi elección" }).tap();
  await ready.getByText("1 de 2 comensales finalizaron").waitFor();
  // "Back" must not lead to the menu, where the guest could choose something that is never sent.
  await eva.goBack();
  await eva.waitForURL(/\/carrito\?/);
  // This tap also shows that the dialog is still there after going back.
  await ready.getByRole("button", { name: "Crear orden" }).tap();
  // Leo hasn't finished yet, so Eva gets a notice about his device instead of sending the order.
  await eva.getByText(/^Hay 1 dispositivo unido/).waitFor();

  // Phones reload a page that was in the background.
  await leo.reload();
  await choose(leo, "Limonada de coco");
  await leo.getByText("Pedido en cuenta separada para esta mesa").tap();
  // Leo's choice goes on a check of its own, which needs a name.
  await leo.getByLabel("¿A nombre de quién va esta cuenta?").fill("Leo");
  await leo.getByRole("button", { name: "Finalizar mi elección" }).tap();
  await leo.getByText("2 de 2 comensales finalizaron").waitFor();
  // Eva's notice dates from before Leo finished. She updates the table first, and can then create
  // the order for both.
  await eva
    .getByRole("dialog", { name: /^Aún hay/ })
    .getByRole("button", { name: "Actualizar mesa" })
    .tap();
  await ready.getByRole("button", { name: "Crear orden" }).tap();
  await ready.getByText("Orden enviada a preparación").waitFor();
  // After reloading, the page must not offer to order again what is already being cooked.
  await leo.reload();
  await leo.getByText("Orden enviada a preparación").waitFor();

  await leo.getByRole("button", { name: "Hacer otro pedido" }).tap();
  await leo.getByRole("button", { name: "Solicitar cuenta" }).tap();
  await leo.getByText("El restaurante recibió tu solicitud de cuenta.").waitFor();
  // The request appears on the till without a refresh, and its button leads to the table's orders.
  await till.getByText("Mesa 4 pide la cuenta.").waitFor();
  await till.getByRole("button", { name: "Abrir", exact: true }).click();
  const tableOrders = till.getByRole("heading", { name: "Comandas · Mesa 4" });
  // The page scrolls far enough to show the orders below the heading.
  await expect.poll(async () => (await tableOrders.boundingBox())?.y, ONE_STEP).toBeLessThan(300);
  await leo.getByRole("button", { name: "Cerrar" }).tap();
  await choose(leo, "Limonada de coco");
  // In the second round Leo orders alone, and Eva doesn't have to finish again.
  await leo.getByRole("button", { name: "Finalizar mi elección" }).tap();
  await leo.getByRole("button", { name: "Crear orden" }).tap();
  await leo.getByText("Orden enviada a preparación").waitFor();

  // The guests' page must not load code that is only for the restaurant's staff, such as the board or its rights.
  expect([...words]).toEqual(["Finalizar mi elección"]);

  await till.getByRole("button", { name: "Actualizar pedidos" }).click();
  await till.getByRole("radio", { name: /^Cocina/ }).click();
  await till.getByRole("tab", { name: "Bar" }).click();
  // Only cards near the screen are drawn.
  await till.setViewportSize({ width: 1280, height: 2_400 });
  // Leo ordered the lemonade in both rounds, so the bar has two cards for this table.
  await expect.poll(() => till.getByRole("article", { name: "Mesa 4" }).count(), ONE_STEP).toBe(2);

  await till.getByRole("button", { name: "Agotados" }).click();
  await till.getByRole("button", { name: "Agotado/86: Limonada de coco" }).click();
  // The button's changed name shows that the dish is now marked as sold out. Only then does the
  // guest go back to the menu.
  await till.getByRole("button", { name: "Reactivar: Limonada de coco" }).waitFor();
  await leo.getByRole("button", { name: "Hacer otro pedido" }).tap();
  // Simulates that the guest takes the phone out of a pocket.
  await leo.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  // The menu was already open when the page became visible again, so this text shows that it picks
  // up the change without a reload.
  await leo.getByRole("article").filter({ hasText: "Limonada de coco" }).getByText("No disponible").first().waitFor();
});

test("on a slow line, nothing moves under a guest's finger once the cloud has answered", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createRestaurantOwner("slow-menu@quorvi.test");
  await publishCatalog(await openTill(owner));
  const menuPath = await findMenuPath(owner, "4");
  // The menu is tried twice: without its query, as anyone can open it, and with it, as a guest at
  // the table does.
  for (const path of [menuPath.replace(/\?.*/, ""), menuPath]) {
    // Each round gets its own phone, so nothing that the first one loaded can speed up the second.
    const phone = await openDevice(PHONE);
    // A promise runs its function at once, so the real resolver has replaced this empty one before
    // answer is called.
    let answer = () => {};
    const isAnswered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    // The request is held back until the test calls answer, which stands for the slow line. The
    // real reply is then passed on with its ordering status replaced by "busy", so that there is a
    // notice to show.
    await phone.route(/restaurantRuntimeCapabilities/, async (route) => {
      await isAnswered;
      const { result } = await (await route.fetch()).json();
      await route.fulfill({ json: { result: { ...result, onlineOrdering: { status: "busy" } } } });
    });
    const menu = await phone.newPage();
    await menu.goto(path);
    const dish = menu.getByRole("article").first();
    await dish.waitFor();
    // The dish is measured while the reply is still held back, so this is its place before the
    // notice.
    const place = await dish.boundingBox();
    answer();
    // The notice proves that the reply has been drawn. Comparing earlier would pass even if the
    // dish moved later.
    await menu.getByText(/^Alta demanda$|^El restaurante está cerrado/).waitFor();
    // The whole box is compared: position, width and height.
    expect(await dish.boundingBox()).toEqual(place);
  }
});

test("a diner asks for a table, the host confirms it and leads them there, and the table is open", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createRestaurantOwner("reservations@quorvi.test");
  const till = await openTill(owner, WIDE_SCREEN);
  await publishCatalog(till);
  const menu = await (await openDevice(PHONE)).newPage();
  // Without its query, the path opens the menu for someone who isn't sitting at a table.
  await menu.goto((await findMenuPath(owner, "1")).replace(/\?.*/, ""));
  await menu.getByRole("button", { name: "Reservar mesa" }).tap();
  await menu.getByLabel("Nombre para la reserva").fill("Eva Ríos");
  await menu.getByLabel("Teléfono de contacto").fill("300 555 1234");
  // The first ten characters of an ISO time are its date in UTC, in the form that a date field
  // takes: "2030-05-01T20:00:00.000Z" gives "2030-05-01".
  const tomorrow = new Date(Date.now() + 24 * 60 * 60_000).toISOString().slice(0, 10);
  await menu.getByLabel("Fecha").fill(tomorrow);
  await menu.getByLabel("Hora").fill("20:30");
  await menu.getByLabel(/^Autorizo usar estos datos/).check();
  await menu.getByRole("button", { name: "Solicitar reserva" }).tap();
  await menu.getByText(/^Tu solicitud quedó registrada con el código \w{4}\./).waitFor();

  // 20:30 is shown as 8:30 p. m., and \s also matches no-break spaces in it. The test entered no
  // number of guests, so the 2 is what the form starts with.
  await till.getByText(/^Reserva por confirmar: .+ 8:30\sp\.\sm\. · 2 persona\(s\)\.$/).waitFor();
  await till.getByRole("button", { name: "Operación" }).first().click();
  await till.getByRole("button", { name: /^Reservas y espera/ }).click();
  await till.getByRole("button", { name: "Confirmar: Eva Ríos" }).click();
  await till.getByRole("listitem").filter({ hasText: "Eva Ríos" }).getByText("Confirmada").waitFor();
  const [other, cancel] = [till.getByText("Hernán Díaz"), till.getByRole("menuitem", { name: "Cancelar" })];
  await till.getByRole("button", { name: "Más acciones de Hernán Díaz" }).click();
  // A click scrolls to its target by itself and would hide a menu that opens off the screen, so
  // its visibility is checked separately.
  await expect.poll(() => isInSight(cancel)).toBe(true);
  await cancel.click();
  await other.waitFor({ state: "hidden" });
  await till.getByRole("button", { name: "Más acciones de Eva Ríos" }).click();
  await till.getByRole("menuitem", { name: "Pasar a mesa" }).click();
  await till.getByRole("button", { name: "Abrir y asignar" }).click();
  // The assigned table isn't known beforehand. It is read from the reservation, to be looked up in
  // the room below.
  const place = await till
    .getByRole("listitem")
    .filter({ hasText: "Eva Ríos" })
    .getByText(/^Mesa \d+/)
    .innerText();
  await till.getByRole("button", { name: "Cerrar" }).last().click();
  await till
    .getByRole("radio", { name: /^Mesas/ })
    .first()
    .click();
  // Only the part before " · " is used, such as "Mesa 1" from a longer text. The \b after it keeps
  // "Mesa 1" from matching "Mesa 12". The button must also show the 2 guests and the state
  // "Ocupada".
  await till
    .getByRole("region", { name: "Ocupación en sala" })
    .getByRole("button", { name: new RegExp(`^${place.split(" · ")[0]}\\b.*2 comensales.*Ocupada`) })
    .waitFor();
});

/**
 * Signs in as the owner and asks the cloud for the list of tables, since the menu path comes with
 * each table there. A code that isn't in the list gives an empty string, not an error.
 */
async function findMenuPath(owner: Person, code: string): Promise<string> {
  const { idToken, localId } = await openSession(owner);
  const { tables } = await callFunction<{ tables: { tableCode: string; menuPath: string }[] }>(
    "restaurantAdminListTables",
    { ownerUid: localId, storeId: "el-fogon" },
    idToken,
  );
  return tables.find(({ tableCode }) => tableCode === code)?.menuPath ?? "";
}

/**
 * A scan is simulated by opening the table's path on a new phone. The page is returned only once
 * the visit has begun, so callers can choose dishes at once.
 */
async function scan(openDevice: BrowserTools["openDevice"], menuPath: string): Promise<Page> {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto(menuPath);
  // The address no longer contains the table's key, since the visit has it.
  await page.waitForURL(({ searchParams }) => !searchParams.has("acceso"));
  await page.getByText("Cada comensal ve solo su propia elección.").waitFor();
  return page;
}

/** Returns which of these words are in the code that the page loads from now on. */
function findInCode(page: Page, words: RegExp): Set<string> {
  // The set is returned while still empty and fills up as replies arrive, so it is read after the
  // page's work is done.
  const found = new Set<string>();
  page.on("response", async (response) => {
    // The \b lets a query follow the ending but keeps out ".json".
    if (!/\.js\b/.test(response.url())) return;
    // A body can't be read any more once the page has moved on, as in a reload. Such a reply
    // counts as empty.
    const code = await response.text().catch(() => "");
    // matchAll needs the pattern's g flag and throws without it. It works on a copy of the
    // pattern, so replies that are handled at the same time don't disturb each other.
    for (const [word] of code.matchAll(words)) found.add(word);
  });
  return found;
}

async function choose(page: Page, dish: string): Promise<void> {
  // Searching first brings the dish into the page, wherever it stands in the menu. The last tap
  // opens the order, where callers finish the choice.
  await page.getByPlaceholder("Buscar plato o bebida").fill(dish);
  await page.getByRole("article").filter({ hasText: dish }).getByRole("button", { name: "Agregar al pedido" }).tap();
  await page.getByRole("button", { name: /^Pedido/ }).tap();
}
