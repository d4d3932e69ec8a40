/*
 * Follows push notices from their cause to what a tap on them opens. In the first test a till
 * makes an order and a request for approval, and the phone gets both pushes. These are read from
 * the test backend by the token that the phone has registered, so that token has to be in the
 * cloud before the till does anything. deliverPush then hands them to the phone's page, and the
 * service worker's registration tells which notices the system shows. The second test takes a new
 * device through turning notices on, off and on again.
 */
import type { Page } from "playwright-core";
import { expect, inject, vi } from "vitest";
import type { PushMessage } from "../backend/pushes";
import { switchesOf } from "../backend/testing/switches";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { deliverPush, SOON } from "./deliverPush";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the owner's phone tells of an order and of what a cashier asks for, though nobody has the application open there, and a tap opens the order, also of another store", async ({
  openTill,
}) => {
  const owner = await createOwner("notices@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("customers", "cliente-1", { email: "marta@correo.co" });
  await cloud.write("stores", "la-loma", { id: "la-loma", name: "La Loma", countryCode: "CO" });
  // The owner's existing profile serves as the pattern for one in the second store: the copy
  // differs only in its id and store, so it keeps the owner's rights there.
  const [ownerProfile] = (await cloud.list("profiles")).filter(({ isOwner }) => isOwner);
  await cloud.write("profiles", "owner-loma", { ...ownerProfile, id: "owner-loma", storeId: "la-loma" });
  await cloud.write("orders", "loma-1", {
    id: "loma-1",
    storeId: "la-loma",
    orderNumber: "QV-LOMA",
    customerName: "José Peñaranda",
    total: 2_200,
    status: "pending_shipping",
    paymentMethod: "Contra entrega",
    date: "2026-03-05T15:00:00.000Z",
    items: [{ name: "Agua 600 ml", price: 2_200, quantity: 1 }],
  });
  const phone = await openTill(owner, { ...PHONE, serviceWorkers: "allow", permissions: ["notifications"] });
  const till = await openTill(owner);
  // An array given to toMatchObject must match in length too. This passes only with exactly one
  // token, so the first entry read below is surely the phone's and not the till's.
  await expect.poll(() => cloud.list("notification_tokens"), ONE_STEP).toMatchObject([{ profileId: "owner" }]);
  const [device] = await cloud.list("notification_tokens");
  // Leaves the application for another page of the same origin. Nobody has the application open
  // there now, yet the page can still reach the service worker's registration.
  await phone.goto("/privacidad");

  await openCashier(till);
  await fillCart(till, "Agua 600 ml");
  await till.getByRole("button", { name: /^Pago/ }).click();
  await till.getByRole("menuitemradio", { name: "Contra entrega" }).click();
  await till.getByPlaceholder("valor envío").fill("5000");
  await till.getByRole("button", { name: "Procesar" }).click();
  const readPushes = () => switchesOf({ url: inject("backendUrl") }).readPushes(String(device?.token));
  // The order's push has to arrive before the cashier asks for the discount. This fixes the places
  // in the list: the order comes first, the request second.
  await expect.poll(readPushes, ONE_STEP).toHaveLength(1);
  await till.getByText("Carrito vacío").waitFor();
  await fillCart(till, "Aguacate");
  await till.getByRole("button", { name: "Descuento", exact: true }).click();
  await till.getByRole("menuitemradio", { name: "15%" }).click();
  await till.getByRole("button", { name: "Solicitar autorización" }).click();
  await till.getByRole("button", { name: "Enviar" }).click();
  await expect.poll(readPushes, ONE_STEP).toHaveLength(2);

  const [order, request] = await readPushes();
  if (!order || !request) throw new Error("no push");
  const requestNotice = await deliverToSystem(phone, request, "admin");
  expect(requestNotice).toMatchObject({ title: "Descuento por autorizar", storeId: "la-esquina" });
  const orderNotice = await deliverToSystem(phone, order, "orders");
  expect(orderNotice).toMatchObject({ title: "Nuevo pedido" });
  // Opens the address as the worker does when no window of the shop is open. A script can't do this in the worker.
  await phone.goto(orderNotice.address);
  const detail = phone.getByRole("dialog", { name: "Detalle de pedido y cliente" });
  await detail.getByText("Marta Rincón").first().waitFor();

  const openOrder = phone.getByRole("button", { name: "Abrir", exact: true });
  // Keeps the real push and changes only where it leads, to the order that was written at the
  // start. Its own dedupeKey sets it apart from the push that was delivered before.
  const otherOrder = { ...order.data, storeId: "la-loma", threadId: "loma-1", dedupeKey: "loma" };
  // The application is open on the phone by now, so the sign of arrival is a button in the page
  // and not a notice of the system.
  await deliverPush(phone, { ...order, data: otherOrder }, () => openOrder.waitFor(SOON));
  await openOrder.click();
  await detail.getByText("José Peñaranda").first().waitFor();
});

async function openCashier(till: Page): Promise<void> {
  await till.getByTitle("Cambiar perfil operativo").click();
  await till.getByRole("button", { name: "Caja 1" }).click();
  await till.getByLabel("Clave del perfil").fill("1234");
}

/**
 * Adds one unit and picks the customer. Typing the first name only brings up the suggestion; the
 * click on the full name chooses it.
 */
async function fillCart(till: Page, productName: string): Promise<void> {
  await till.getByRole("button", { name: `Agregar ${productName} al carrito` }).click();
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByText("Marta Rincón").click();
}

test("a new device is asked one thing at a time, and hears of the store for as long as somebody wants it to", async ({
  openTill,
}) => {
  const owner = await createOwner("first-run-notices@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Each call starts a new poll, which does nothing until a matcher is called on it and awaited.
  const readDevices = () => expect.poll(() => cloud.list("notification_tokens"), ONE_STEP);
  const page = await openTill(owner, { isNew: true, serviceWorkers: "allow" });
  await page.getByRole("dialog", { name: "Instalar Quorvi" }).getByRole("button", { name: "Cancelar" }).click();
  const card = page.getByRole("dialog", { name: "Activa notificaciones" });
  await card.getByText("Primer inicio en este dispositivo").waitFor();
  expect(await page.getByRole("dialog").count()).toBe(1);
  // "default" means that the browser has neither granted nor refused yet: the card comes before
  // the browser's own question.
  expect(await page.evaluate(() => Notification.permission)).toBe("default");

  // Has to come before the press, which makes the page ask. A reload in between would bring the
  // browser's own function back.
  await allowWhenAsked(page);
  await card.getByRole("button", { name: "Activar notificaciones" }).click();
  await page.getByText("Permisos de notificaciones concedidos.").waitFor();
  await card.waitFor({ state: "detached" });
  await readDevices().toMatchObject([{ enabled: true, source: "notification_settings" }]);

  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Notificaciones" }).click();
  await page.getByRole("heading", { name: "Notificaciones activas" }).waitFor();
  await page.getByRole("button", { name: "Desactivar este dispositivo" }).click();
  // Turning notices off keeps the device's entry and marks it with a reason. Registering again
  // enables an entry without adding a second one.
  await readDevices().toMatchObject([{ enabled: false, disabledReason: "user_disabled_device" }]);
  await page.getByRole("button", { name: "Registrar este dispositivo" }).click();
  await readDevices().toMatchObject([{ enabled: true }]);
});

/** Makes the page get the permission when it asks. A browser without windows would refuse it. */
async function allowWhenAsked(page: Page): Promise<void> {
  // Only the test's process can grant permissions, so the page gets a function that calls back
  // into it.
  await page.exposeFunction("allowNotices", () => page.context().grantPermissions(["notifications"]));
  await page.evaluate(() => {
    const { allowNotices } = window as unknown as { allowNotices: () => Promise<void> };
    Notification.requestPermission = () => allowNotices().then(() => Notification.permission);
  });
}

/** Sends a push and returns the notice that the phone's system shows. */
function deliverToSystem(page: Page, push: PushMessage, target: string) {
  // Throws while the notice is missing, because vi.waitFor tries again only after an error. Once
  // it succeeds, its result becomes that of waitFor.
  const findNotice = async () => {
    const notice = (await listSystemNotices(page)).find(({ open }) => open === target);
    if (!notice) throw new Error(`No notice opens ${target}.`);
    return notice;
  };
  return deliverPush(page, push, () => vi.waitFor(findNotice, SOON));
}

/** Lists the notices of the phone's system, with what each of them opens. */
function listSystemNotices(page: Page) {
  return page.evaluate(async () => {
    const registration = await navigator.serviceWorker.getRegistration();
    // Without a registration the list is empty, which findNotice treats as a notice that hasn't
    // come yet.
    const notices = (await registration?.getNotifications()) ?? [];
    return notices.map(({ title, data }) => {
      const target = new URL(data.url).searchParams;
      return { title, address: data.url, open: target.get("open"), storeId: target.get("storeId") };
    });
  });
}
